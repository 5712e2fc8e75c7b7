import { ChangeNotifier } from '#common/change_notifier.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Switch } from '#toolkit/views/toggle.tsx'

/** Parts of pages that a developer can switch off. A part is known from when a page first asks about it. */
class ShowHideContentManager extends ChangeNotifier {
  readonly #flags = new Map<string, boolean>()

  getIdEnabled(id: string): boolean {
    const flag = this.#flags.get(id) ?? true
    this.#flags.set(id, flag)
    return flag
  }

  setEnabledForId(id: string, isEnabled: boolean): void {
    this.#flags.set(id, isEnabled)
    this.notifyListeners()
  }

  get pageIds(): string[] {
    return [...this.#flags.keys()]
  }

  get hasActiveIds(): boolean {
    return this.#flags.size > 0
  }
}

export const showHideContentManager = new ShowHideContentManager()

const frame = '================='

/** The switches of all known parts, for the developer's panel; the console gets the list too. */
export function ShowHideContentDebugInfo() {
  const manager = showHideContentManager
  useListenable(manager)
  const parts = manager.pageIds.sort().map(id => ({ id, isEnabled: manager.getIdEnabled(id) }))
  const lines = parts.map(
    ({ id, isEnabled }) => `${isEnabled ? '+' : '-'} ${id}: ${isEnabled ? 'on' : 'off'}`,
  )
  console.log(
    [
      `${frame} ShowHideContentDebugInfo: ${frame}`,
      ...lines,
      `${frame} /ShowHideContentDebugInfo ${frame}`,
    ].join('\n'),
  )
  return (
    <View>
      {parts.map(({ id, isEnabled }) => (
        <View
          key={id}
          style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}
        >
          <Text style={{ flexShrink: 1 }}>{id}</Text>
          <Switch
            accessibilityLabel={id}
            value={isEnabled}
            onValueChange={value => manager.setEnabledForId(id, value)}
          />
        </View>
      ))}
    </View>
  )
}

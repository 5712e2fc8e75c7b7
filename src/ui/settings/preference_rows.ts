import type { SettingsItem, SettingsItemOf } from './settings_item.ts'

/** A switch for what `owner` keeps under this name. */
export const switchFor = <Name extends string>(
  owner: Record<Name, boolean>,
  name: Name,
  row: Pick<SettingsItemOf<'switch'>, 'id' | 'title' | 'titleAccessory'>,
): SettingsItem => ({
  ...row,
  type: 'switch',
  isOn: () => owner[name],
  onChanged(value) {
    if (owner[name] !== value) owner[name] = value
  },
})

/** A menu of the values that `owner` may keep under this name, each with what it is called. */
export const choiceFor = <Name extends string, Value extends string | number | boolean>(
  owner: Record<Name, Value>,
  name: Name,
  choices: readonly (readonly [value: NoInfer<Value>, title: string])[],
  row: Pick<SettingsItemOf<'dropdown'>, 'id' | 'title' | 'isVisible'>,
): SettingsItem => ({
  ...row,
  type: 'dropdown',
  options: choices.map(([value, title]) => ({ key: `${value}`, title })),
  currentKey: () => `${owner[name]}`,
  onSelected(key) {
    const choice = choices.find(([value]) => `${value}` === key)
    if (choice && choice[0] !== owner[name]) owner[name] = choice[0]
  },
})

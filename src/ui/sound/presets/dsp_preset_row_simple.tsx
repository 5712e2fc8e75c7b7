/*
 * Draws a single icon button that switches the app to the sound tab and leaves the current screen.
 * Icon and label are both taken from `dspTab`, so the button matches the tab it leads to.
 */
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { dspTab } from '#src/ui/navigation/nav_tabs.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** Leads from the player to the settings of the sound. */
export function DspPresetRowSimple({ automationId }: { automationId: string }) {
  const context = useViewContext()
  const s = useS()
  // Selects the tab, then closes the route this icon sits in. Outside a route the tab is still
  // selected.
  const open = () => {
    NavigationConfig.selectTab(dspTab)
    context.route?.close()
  }
  return (
    <View ref={context.ref}>
      <InteractiveIcon
        icon={dspTab.icon}
        size={32}
        defaultColorId={colorIds.tertiaryText}
        automationId={automationId}
        accessibilityLabel={dspTab.label(s)}
        onTap={open}
      />
    </View>
  )
}

/*
 * Draws two joined halves, one per layout, and reports a press on either. It keeps no choice of
 * its own: `layout` decides which half is highlighted, so the highlight moves only once the parent
 * passes the new value back. Each press goes through `reported` together with the name of its
 * half.
 */
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme, useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { easeInOut } from '#toolkit/curves.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

export type TabletBrowserLayout = 'grid' | 'list'

const icons = { grid: 'grid', list: 'list' } as const
/**
 * Sets the order of the halves on the screen; each name also serves as key, as automation id part
 * and as index into `icons` and `labels`.
 */
const layouts = ['grid', 'list'] as const

export interface TabletLayoutToggleProps {
  layout: TabletBrowserLayout
  onLayoutChosen: (layout: TabletBrowserLayout) => void
  /** Its halves are called "…_grid" and "…_list". */
  automationIdPrefix?: string
}

/** Whether things are shown as tiles or as rows. */
export function TabletLayoutToggle({ layout, onLayoutChosen, automationIdPrefix }: TabletLayoutToggleProps) {
  const s = useS()
  const context = useViewContext()
  // Colours both the outline and the chosen half. Without a theme the comparison fails, and the
  // dark value is used.
  const fill = useTheme()?.brightnessBias === 'light' ? '#f5f7fa' : '#242424'
  // The order matters, because `Number(isChosen)` is the index below: 0 gives the secondary colour
  // for the other half, 1 the primary one for the chosen half.
  const colors = [useThemeColor(colorIds.secondaryText), useThemeColor(colorIds.primaryText)]
  const labels = { grid: s.gridView, list: s.listView }
  return (
    <View
      ref={context.ref}
      style={{ flexDirection: 'row', borderRadius: 22, borderWidth: 1, borderColor: fill }}
    >
      {layouts.map(name => {
        const isChosen = name === layout
        return (
          <InteractionScaler key={name}>
            <Pressable
              testID={derivedAutomationId(automationIdPrefix, name)}
              accessibilityRole="button"
              accessibilityLabel={labels[name]}
              accessibilityState={{ selected: isChosen }}
              onPress={reported(context, 'layout toggle', name, () => onLayoutChosen(name))}
              motion={{ duration: 150, curve: easeInOut }}
              style={{
                width: 48,
                height: 44,
                borderRadius: 22,
                alignItems: 'center',
                justifyContent: 'center',
                backgroundColor: isChosen ? fill : 'transparent',
                color: colors[Number(isChosen)],
              }}
            >
              <Icon name={icons[name]} size={22} />
            </Pressable>
          </InteractionScaler>
        )
      })}
    </View>
  )
}

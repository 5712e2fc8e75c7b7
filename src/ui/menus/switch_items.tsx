/*
 * Builds menu items that switch something on or off, and two forms of a reset: a link beside a
 * heading and a row of its own. Both switches translate between the caller's boolean and the
 * activation state of the button they wrap, and both resets draw the same sign.
 */
import { CompositeLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { TransparentToggleButton } from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import { PrimaryCheckboxButton } from '#src/design_system/controls/inputs/checkbox.tsx'
import type { WidgetActivationState } from '#src/design_system/controls/interaction_state.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { restingHeading } from './common_list_menu_items.tsx'
import type { ListMenuItem } from './list_menu.tsx'

// For menus that stay open while things are switched on and off in them.

interface Switch {
  automationId: string
  text: string
  isOn: boolean
  /**
   * Gets the state after the switch, not the one before it.
   */
  onSwitched: (isOn: boolean) => void
}

const stateOf = (isOn: boolean): WidgetActivationState => (isOn ? 'activated' : 'deactivated')

/**
 * The checkbox is given its `activationState` from `isOn` at every build, whereas `toggleItem`
 * passes an initial state only.
 */
export const checkboxItem = ({ automationId, text, isOn, onSwitched }: Switch): ListMenuItem => ({
  type: 'switch',
  content: (
    <PrimaryCheckboxButton
      automationId={automationId}
      activationState={stateOf(isOn)}
      accessibilityLabel={text}
      trailingWidget={
        <BodyText bodyTextType="bodyText1" style={{ flex: 1, marginStart: 16 }}>
          {text}
        </BodyText>
      }
      stateChangeValidator={state => onSwitched(state === 'activated')}
      style={{ width: '100%', paddingVertical: 18 }}
    />
  ),
})

export const toggleItem = ({ automationId, text, isOn, onSwitched }: Switch): ListMenuItem => ({
  type: 'switch',
  content: (
    <TransparentToggleButton
      marginless
      automationId={automationId}
      initialActivationState={stateOf(isOn)}
      stateChangeValidator={state => {
        onSwitched(state === 'activated')
        // The state goes back unchanged, so this item neither refuses nor alters a switch.
        return state
      }}
      padding={{ paddingTop: 18, paddingBottom: 18 }}
      style={{ width: '100%', alignItems: 'flex-start' }}
    >
      {text}
    </TransparentToggleButton>
  ),
})

/** A heading with a link that resets what stands below it. */
export const headingWithReset = (
  title: string,
  icon: IconName | undefined,
  reset: () => void,
): ListMenuItem => ({
  ...restingHeading(title, icon),
  trailing: (
    <CompositeLink automationId="reset" onTap={reset}>
      <ResetSign />
    </CompositeLink>
  ),
})

/**
 * Stands alone as a row, so its sign takes the action colour; the sign beside a heading gets no
 * colour id.
 */
export const resetItem = (reset: () => void): ListMenuItem => ({
  type: 'row',
  automationId: 'reset',
  content: <ResetSign colorId={colorIds.action} />,
  // The reset runs before the menu gets its answer, and that answer is false whatever the reset
  // did.
  onSelected: () => {
    reset()
    return false
  },
})

/**
 * Without a `colorId` the text isn't highlighted, as in `headingWithReset`; with one it is, as in
 * `resetItem`. The theme colour is looked up in both cases, because a hook must not be called
 * conditionally.
 */
const ResetSign = ({ colorId }: { colorId?: string }) => (
  <View
    style={{
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 8,
      color: useThemeColor(colorId),
    }}
  >
    <Icon name="reset" />
    <BodyText bodyTextType="bodyText2" colorId={colorId} highlightValue={colorId !== undefined}>
      {useS().reset}
    </BodyText>
  </View>
)

/*
 * Lays out a row of a play button, a shuffle button, up to two toggles and a list of accessories,
 * each drawn only when the props ask for it. Play and shuffle hand their taps to the owner's
 * callbacks. Toggles and accessories go through one local component, which chooses between the
 * light and the primary kind and settles what happens while the row is disabled. Their presses ask
 * a validator, whose answer is the state that the button shows next.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { PrimaryPlayButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import {
  PrimaryLightToggleIconButton,
  PrimaryToggleIconButton,
  type ToggleIconButtonProps,
} from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import type { WidgetActivationState } from '#src/design_system/controls/interaction_state.ts'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'

/** A small button after the others. It shows what its owner says, whatever is pressed. */
export interface PlayStateAccessory {
  /**
   * Also the key in the list, so it has to differ between the accessories of a row.
   */
  automationId: string
  accessibilityLabel: string
  content: ReactNode
  onPressed: () => void
  isActive: boolean
}

/** Told the state that is asked for and the toggle's log name; its answer is the state that the toggle takes. */
export type PlayStateToggleHandler = (
  requested: WidgetActivationState,
  logName: string,
) => WidgetActivationState

/**
 * Shared by the row's props and the local toggle. There each of them is required, so the row fills
 * in the defaults before it passes them on.
 */
interface Looks {
  /** Draws the toggles and accessories on light buttons. */
  useLightButtons?: boolean
  /**
   * Holds for the whole row: play, shuffle, toggles and accessories.
   */
  isEnabled?: boolean
  /** Light toggles that can't be pressed look as if they could. */
  togglesLookEnabledWhenDisabled?: boolean
}

export interface SectionPlayStateControlsProps extends Looks {
  showPlayButton?: boolean
  /**
   * This alone decides whether the button is there, not whether a handler for it is given. Unlike
   * the play button, it is left out by default.
   */
  showShuffleButton?: boolean
  playLabel: string
  /** In place of the sign for playing. */
  playIcon?: ReactNode
  playAutomationId?: string
  /**
   * Used as it is. Unlike the play button and the toggles, the shuffle button gets no name derived
   * from that of the row.
   */
  shuffleAutomationId?: string
  onPlay: () => void
  onPlayLongPress?: () => void
  onShuffle?: () => void
  /** There is no first toggle without it. */
  onToggle?: PlayStateToggleHandler
  /**
   * Goes to the log point and also to the handler as its second argument, so that one handler can
   * serve several toggles.
   */
  toggleLogName?: string
  toggleAutomationId?: string
  toggleAccessibilityLabel?: string
  toggleInitialState?: WidgetActivationState
  /**
   * If only one of the two contents is given, it is shown in both states.
   */
  toggleActivatedContent?: ReactNode
  toggleDeactivatedContent?: ReactNode
  /**
   * Without it each request is granted, so the second toggle switches by itself.
   */
  onSecondToggle?: PlayStateToggleHandler
  secondToggleLogName?: string
  secondToggleAutomationId?: string
  secondToggleAccessibilityLabel?: string
  secondToggleInitialState?: WidgetActivationState
  /** There is no second toggle without it. */
  secondToggleIcon?: ReactNode
  accessories?: readonly PlayStateAccessory[]
  /** Of the row; the play button is its "…_button", a toggle its "…_toggle" unless told otherwise. */
  automationId?: string
  /** Between all buttons, in place of the usual gaps. */
  itemSpacing?: number
}

/** The large buttons at the head of a page or a section, by which all of it is played. */
export function SectionPlayStateControls({
  showPlayButton = true,
  showShuffleButton = false,
  useLightButtons = false,
  isEnabled = true,
  togglesLookEnabledWhenDisabled = false,
  accessories = [],
  automationId,
  itemSpacing,
  onToggle,
  onSecondToggle = requested => requested,
  toggleLogName = '',
  secondToggleLogName = '',
  secondToggleIcon,
  ...props
}: SectionPlayStateControlsProps) {
  const s = useS()
  // One set for all toggles and accessories, so that they can't differ in kind or in how they look
  // when disabled.
  const looks = { useLightButtons, isEnabled, togglesLookEnabledWhenDisabled }
  // For play and shuffle only. They look disabled whenever the row is, even if the toggles are to
  // look enabled.
  const enabledState = isEnabled ? 'enabled' : 'disabled'
  // Whether anything follows play and shuffle, so that the last of these has no margin after it.
  // It repeats the conditions under which the toggles and accessories are drawn below; a further
  // kind of button has to be added here as well.
  const hasMore = Boolean(onToggle || secondToggleIcon || accessories.length > 0)
  // The usual gaps are margins of single buttons. If a spacing is given, the row's own gap takes
  // over and the margins become 0, or both would add up: between play and shuffle there are 11.33
  // without a spacing, and exactly 8 with one of 8. A spacing of 0 counts as given and leaves no
  // gaps.
  const gap = (width: number) => (itemSpacing === undefined ? width : 0)
  const toggleId = derivedAutomationId(automationId, 'toggle')
  const { toggleActivatedContent, toggleDeactivatedContent } = props
  return (
    <View
      testID={automationId}
      style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: itemSpacing }}
    >
      {showPlayButton && (
        <UiLogPoint itemDescription="Play Now button">
          <PrimaryPlayButton
            label={props.playLabel}
            icon={props.playIcon}
            enabledState={enabledState}
            automationId={props.playAutomationId ?? derivedAutomationId(automationId, 'button')}
            onTap={props.onPlay}
            onLongPress={props.onPlayLongPress}
            style={{ flexShrink: 1, marginEnd: showShuffleButton || hasMore ? gap(11.33) : 0 }}
          />
        </UiLogPoint>
      )}
      {showShuffleButton && (
        <UiLogPoint itemDescription="Shuffle button">
          <PrimaryOutlinedIconButton
            sizeCategory="large"
            enabledState={enabledState}
            automationId={props.shuffleAutomationId}
            accessibilityLabel={s.shuffle}
            onTap={props.onShuffle}
            style={{ marginEnd: hasMore ? gap(5) : 0 }}
          >
            <TarnImage image="shuffleIcon" style={{ width: 18, height: 18 }} />
          </PrimaryOutlinedIconButton>
        </UiLogPoint>
      )}
      {onToggle && (
        <UiLogPoint subItemDescription={toggleLogName}>
          <Toggle
            {...looks}
            automationId={props.toggleAutomationId ?? toggleId}
            accessibilityLabel={props.toggleAccessibilityLabel}
            initialActivationState={props.toggleInitialState}
            stateChangeValidator={requested => onToggle(requested, toggleLogName)}
            deactivatedChild={toggleDeactivatedContent ?? toggleActivatedContent}
            style={{ marginEnd: gap(5) }}
          >
            {toggleActivatedContent ?? toggleDeactivatedContent}
          </Toggle>
        </UiLogPoint>
      )}
      {secondToggleIcon && (
        <UiLogPoint subItemDescription={secondToggleLogName}>
          <Toggle
            {...looks}
            automationId={props.secondToggleAutomationId ?? toggleId}
            accessibilityLabel={props.secondToggleAccessibilityLabel}
            initialActivationState={props.secondToggleInitialState}
            stateChangeValidator={requested => onSecondToggle(requested, secondToggleLogName)}
          >
            {secondToggleIcon}
          </Toggle>
        </UiLogPoint>
      )}
      {accessories.map(({ content, onPressed, isActive, ...accessory }) => (
        <Toggle
          key={accessory.automationId}
          {...looks}
          {...accessory}
          initialActivationState={isActive ? 'activated' : 'deactivated'}
          stateChangeValidator={() => {
            onPressed()
            // This is the state from the render in which the handler was made. If the press leads
            // the owner to change it, the change comes with the next render and not with this
            // answer.
            return isActive ? 'activated' : 'deactivated'
          }}
          style={{ marginStart: gap(5) }}
        >
          {content}
        </Toggle>
      ))}
    </View>
  )
}

/**
 * Settles two things apart from each other: whether a toggle looks enabled, and whether its
 * presses reach the owner. The size is set only for the primary kind; the light one is left at its
 * own.
 */
function Toggle({
  useLightButtons,
  isEnabled,
  togglesLookEnabledWhenDisabled,
  stateChangeValidator,
  ...props
}: ToggleIconButtonProps & Required<Looks>) {
  // True only when the row is disabled and its toggles are to look enabled. A button that looks
  // enabled can still be pressed, so the press has to be stopped in the validator.
  const isIgnored = !isEnabled && togglesLookEnabledWhenDisabled
  // The substitute answers the same whatever is requested and calls nothing of the owner's, so
  // neither a toggle handler nor an accessory's callback hears of the press.
  const validator = isIgnored ? () => 'deactivated' as const : stateChangeValidator
  // Only light toggles can look enabled in a disabled row. With the same wish, a primary one still
  // gets the disabled state.
  const looksEnabled = isEnabled || (useLightButtons && togglesLookEnabledWhenDisabled)
  // The computed state and validator come after the spread, so they win over anything of the same
  // name in the props.
  const shared = {
    ...props,
    enabledState: looksEnabled ? 'enabled' : 'disabled',
    stateChangeValidator: validator,
  } as const
  return useLightButtons ? (
    <PrimaryLightToggleIconButton {...shared} />
  ) : (
    <PrimaryToggleIconButton {...shared} sizeCategory="large" />
  )
}

/*
 * Wraps the toolkit's slider with the theme's looks, optional labels and a value that has two
 * possible owners. At rest a notifier, if there is one, decides what is shown; from the start of a
 * drag until its end the local state does, fed by the answers of `valueChangeHandler`. The
 * gesture's callbacks switch between the two through a ref, so their order matters. Labels and
 * part styles are worked out anew on each render.
 */
import { useRef } from 'react'
import type { ValueListenable } from '#common/change_notifier.ts'
import { mainThemeKey } from '#src/design_system/themes/main_theme.tsx'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { SliderThemeData } from '#src/design_system/themes/theme_specs.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { Text, View } from '#toolkit/views/basic.ts'
import { Slider } from '#toolkit/views/slider.ts'
import type { Color, StyleProp } from '#toolkit/views/style.ts'
import { derivedAutomationId } from '../automation_id.tsx'
import type { ControlProps } from '../control_props.ts'
import { useGivenValue, type WidgetEnabledState } from '../interaction_state.ts'

const sliderTypes = {
  standard: styleIds.basicSlider.primary,
  flatMono: styleIds.basicSlider.flatMono,
  flatMonoLarge: styleIds.basicSlider.flatMonoLarge,
} as const
export type SliderType = keyof typeof sliderTypes

/** Beside the track, or in a row under it. */
export type SliderLabelPosition = 'none' | 'sides' | 'bottom'

export interface PrimaryBasicSliderProps extends ControlProps {
  minValue: number
  maxValue: number
  /** What the owner says, which may move by itself; while a person drags the thumb, that decides. */
  valueNotifier?: ValueListenable<number>
  /** Without a notifier: where it stands before anybody has moved it. */
  initialValue?: number
  /** Told each value on the way; the slider shows its answer. */
  valueChangeHandler: (value: number) => number
  /**
   * Told the value at which a drag starts; a disabled slider doesn't call it.
   */
  onChangedInitiated?: (value: number) => void
  /**
   * Told the value at which the drag ends, after the notifier has been given back its say.
   */
  onChangedConcluded?: (value: number) => void
  /** A step; without one the slider is continuous. */
  minimumIncrement?: number
  /**
   * Only 'disabled' turns the slider off; leaving it out means enabled.
   */
  enabledState?: WidgetEnabledState
  /** Otherwise it stands at 0 while it is disabled. */
  showSliderValueWhenDisabled?: boolean
  sliderType?: SliderType
  labelPosition?: SliderLabelPosition
  leadingLabelUpdater?: ValueListenable<string>
  /**
   * Unlike the leading label this one isn't followed: it changes when the owner renders with
   * another string.
   */
  initialTrailingLabel?: string
  /** Moves the labels under the track down, or up if it is negative. */
  labelVerticalAdjustment?: number
  /** What a screen reader says in place of the number; the label that goes before unless told otherwise. */
  accessibilityValueText?: string
}

export function PrimaryBasicSlider(props: PrimaryBasicSliderProps) {
  // An increment of 0 stands for none, and no steps are passed on. Otherwise the steps are the
  // range divided by it without the fraction: from 0 to 10, an increment of 0.5 gives 20 and one
  // of 3 gives 3.
  const {
    minValue,
    maxValue,
    valueNotifier,
    initialValue,
    minimumIncrement = 0,
    labelPosition = 'none',
  } = props
  const isEnabled = props.enabledState !== 'disabled'
  const spec = useThemeSpec('basicSlider', sliderTypes[props.sliderType ?? 'standard'])
  const mainTheme = useInherited(mainThemeKey)
  // The look of this slider type goes first, then that of the main theme. With neither, no part
  // styles are passed and the height is 48, from the radius of 24 assumed below.
  const sliderTheme = spec?.sliderThemeData ?? mainTheme?.toolkitThemeData.sliderTheme
  // What the last drag led to, or the initial value before any. The notifier's changes aren't
  // written here.
  const [current, setCurrent] = useGivenValue(initialValue, initialValue)
  // A ref, since changing it needn't draw anything; the state set beside it at the start of a drag
  // does that.
  const isDragged = useRef(false)
  useListenable(valueNotifier)
  // While dragging, the notifier is passed over, or a value that moves by itself, such as a
  // playing position, would pull the thumb from under the finger. Without either source the slider
  // stands at its minimum.
  const value = (valueNotifier && !isDragged.current ? valueNotifier.value : current) ?? minValue
  // Built once and placed either beside the track or under it; with 'none' they aren't rendered at
  // all.
  const labels = {
    leading: <FollowedText text={props.leadingLabelUpdater} style={spec?.leadingLabelTextStyle.style} />,
    trailing: <Text style={spec?.trailingLabelTextStyle.style}>{props.initialTrailingLabel ?? ''}</Text>,
  }
  const hasSides = labelPosition === 'sides'
  return (
    <View testID={props.automationId} style={props.style}>
      <View style={{ flexDirection: 'row', alignItems: 'center' }}>
        {hasSides && labels.leading}
        <Slider
          testID={derivedAutomationId(props.automationId, 'slider')}
          accessibilityLabel={props.accessibilityLabel}
          accessibilityValue={{ text: props.accessibilityValueText ?? props.leadingLabelUpdater?.value }}
          disabled={!isEnabled}
          value={isEnabled || props.showSliderValueWhenDisabled ? value : 0}
          minimumValue={minValue}
          maximumValue={maxValue}
          steps={minimumIncrement > 0 ? Math.trunc((maxValue - minValue) / minimumIncrement) : undefined}
          onSlidingStart={value => {
            // Set before the state, so that the render it causes already reads `current`.
            isDragged.current = true
            // With a notifier, `current` may still hold the end of an earlier drag; without this
            // line the thumb would jump there until the first change.
            setCurrent(value)
            if (isEnabled) props.onChangedInitiated?.(value)
          }}
          onValueChange={value => isEnabled && setCurrent(props.valueChangeHandler(value))}
          onSlidingComplete={value => {
            // This draws nothing by itself: the notifier's value is shown again from the next
            // render on. It is cleared before the owner is told, so a render that the callback
            // causes reads the notifier.
            isDragged.current = false
            if (isEnabled) props.onChangedConcluded?.(value)
          }}
          {...(sliderTheme && partStyles(sliderTheme, isEnabled))}
          style={{
            flex: 1,
            height: 2 * (sliderTheme?.overlayRadius ?? 24),
            marginStart: hasSides ? spec?.leadingLabelGap : undefined,
            marginEnd: hasSides ? spec?.trailingLabelGap : undefined,
          }}
        />
        {hasSides && labels.trailing}
      </View>
      {labelPosition === 'bottom' && (
        <View
          style={{
            flexDirection: 'row',
            justifyContent: 'space-between',
            transform: [{ translateY: props.labelVerticalAdjustment ?? 0 }],
          }}
        >
          {labels.leading}
          {labels.trailing}
        </View>
      )}
    </View>
  )
}

/**
 * A component of its own, so that a new text redraws the label and not the whole slider. Digits of
 * equal width keep the label from trembling as numbers change.
 */
function FollowedText({ text, style }: { text: ValueListenable<string> | undefined; style: StyleProp }) {
  // Called even without a text, as a hook must be; the label is then empty.
  useListenable(text)
  return <Text style={[{ fontVariant: ['tabular-nums'] }, style]}>{text?.value ?? ''}</Text>
}

/**
 * Turns the theme's measures into styles for the parts. `shadow` is declared further down, which
 * works because this runs only during a render, when the module has been loaded.
 */
function partStyles(look: SliderThemeData, isEnabled: boolean) {
  const { trackHeight, thumbRadius, overlayRadius } = look
  // Half the height as radius makes the ends round: a track 4 high gets 2.
  const track = (color: Color | undefined) => ({
    height: trackHeight,
    borderRadius: trackHeight / 2,
    backgroundColor: color,
    opacity: 1,
  })
  // The ring around a held thumb is a shadow without blur, which starts at the thumb's edge; so a
  // thumb radius of 10 and an overlay radius of 24 need a spread of 14. The slider's height of
  // twice the overlay radius, here 48, leaves just enough room for it.
  return {
    trackStyle: track(isEnabled ? look.inactiveTrackColor : look.disabledInactiveTrackColor),
    filledStyle: track(isEnabled ? look.activeTrackColor : look.disabledActiveTrackColor),
    thumbStyle: {
      width: 2 * thumbRadius,
      height: 2 * thumbRadius,
      backgroundColor: look.thumbColor,
      boxShadow: shadow(look.thumbElevation),
    },
    heldThumbStyle: {
      boxShadow: `0 0 0 ${overlayRadius - thumbRadius}px ${look.overlayColor}, ${shadow(look.pressedThumbElevation)}`,
    },
  }
}

/** Of something that floats so many pixels above its ground. */
const shadow = (elevation: number) => `0 ${elevation / 3}px ${elevation}px #00000040`

/*
 * Draws one node for each value, joined by bars, under a slider whose own track is see-through, so
 * that only the nodes and the thumb are seen. The slider works in indexes into `values`, and the
 * component turns them back into values before it calls its owner. A drag moves a local index at
 * once, and a different value from the owner sets it again.
 */
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { useGivenValue } from '#src/design_system/controls/interaction_state.ts'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Slider } from '#toolkit/views/slider.ts'

export interface DiscreteNodeSliderProps<T> {
  value: T
  /** In their order on the track, at least two. */
  values: readonly T[]
  /**
   * Runs for each change the slider reports, also when it lands on the value the owner already
   * has.
   */
  onChange: (value: T) => void
  onChangeEnd: (value: T) => void
  /** Whether it takes touches. */
  isInteractive?: boolean
  accessibilityLabel: string
  /** The value in words, for screen readers. */
  accessibilityValueText?: string
  automationId?: string
}

const thumbSize = 16
const nodeSize = 8

/** For a choice among a few values that have an order. */
export function DiscreteNodeSlider<T>({
  value,
  values,
  onChange,
  onChangeEnd,
  isInteractive = true,
  accessibilityLabel,
  accessibilityValueText,
  automationId,
}: DiscreteNodeSliderProps<T>) {
  const context = useViewContext()
  const active = useThemeColor(colorIds.action) ?? '#ffffff'
  const inactive = useThemeColor(colorIds.nodeSliderInactiveTrack) ?? '#ffffff'
  // Both the highest place and the number of steps: three values give places 0 to 2 in two steps.
  const last = values.length - 1
  // A value that is not in the list has index -1, which becomes 0, the first node.
  const [index, setIndex] = useGivenValue(Math.max(0, values.indexOf(value)), value)
  const at = (place: number) => values[Math.round(place)]!
  const change = (place: number) => {
    setIndex(Math.round(place))
    const chosen = at(place)
    // Measured against the owner's value, not the index shown, so a move back to that value makes
    // no click and no report.
    if (chosen !== value) {
      unawaited(phone.haptics.selectionClick(), 'a click of a slider')
      reportInput(context, 'Discrete node slider', String(chosen))
    }
    onChange(chosen)
  }
  return (
    <View testID={automationId} style={{ height: thumbSize, justifyContent: 'center' }}>
      <View pointerEvents="none" style={{ flexDirection: 'row', alignItems: 'center' }}>
        {values.map((node, i) => {
          // With index 1 of three, nodes 0 and 1 and the bar between them are active; the bar
          // before a node shares its colour.
          const backgroundColor = i <= index ? active : inactive
          return (
            <View
              key={String(node)}
              style={{ flexDirection: 'row', alignItems: 'center', flex: i > 0 ? 1 : undefined }}
            >
              {i > 0 && <View style={{ flex: 1, height: 4, marginHorizontal: 1, backgroundColor }} />}
              <View
                style={{ width: nodeSize, height: nodeSize, borderRadius: nodeSize / 2, backgroundColor }}
              />
            </View>
          )
        })}
      </View>
      <Slider
        testID={automationId && `${automationId}_slider`}
        accessibilityLabel={accessibilityLabel}
        accessibilityValue={{ text: accessibilityValueText }}
        value={index}
        minimumValue={0}
        maximumValue={last}
        steps={last}
        disabled={!isInteractive}
        onValueChange={change}
        onSlidingComplete={place => onChangeEnd(at(place))}
        trackStyle={{ backgroundColor: 'transparent' }}
        filledStyle={{ backgroundColor: 'transparent' }}
        thumbStyle={{ width: thumbSize, height: thumbSize, backgroundColor: active }}
        style={{ position: 'absolute', start: 0, end: 0, height: 44 }}
      />
    </View>
  )
}

import { useMemo, useRef, useState } from 'react'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { WheelPhysicalModel } from '#src/ui/sound/pieces/wheel_physical_model.ts'
import type { Mark, PathStep } from '#toolkit/drawing.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Drawing } from '#toolkit/views/drawing.ts'
import { Slider } from '#toolkit/views/slider.ts'
import { fill } from '#toolkit/views/style.ts'
import { TouchArea } from '#toolkit/views/touch_area.ts'
import { type DialOwner, type DialRange, DialTurning, partOfValue, valueOfPart } from './magnitude_dial.ts'

export interface MagnitudeSelectionWheelProps extends Omit<DialOwner, 'onLimit'> {
  /** It may be stopped by others, who then see to the value. */
  rotation: WheelPhysicalModel
  /** For keys and assistive technology; none while there is nothing to set. */
  keys?: KeySliderFacts
}

interface KeySliderFacts {
  /** From one end of the range to the other. */
  steps: number
  label: string
  valueText: string
}

const degrees = Math.PI / 180
const minorStep = 3
const majorStep = 6
/** Marks that are nearer to a longer one are left out. */
const tolerance = 2.5
/** From the middle of the range. */
const customMaximalAngles = [-66, 0, 66]
const lengths = { maximal: 0.28, major: 0.21, minor: 0.084 }

const isNear = (angle: number, step: number) => Math.abs(angle - Math.round(angle / step) * step) <= tolerance

/** A line from the rim inwards; the angle is clockwise from the top. */
function radialLine(angle: number, length: number): PathStep[] {
  const [x, y] = [Math.sin(angle * degrees) / 2, -Math.cos(angle * degrees) / 2]
  const at = (part: number): [[number, number], [number, number]] => [
    [0.5 + x * part, 0],
    [0.5 + y * part, 0],
  ]
  return [['line', ...at(1), ...at(1 - length)], ['close']]
}

/** The marks of a dial that stands at the lower end of its range. */
function marksOf(total: number, color: string): Mark[] {
  const angles = (step: number) =>
    Array.from({ length: Math.floor(total / step + 1e-9) + 1 }, (_, n) => n * step)
  const middle = total / 2
  const major = angles(majorStep).filter(
    angle =>
      !isNear(angle, total) &&
      !customMaximalAngles.some(own => Math.abs(own - (angle - middle)) <= tolerance),
  )
  const minor = angles(minorStep).filter(angle => !isNear(angle, total) && !isNear(angle, majorStep))
  const maximal = [0, total, ...customMaximalAngles.map(own => middle - own)]
  const group = (places: number[], length: number, strokeWidth: number): Mark => ({
    steps: places.flatMap(angle => radialLine(-angle, length)),
    stroke: color,
    strokeWidth,
  })
  return [group(major, lengths.major, 1), group(minor, lengths.minor, 2), group(maximal, lengths.maximal, 1)]
}

/**
 * A dial that turns under a fixed mark at its top; clockwise is more. It is as wide as it is high, and shows the value
 * that its owner gives. Keys and assistive technology have a slider in its place.
 */
export function MagnitudeSelectionWheel(props: MagnitudeSelectionWheelProps) {
  const { currentValue, rangeTurnFraction, rotation, keys } = props
  const context = useViewContext()
  const latest = useRef(props)
  latest.current = props
  const [turning] = useState(
    () =>
      new DialTurning(
        () => ({ ...latest.current, onLimit: notification => context.notify(notification) }),
        rotation,
      ),
  )
  const indicatorColor = useThemeColor(colorIds.title) ?? '#ffffff'
  const markColor = useThemeColor(colorIds.unavailableTitle) ?? '#ffffff'
  const total = Math.abs(rangeTurnFraction) * 360
  const marks = useMemo(() => marksOf(total, markColor), [total, markColor])
  const indicator = useMemo(
    (): Mark[] => [{ steps: radialLine(0, lengths.maximal), stroke: indicatorColor }],
    [indicatorColor],
  )
  const report = (what: string) => reportInput(context, 'Magnitude selection wheel', what)
  const part = partOfValue(props, currentValue())
  return (
    <TouchArea
      ref={context.ref}
      testID="dsp_eq_dial"
      dragAxis="both"
      onTouchDown={() => turning.touch()}
      onDragStart={place => {
        report('drag initiated')
        turning.start(place)
      }}
      onDrag={place => turning.move(place)}
      onDragEnd={end => {
        report('drag completed')
        turning.end(end)
        if (rotation.isRotating) report('inertial rotation initiation swipe')
      }}
      onDragCancel={() => turning.cancel()}
      style={{ aspectRatio: 1 }}
    >
      <View style={[fill, { transform: [{ rotate: part * total }] }]}>
        <Drawing accessibilityHidden marks={marks} style={fill} />
      </View>
      <Drawing accessibilityHidden marks={indicator} style={fill} />
      {keys && <KeySlider {...props} keys={keys} part={part} range={props} />}
    </TouchArea>
  )
}

/** Frames the mark at the top while it has the focus; else it isn't seen. */
const KeySlider = ({
  range,
  part,
  keys: { steps, label, valueText },
  onChanged,
  onChangeEnd,
}: MagnitudeSelectionWheelProps & { range: DialRange; part: number; keys: KeySliderFacts }) => (
  <Slider
    testID="dsp_eq_dial_slider"
    pointerEvents="none"
    accessibilityLabel={label}
    accessibilityValue={{ text: valueText }}
    value={part}
    steps={steps}
    onValueChange={part => onChanged(valueOfPart(range, part))}
    onSlidingComplete={part => onChangeEnd(valueOfPart(range, part))}
    trackStyle={{ backgroundColor: 'transparent' }}
    filledStyle={{ backgroundColor: 'transparent' }}
    thumbStyle={{
      width: 14,
      height: '100%',
      borderRadius: 7,
      backgroundColor: 'transparent',
      boxShadow: 'none',
    }}
    style={{ position: 'absolute', top: 4, start: '50%', marginStart: -7, width: 14, height: '14%' }}
  />
)

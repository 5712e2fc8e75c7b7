/*
 * Builds push buttons with ready-made content on top of the basic ones in buttons.tsx. The wait
 * button picks a theme identifier from its size and from whether its content is square, then reads
 * the spec of that identifier to size the square box that holds the ring or the icon. The zooming
 * button wraps a primary button in a swapper, and the two play buttons put the play sign into a
 * primary button and a primary icon button. None of them keeps state of its own, so waiting,
 * visibility and size come from the owner with each render.
 */
import type { ReactNode } from 'react'
import { noFlags } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeMotion, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { AnimatedContentSwapper } from '../content_swapper.tsx'
import { RoundProgressIndicator } from '../indicators/round_progress_indicator.tsx'
import type { WidgetSizeCategory } from '../interaction_state.ts'
import { BaseButton, ButtonLabel, type ButtonProps, PrimaryButton, PrimaryIconButton } from './buttons.tsx'

const { button } = styleIds
/**
 * The place in the pair matters: 0 is the look around a label, 1 the look around a ring or an
 * icon. The lookup in the button relies on this order.
 */
const waitLooks: Record<WidgetSizeCategory, readonly [normal: string, square: string]> = {
  large: [button.actionWaitLarge, button.actionWaitSpinStateLarge],
  standard: [button.actionWaitStandard, button.actionWaitSpinStateStandard],
  small: [button.actionWaitSmall, button.actionWaitSpinStateSmall],
  tiny: [button.actionWaitLarge, button.actionWaitLarge],
}

export interface ActionWaitButtonProps extends ButtonProps {
  /** Shows a turning ring in place of the content. The button can still be pressed. */
  waiting: boolean
  /** The content is an icon, such as a tick when all is done. */
  squareContent: boolean
}

/** Starts something that takes its time. */
export function ActionWaitButton({ waiting, squareContent, children, ...props }: ActionWaitButtonProps) {
  // Waiting counts as square even if the content itself is a label, since the ring takes its
  // place.
  const isSquare = waiting || squareContent
  // For example, a small button that waits takes entry 1 of `small`, which is
  // `actionWaitSpinStateSmall`. Once it shows its label again it takes entry 0, `actionWaitSmall`.
  const id = waitLooks[props.sizeCategory ?? 'standard'][isSquare ? 1 : 0]
  const spec = useThemeSpec('button', id)
  // There may be no spec, hence the empty object. The border then counts as 0 and the height as
  // 40.
  const { foregroundColor, shape } = spec?.buttonStyle ?? {}
  // It lies within the room around the content.
  const edge = shape?.(noFlags).borderWidth ?? 0
  // The border is taken off both sides here and once from the padding of 10 below. With height 40
  // and a border of 1 the box is 38 wide with a padding of 9, so border and padding still come to
  // 10 on each side.
  const side = (spec?.height ?? 40) - 2 * edge
  // It keeps its name while it shows the ring.
  const label = typeof children === 'string' ? children : undefined
  // The label stands before the spread, so a label from the owner wins; the identifier stands
  // after it, so the owner can't replace it. The keys `waiting`, `icon` and `label` make React
  // treat the three contents as different elements, which tells a change of content from a mere
  // new render.
  return (
    <BaseButton accessibilityLabel={label} {...props} themeUniqueIdentifier={id}>
      <AnimatedContentSwapper>
        {isSquare ? (
          <View
            key={waiting ? 'waiting' : 'icon'}
            style={{
              width: side,
              height: side,
              padding: 10 - edge,
              alignItems: 'center',
              justifyContent: 'center',
            }}
          >
            {waiting ? <RoundProgressIndicator color={foregroundColor?.(noFlags)} /> : children}
          </View>
        ) : (
          <View key="label">{label === undefined ? children : <ButtonLabel>{label}</ButtonLabel>}</View>
        )}
      </AnimatedContentSwapper>
    </BaseButton>
  )
}

export interface ZoomVisibilityPrimaryButtonProps
  extends Pick<ButtonProps, 'onTap' | 'children' | 'automationId'> {
  visible: boolean
}

/** Grows when it appears and shrinks when it goes. */
export function ZoomVisibilityPrimaryButton({ visible, ...props }: ZoomVisibilityPrimaryButtonProps) {
  // Only the length comes from the theme's motion; the curve is fixed to linear below.
  const { duration } = useThemeMotion('generalZoom')
  return (
    <Swapper transition={{ away: { scale: 0 }, duration, curve: 'linear' }}>
      {visible && <PrimaryButton {...props} />}
    </Swapper>
  )
}

export interface PrimaryPlayButtonProps
  extends Omit<ButtonProps, 'children' | 'buttonStyle' | 'sizeCategory'> {
  label: string
  /** In place of the sign for playing. */
  icon?: ReactNode
}

/**
 * The size stands after the spread and is large whatever is passed in. An `icon` of null or
 * undefined gives the play sign, while `false` leaves the place empty.
 */
export const PrimaryPlayButton = ({ label, icon, ...props }: PrimaryPlayButtonProps) => (
  <PrimaryButton {...props} sizeCategory="large">
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
      {icon ?? <Icon name="play" size={20} />}
      <ButtonLabel>{label}</ButtonLabel>
    </View>
  </PrimaryButton>
)

/** The triangle looks centred when it stands a little towards the end. */
const playGlyphs: Record<WidgetSizeCategory, readonly [size: number, paddingStart: number]> = {
  large: [30, 4],
  standard: [24, 3],
  small: [15, 2],
  tiny: [8, 2],
}

export type PrimaryPlayIconButtonProps = Omit<ButtonProps, 'children' | 'buttonStyle' | 'onLongPress'>

export function PrimaryPlayIconButton(props: PrimaryPlayIconButtonProps) {
  // Without a size category the standard pair counts: a glyph of 24 with 3 of room at its start.
  // The category itself travels on to the icon button within `props`.
  const [size, paddingStart] = playGlyphs[props.sizeCategory ?? 'standard']
  return (
    <PrimaryIconButton {...props}>
      <Icon name="play" size={size} style={{ paddingStart }} />
    </PrimaryIconButton>
  )
}

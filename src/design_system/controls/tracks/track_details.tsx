import type { ReactNode } from 'react'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { noFlags } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { LazyList, type LazyListProps } from '#toolkit/views/lazy_list.tsx'
import type { Style } from '#toolkit/views/style.ts'
import type { TappableProps } from '../control_props.ts'
import { interactionMotions, looksOf } from '../interaction_state.ts'
import { BodyText } from '../texts/styled_text.tsx'

/** A row that heads several tracks, such as the parts of a work, has neither time nor trailing view, and no inset below. */
export type TrackDetailsType = 'singleTrackRepresentation' | 'multiTrackRepresentation'

export interface TrackDetailsProps extends Omit<TappableProps, 'accessibilityLabel' | 'style'> {
  /** Number, title, performers and the like. */
  detailsLine: ReactNode
  type: TrackDetailsType
  /** Mostly the button for the track's menu. */
  trailingWidget?: ReactNode
  leadingAccessoryWidgets?: ReactNode
  timeDisplayLabel?: string
  verticalInset?: number
  leadingPadding?: number
  trailingPadding?: number
}

/** One row of an album's or a show's track list. */
export function TrackDetails({
  detailsLine,
  type,
  onTap,
  onLongPress,
  trailingWidget,
  leadingAccessoryWidgets,
  timeDisplayLabel,
  verticalInset = 0,
  leadingPadding,
  trailingPadding,
  automationId,
}: TrackDetailsProps) {
  const context = useViewContext()
  const theme = useTheme()
  const spec = theme?.themeSpecWithIdentifier('trackDetails', styleIds.trackDetails.standard)
  const looks = looksOf(states => ({ backgroundColor: spec?.backgroundColor(states) }), noFlags)
  const isSingle = type === 'singleTrackRepresentation'
  return (
    <Pressable
      ref={context.ref}
      testID={automationId}
      onPress={reported(context, 'track row', 'tap', onTap)}
      onLongPress={reported(context, 'track row', 'longPress', onLongPress)}
      {...interactionMotions(theme)}
      {...looks}
      style={[
        {
          flexDirection: 'row',
          alignItems: 'center',
          paddingStart: leadingPadding,
          paddingEnd: trailingPadding,
          paddingTop: verticalInset,
          paddingBottom: isSingle ? verticalInset : 0,
        },
        looks.style,
      ]}
    >
      {leadingAccessoryWidgets}
      <View style={{ flex: 1, paddingEnd: 16 }}>{detailsLine}</View>
      {isSingle && timeDisplayLabel !== undefined && (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText} style={time}>
          {timeDisplayLabel}
        </BodyText>
      )}
      {isSingle && trailingWidget}
    </Pressable>
  )
}

const time: Style = { marginEnd: 8, fontVariant: ['tabular-nums'] }

export interface TrackDetailsCollectionViewProps {
  trackItems: readonly ReactNode[]
  /** Stand before the tracks. */
  headerWidgets?: readonly ReactNode[]
  /** Builds only the rows near the window; it then stands in a `ScrollView`. */
  useSliver: boolean
  /** Of the list that is built on demand. */
  rows?: Pick<LazyListProps, 'initialRows' | 'onRows'>
}

export function TrackDetailsCollectionView({
  trackItems,
  headerWidgets = [],
  useSliver,
  rows,
}: TrackDetailsCollectionViewProps) {
  const items = [...headerWidgets, ...trackItems]
  // biome-ignore lint/suspicious/noArrayIndexKey: whoever makes the rows gives them keys where they need some
  if (!useSliver) return items.map((item, index) => <View key={index}>{item}</View>)
  return <LazyList {...rows} count={items.length} render={index => items[index]} />
}

import { type ReactNode, useEffect, useRef, useState } from 'react'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAnswerOf, useListenable } from '#toolkit/tree/follow.ts'
import { Inherited, NotificationListener } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { ReorderArea, ReorderItem } from '#toolkit/views/reorder.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollNotification, ScrollView } from '#toolkit/views/scroll_view.tsx'
import { SwipeRow } from '#toolkit/views/swipe_row.tsx'
import { ZoomVisibilityPrimaryButton } from '../buttons/composed_buttons.tsx'
import { useGivenValue } from '../interaction_state.ts'
import { TitledSeparator } from '../separators.tsx'
import { BodyText, HeadingText } from '../texts/styled_text.tsx'
import {
  collapseStatesKey,
  QueueTrackDetailsCollapseStates,
  useQueueTrackSpec,
} from './queue_track_details.tsx'

/** `T` is what rows stand for, as their owner hears of it. */
export interface QueueRow<T> {
  /** Keeps the row's state with its entry. */
  key: string
  /** Mostly a `QueueTrackDetails`. */
  view: ReactNode
  represents: T
  /** Of a run of skipped entries that can be collapsed. Its header stays. */
  group?: { key: string; isHeader: boolean }
}

export interface QueueTrackDetailsCollectionViewProps<T> {
  /** What was played already. */
  pastItems: readonly QueueRow<T>[]
  /** What plays, and what comes next. */
  currentItems: readonly QueueRow<T>[]
  /** Stands above the current items. */
  currentQueueTitle: string
  jumpToCurrentLabel: string
  leadingMargin: number
  trailingMargin: number
  /** The groups that are collapsed when the list appears. */
  initiallyCollapsed?: Iterable<string>
  /** A row was dropped before the row of `before`, or behind all others. */
  onRelocateItem: (moved: T, before: T | undefined) => void
  onRemoveItem: (removed: T) => void
}

/** The play queue, which can be reordered by handles and cleared of entries by swipes. It opens at the current entry. */
export function QueueTrackDetailsCollectionView<T>(props: QueueTrackDetailsCollectionViewProps<T>) {
  const [states] = useState(() => new QueueTrackDetailsCollapseStates(props.initiallyCollapsed))
  if (props.pastItems.length + props.currentItems.length === 0) return <NothingQueued />
  return (
    <Inherited of={collapseStatesKey} value={states}>
      <Measured style={{ flex: 1 }}>
        {({ height }) => <QueueList {...props} states={states} height={height} />}
      </Measured>
    </Inherited>
  )
}

function NothingQueued() {
  const s = useS()
  return (
    <View style={{ flex: 1, alignItems: 'center' }}>
      <View style={{ flex: 2 }} />
      <HeadingText headingType="heading4">{s.nothingQueued}</HeadingText>
      <BodyText bodyTextType="bodyText1" colorId={colorIds.primaryText}>
        {s.goFindSomethingToPlay}
      </BodyText>
      <View style={{ flex: 7 }} />
    </View>
  )
}

/** Stands between what was played and what plays. */
const separator = 'separator'
type Item<T> = QueueRow<T> | typeof separator
const nameOf = <T,>(item: Item<T>) => (item === separator ? separator : item.key)

/** So many rows of a group unfold; those further down are out of sight by then. */
const mostUnfolding = 19
/** Above the first row, for the button that would cover it. */
const roomForButton = 64
/** How far from the current entry it still counts as being there. */
const near = { before: 70, after: 100 }

interface QueueListProps<T> extends QueueTrackDetailsCollectionViewProps<T> {
  states: QueueTrackDetailsCollapseStates
  height: number
}

function QueueList<T>(props: QueueListProps<T>) {
  const { states, leadingMargin, trailingMargin } = props
  const [items, setItems] = useGivenValue<readonly Item<T>[]>(
    [...props.pastItems, separator, ...props.currentItems],
    props,
  )
  const folding = useFolding(states)
  const isFolded = ({ group }: QueueRow<T>) => !!group && !group.isHeader && states.isCollapsed(group.key)
  const isMoving = ({ group }: QueueRow<T>) => !!group && !group.isHeader && group.key === folding
  const moving = new Set(items.filter(item => item !== separator && isMoving(item)).slice(0, mostUnfolding))
  const shown = items.filter(item => item === separator || !isFolded(item) || moving.has(item))

  const rowHeight = useQueueTrackSpec('queue')?.rowHeight ?? 121
  const visible = shown.filter(item => item === separator || !isFolded(item))
  const rowsBefore = visible.indexOf(separator)
  const room = rowsBefore > 0 ? roomForButton : 0
  const currentOffset = room + rowsBefore * rowHeight
  const [handle] = useState(() => new ScrollHandle())
  const isMoved = useRef(false)
  // A short list that was built for another height may have lost its place.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it doesn't follow the current entry
  useEffect(() => {
    if (!isMoved.current) handle.jumpTo(currentOffset)
  }, [handle, props.height])

  const remove = (removed: QueueRow<T>) => {
    setItems(items.filter(item => item !== removed))
    props.onRemoveItem(removed.represents)
  }
  const relocate = (from: number, to: number) => {
    const moved = shown[from] as QueueRow<T>
    const before = shown.slice(to).find(item => item !== separator)
    if (before === moved) return
    const others = items.filter(item => item !== moved)
    const place = to < shown.length ? others.indexOf(shown[to]!) : others.length
    setItems(others.toSpliced(place, 0, moved))
    props.onRelocateItem(moved.represents, before?.represents)
  }
  const lifted = {
    backgroundColor: useThemeColor(colorIds.dialogSurface),
    boxShadow: `0 2px 12px ${useThemeColor(colorIds.shadow)}`,
  }
  return (
    <NotificationListener
      of={ScrollNotification}
      onNotification={({ position }) => {
        isMoved.current ||= position.isByUser
      }}
    >
      <ScrollView handle={handle} initialOffset={currentOffset} style={{ flex: 1 }}>
        <View style={{ height: room }} />
        <ReorderArea order={shown.map(nameOf)} onReorder={relocate} liftedStyle={lifted}>
          <LazyList
            count={shown.length}
            estimatedRowExtent={rowHeight}
            render={index => {
              const item = shown[index]!
              if (item === separator) {
                const margins = {
                  paddingStart: leadingMargin,
                  paddingEnd: trailingMargin,
                  paddingBottom: 8,
                }
                return (
                  <ReorderItem key={separator} name={separator} index={index} style={margins}>
                    <TitledSeparator
                      title={props.currentQueueTitle}
                      separatorColorId={colorIds.primaryText}
                    />
                  </ReorderItem>
                )
              }
              return (
                <ReorderItem key={item.key} name={item.key} index={index}>
                  <Foldable isFolded={isFolded(item)} unfolds={moving.has(item)}>
                    <SwipeRow
                      towards="start"
                      behindEnd={<Removal margin={trailingMargin} />}
                      onDismissed={() => remove(item)}
                    >
                      {item.view}
                    </SwipeRow>
                  </Foldable>
                </ReorderItem>
              )
            }}
          />
        </ReorderArea>
        {/* The current entry can stand at the top, also when it is the last one. */}
        <View style={{ height: Math.max(0, props.height - near.after) }} />
      </ScrollView>
      <JumpButton handle={handle} target={currentOffset} label={props.jumpToCurrentLabel} />
    </NotificationListener>
  )
}

/** The group that is on its way to being collapsed or expanded. */
function useFolding(states: QueueTrackDetailsCollapseStates): string | undefined {
  useListenable(states)
  const { version } = states
  const { duration } = useFoldMotion()
  const [settled, setSettled] = useState(version)
  useEffect(() => {
    const timer = clock.after(duration, () => setSettled(version))
    return () => timer.cancel()
  }, [version, duration])
  return settled === version ? undefined : states.latest
}

const useFoldMotion = () => useThemeMotion('mediumSlowGeneralWidgetSwap')

function Foldable({
  isFolded,
  unfolds,
  children,
}: {
  isFolded: boolean
  /** Where it appears, it does so gradually. */
  unfolds: boolean
  children: ReactNode
}) {
  const motion = { ...useFoldMotion(), ...(unfolds && { from: { progress: 0 } }) }
  return (
    <Resizing unfolds="height" motion={motion} style={{ progress: isFolded ? 0 : 1 }}>
      {children}
    </Resizing>
  )
}

/** Seen behind a row that is swiped away. */
const Removal = ({ margin }: { margin: number }) => (
  <View
    style={{
      flex: 1,
      alignItems: 'flex-end',
      justifyContent: 'center',
      paddingEnd: margin,
      backgroundColor: useThemeColor(colorIds.alert),
    }}
  >
    <Icon name="remove" size={32} style={{ color: useThemeColor(colorIds.surface) }} />
  </View>
)

function JumpButton({ handle, target, label }: { handle: ScrollHandle; target: number; label: string }) {
  const motion = useThemeMotion('autoScrollToPosition')
  const isAway = useAnswerOf(handle, () => isAwayFrom(target, handle))
  return (
    <View
      pointerEvents="box-none"
      style={{ position: 'absolute', top: 12, start: 0, end: 0, alignItems: 'center' }}
    >
      <ZoomVisibilityPrimaryButton
        visible={isAway}
        onTap={() => unawaited(handle.animateTo(target, motion), 'Scrolling to the current entry')}
      >
        {label}
      </ZoomVisibilityPrimaryButton>
    </View>
  )
}

/** Not where scrolling on couldn't bring the current entry any nearer. */
function isAwayFrom(target: number, { position }: ScrollHandle): boolean {
  const { offset = target, maxExtent, window = 0 } = position ?? {}
  const start = target - near.before
  const isAtEnd =
    maxExtent !== undefined && offset >= maxExtent && start >= maxExtent && start <= maxExtent + window
  return !isAtEnd && (offset < start || offset > target + near.after)
}

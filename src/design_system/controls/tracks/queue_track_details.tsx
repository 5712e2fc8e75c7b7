/*
 * Draws one row of a track list, either a track with artwork and text or the header of a run of
 * skipped entries, and holds the shared record of which runs are collapsed. A row takes that
 * record from the list around it and listens to it, so a toggle from a header redraws the list's
 * rows that depend on it. The row derives its collapsed state once per render and hands it, with
 * one toggle function, to the column at the start, the drag handle and the header text. The list
 * that lays out these rows reads the same record to fold them, and shares the theme lookup for
 * their height.
 */
import type { ReactNode } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { noFlags, type StateFlags } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme, useThemeColor, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ReorderHandle } from '#toolkit/views/reorder.tsx'
import type { Color } from '#toolkit/views/style.ts'
import { derivedAutomationId } from '../automation_id.tsx'
import { InteractiveIcon } from '../buttons/interactive_icon.tsx'
import { SecondaryTextLink } from '../buttons/text_links.tsx'
import { interactionMotions, looksOf } from '../interaction_state.ts'
import { BodyText } from '../texts/styled_text.tsx'

/**
 * Decides the theme spec, the row height, the vertical padding, the width of the start column and
 * where the title accessory goes. A new value needs an entry in each of those places.
 */
export type TrackDetailsLayout = 'queue' | 'playlist' | 'DailyMix' | 'ArtistPage'

/** The row's place in a run of entries that were skipped: the row that stands for all of them, or one of them. */
export type QueueTrackDetailsSkippedState = 'none' | 'header' | 'start' | 'middle' | 'end'

/** Which runs of skipped entries are collapsed, by the keys of their groups. Headers change it. */
export class QueueTrackDetailsCollapseStates extends ChangeNotifier {
  /**
   * Private, so that a change has to go through `toggle`, which also tells the listeners.
   */
  readonly #collapsed: Set<string>
  /** The group that was changed last. */
  latest: string | undefined

  constructor(collapsed: Iterable<string> = []) {
    super()
    // Copied into a set of its own: later changes to the given collection have no effect here, and
    // duplicates count once.
    this.#collapsed = new Set(collapsed)
  }

  isCollapsed(key: string): boolean {
    return this.#collapsed.has(key)
  }

  toggle(key: string): void {
    // `delete` answers whether the key was there, so one line covers both directions. With 'a'
    // collapsed, the first toggle removes it and expands the group; the second finds nothing to
    // delete and adds it again.
    if (!this.#collapsed.delete(key)) this.#collapsed.add(key)
    // Set before listeners are told, because the list reads it on that notification to know which
    // group to animate.
    this.latest = key
    this.notifyListeners()
  }
}

/** The list gives it. */
export const collapseStatesKey = inheritedKey<QueueTrackDetailsCollapseStates>('collapse states')

export interface QueueTrackDetailsProps {
  layout: TrackDetailsLayout
  title: string
  /** Artists, album and the like. */
  subtitleWidget: ReactNode
  image: ReactNode
  menuButton: ReactNode
  onTap?: () => void
  onLongPress: () => void
  /** Stands before the title while the track plays. */
  playingIndicator?: ReactNode
  titleAccessory?: ReactNode
  badgeSection?: ReactNode
  /** Why the track can't be played. */
  statusText?: string
  /** In place of the column at the start, which marks skipped entries. */
  leadingWidget?: ReactNode
  /** Has a handle, by which a `ReorderItem` around it is dragged. */
  reorderable?: boolean
  isCurrentTrack?: boolean
  /**
   * Used when `isCurrentTrack` is set, and then at rest as well as in other states except pressed.
   */
  currentTrackHighlightColorId: string
  /** At rest, in place of the theme's. */
  backgroundColorId?: string
  /** Faded: it has been played already. */
  imageAppearance?: 'normal' | 'faded'
  skippedState?: QueueTrackDetailsSkippedState
  /**
   * Shown by a header alone, as 0 when it isn't given.
   */
  skippedItemCount?: number
  /**
   * Has to equal the `group.key` of the list's row for this entry: the header toggles this key,
   * while the list folds rows by the other one. It is ignored where `skippedState` is 'none'.
   */
  collapseGroupKey?: string
  automationId?: string
}

/** A track in the queue, or in a list that looks like it; or the header of a run of skipped tracks. */
export function QueueTrackDetails(props: QueueTrackDetailsProps) {
  const { layout, skippedState = 'none', collapseGroupKey, titleAccessory } = props
  const context = useViewContext()
  const theme = useTheme()
  const spec = useQueueTrackSpec(layout)
  const states = useInherited(collapseStatesKey)
  // Without this the row would keep its old mark and link text after a toggle, since the record
  // object itself stays the same.
  useListenable(states)
  const isHeader = skippedState === 'header'
  const group = skippedState === 'none' ? undefined : collapseGroupKey
  // A row without a group, or outside a list that gives the record, counts as expanded.
  const isCollapsed = group !== undefined && states?.isCollapsed(group) === true
  const toggle = () => {
    // Reported before the change, so the negation names the state it is going to.
    reportInput(context, 'Queue row', `collapse toggled to: ${!isCollapsed}`)
    if (group !== undefined) states?.toggle(group)
  }
  const colorOf = (id: string | undefined) => (id === undefined ? undefined : theme?.themeColorsMap.get(id))
  // The current track's highlight comes first, but gives way while pressed so that the press can
  // be seen. The row's own colour applies when no flag is set; with a flag, or without such a
  // colour, the theme's spec decides. A highlight id the theme lacks gives no colour at all, not
  // the spec's.
  const background = (flags: StateFlags): Color | undefined => {
    if (props.isCurrentTrack && !flags.has('pressed')) return colorOf(props.currentTrackHighlightColorId)
    return (flags.size === 0 ? colorOf(props.backgroundColorId) : undefined) ?? spec?.backgroundColor(flags)
  }
  const looks = looksOf(flags => ({ backgroundColor: background(flags) }), noFlags)
  // The list places the current entry by this queue height, with the same fallback of 121: three
  // visible rows before it and 64 of room above make 64 + 3 × 121 = 427. Changing it here alone
  // would make the list open at the wrong place. A playlist row has no fixed height and grows with
  // its text.
  const height = { queue: spec?.rowHeight ?? 121, playlist: undefined, DailyMix: 88, ArtistPage: 96 }[layout]
  const leading = props.leadingWidget ?? (
    <LeadingColumn
      width={layout === 'DailyMix' ? 36 : 24}
      skippedState={skippedState}
      isCollapsed={isCollapsed}
      onToggle={toggle}
    />
  )
  return (
    <Pressable
      ref={context.ref}
      testID={props.automationId}
      onPress={() => {
        reportInput(context, 'Queue Track Details', 'tap')
        // A tap anywhere on a header toggles its group, and `onTap` still follows if there is one.
        if (isHeader) toggle()
        props.onTap?.()
      }}
      onLongPress={() => {
        reportInput(context, 'Queue Track Details', 'longPress')
        props.onLongPress()
      }}
      {...interactionMotions(theme)}
      {...looks}
      style={[row, { height, paddingVertical: layout === 'playlist' ? 12 : 0 }, looks.style]}
    >
      {props.reorderable ? (
        <DragHandle isHidden={isCollapsed !== isHeader} endPadding={spec?.dragIconEndPadding}>
          {leading}
        </DragHandle>
      ) : (
        leading
      )}
      <View
        style={[
          {
            width: spec?.artworkWidth,
            height: spec?.artworkHeight,
            marginEnd: spec?.artworkEndPadding,
            overflow: 'hidden',
          },
          layout !== 'ArtistPage' && !isHeader && { borderRadius: 4 },
          props.imageAppearance === 'faded' && !isHeader && { opacity: 0.4 },
        ]}
      >
        {isHeader ? <SkippedCount count={props.skippedItemCount ?? 0} /> : props.image}
      </View>
      <View style={{ flex: 1, justifyContent: 'center' }}>
        {isHeader ? (
          <GroupText count={props.skippedItemCount ?? 0} isCollapsed={isCollapsed} onToggle={toggle} />
        ) : (
          <TrackText {...props} />
        )}
      </View>
      {layout === 'queue' && titleAccessory && <View style={{ marginEnd: 16 }}>{titleAccessory}</View>}
      {!isHeader && props.menuButton}
    </Pressable>
  )
}

const row = { flexDirection: 'row', alignItems: 'center' } as const

/**
 * 'DailyMix' and 'playlist' share one style, 'queue' and 'ArtistPage' the other. The list calls it
 * with 'queue' to get the row height it scrolls by.
 */
export function useQueueTrackSpec(layout: TrackDetailsLayout) {
  const { standard, dailyMix } = styleIds.queueTrackDetails
  const isMix = layout === 'DailyMix' || layout === 'playlist'
  return useThemeSpec('queueTrackDetails', isMix ? dailyMix : standard)
}

/** A line beside all rows of a group; it begins at the button that shows them. */
function LeadingColumn({
  width,
  skippedState,
  isCollapsed,
  onToggle,
}: {
  width: number
  skippedState: QueueTrackDetailsSkippedState
  isCollapsed: boolean
  onToggle: () => void
}) {
  const color = useThemeColor(colorIds.accent)
  const isHeader = skippedState === 'header'
  // An expanded header has no mark, as its rows show theirs; a collapsed one has the button. For
  // the other rows 'start', 'middle' and 'end' look the same.
  const hasMark = isHeader ? isCollapsed : skippedState !== 'none'
  // The width is kept without a mark too, so artwork lines up across rows. Stretching lets the
  // lines of neighbouring rows meet; in a header the empty upper half puts the button in the
  // middle, with the line below it.
  return (
    <View style={{ width, alignSelf: 'stretch', alignItems: 'center' }}>
      {hasMark && isHeader && (
        <>
          <View style={{ flex: 1 }} />
          {/* Does the same as the link in the row, which has a name. */}
          <Pressable accessibilityRole="none" focusable={false} hitSlop={8} onPress={onToggle}>
            <Icon name="hiddenItems" style={{ color }} />
          </Pressable>
        </>
      )}
      {hasMark && <View style={{ flex: 1, width: 2, backgroundColor: color }} />}
    </View>
  )
}

function DragHandle({
  isHidden,
  endPadding,
  children,
}: {
  /**
   * True where collapsed state and header role differ: an expanded header, or a member of a
   * collapsed group. A collapsed header and an ordinary track can be dragged.
   */
  isHidden: boolean
  endPadding: number | undefined
  children: ReactNode
}) {
  // The hidden icon leaves a gap of its own width, 38, so the artwork doesn't shift when a group
  // is toggled.
  return (
    <ReorderHandle disabled={isHidden} style={[row, { alignSelf: 'stretch', paddingEnd: endPadding }]}>
      {children}
      {isHidden ? <View style={{ width: 38 }} /> : <InteractiveIcon icon="dragHandle" size={38} />}
    </ReorderHandle>
  )
}

/**
 * Takes the artwork's place in a header. The number stays on one line and shrinks to fit when it
 * has many digits.
 */
const SkippedCount = ({ count }: { count: number }) => (
  <View style={{ flex: 1, justifyContent: 'center', backgroundColor: useThemeColor(colorIds.secondaryText) }}>
    <BodyText
      bodyTextType="bodyText1"
      colorId={colorIds.surface}
      alignment="center"
      maxTextLines={1}
      scaleFactor={2}
      shrinkToFit
      fitWithoutScaleFactor={false}
    >
      {`${count}`}
    </BodyText>
  </View>
)

/**
 * The link names what a tap will do, not the present state, and runs the same toggle as a tap on
 * the row.
 */
function GroupText({
  count,
  isCollapsed,
  onToggle,
}: {
  count: number
  isCollapsed: boolean
  onToggle: () => void
}) {
  return (
    <>
      <BodyText bodyTextType="bodyText2" highlightValue maxTextLines={2}>
        {`${count} skipped items`}
      </BodyText>
      <SecondaryTextLink
        text={isCollapsed ? 'Expand' : 'Collapse'}
        icon={isCollapsed ? 'expand' : 'collapse'}
        iconSize={32}
        onTap={onToggle}
      />
    </>
  )
}

/**
 * Places the title accessory beside the title except in the 'queue' layout, where the row itself
 * puts it after the text. The two conditions must stay opposites, or it would appear twice or not
 * at all.
 */
function TrackText({
  layout,
  title,
  subtitleWidget,
  playingIndicator,
  titleAccessory,
  badgeSection,
  statusText,
  imageAppearance,
  automationId,
}: QueueTrackDetailsProps) {
  return (
    <>
      {statusText !== undefined && (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.alert}>
          {statusText}
        </BodyText>
      )}
      <View style={row}>
        {playingIndicator}
        <BodyText
          bodyTextType="bodyText2"
          highlightValue
          maxTextLines={2}
          colorId={imageAppearance === 'faded' ? colorIds.secondaryText : colorIds.primaryText}
          automationId={derivedAutomationId(automationId, 'title')}
          style={{ flexShrink: 1 }}
        >
          {title}
        </BodyText>
        {layout !== 'queue' && titleAccessory}
      </View>
      <View testID={derivedAutomationId(automationId, 'subtitle')}>{subtitleWidget}</View>
      {badgeSection}
    </>
  )
}

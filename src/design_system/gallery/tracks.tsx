/*
 * Shows rows of tracks in two pages: single rows in their layouts, and a play queue that can be
 * rearranged. Both draw their titles and artists from one short list, which is reused in a circle
 * for longer queues. The queue keeps a flat list of entries as its only source; on each render it
 * is split into past and current parts and turned into rows, with neighbouring skipped entries
 * gathered under a header. Removing or moving rows edits the flat list, and the groups follow from
 * it.
 */
import { useState } from 'react'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { SecondaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  QueueTrackDetails,
  type QueueTrackDetailsProps,
} from '#src/design_system/controls/tracks/queue_track_details.tsx'
import {
  type QueueRow,
  QueueTrackDetailsCollectionView,
} from '#src/design_system/controls/tracks/queue_track_details_collection_view.tsx'
import {
  TrackDetails,
  TrackDetailsCollectionView,
} from '#src/design_system/controls/tracks/track_details.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Cover } from './covers.tsx'
import { routedPages } from './routed_page.tsx'
import { Section, useHeard } from './section.tsx'

/**
 * Mixes short and long titles with Arabic, Hebrew and Cyrillic ones, so that cutting and
 * right-to-left text show up in the rows. Titles are React keys in `Tracks` and must differ.
 */
const tracks = [
  ['Slow Tide', 'Tilda Marrow'],
  ['Symphony No. 4 in D minor, Op. 125, “Harvest”: IV. Finale, Hymn “An den Morgen”', 'Harbour Philharmonic'],
  ['أضواء الميناء القديم', 'سليم النورسي'],
  ['Green Lanterns', 'Tilda Marrow'],
  ['שיר הגשר הישן', 'יעל ברקת'],
  ['Five Bridges, Part I: Crossing the Water', 'Odo Verrin'],
  ['Für Amalie', 'Ansgar Brandel'],
  ['Огни старой гавани', 'Фёдор Ветлугин'],
] as const

const More = () => (
  <InteractiveIcon
    automationId="track_row_more"
    icon="more"
    hitAreaPadding={{ paddingHorizontal: 16, paddingVertical: 10 }}
    accessibilityLabel="More"
  />
)

function Line({ number, title, artist }: { number: number; title: string; artist: string }) {
  return (
    <View style={{ flexDirection: 'row', gap: 12, paddingVertical: 10 }}>
      <BodyText bodyTextType="bodyText2" colorId={colorIds.secondaryText} style={{ width: 20 }}>
        {`${number}`}
      </BodyText>
      <View style={{ flex: 1 }}>
        <BodyText bodyTextType="bodyText2" highlightValue maxTextLines={2} overflowType="ellipsis">
          {title}
        </BodyText>
        <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
          {artist}
        </BodyText>
      </View>
    </View>
  )
}

function Tracks() {
  const [heard, hear] = useHeard()
  // The times are made up from the index: the first row reads "2:10", the eighth "9:17".
  const rows = tracks.map(([title, artist], index) => (
    <TrackDetails
      key={title}
      automationId="track_row"
      type="singleTrackRepresentation"
      leadingPadding={16}
      detailsLine={<Line number={index + 1} title={title} artist={artist} />}
      timeDisplayLabel={`${index + 2}:${10 + index}`}
      trailingWidget={<More />}
      onTap={() => hear(`plays ${title}`)}
      onLongPress={() => hear(`menu of ${title}`)}
    />
  ))
  // Put in as the second row by `toSpliced(1, 0, work)`, which returns a new array and leaves
  // `rows` as it was. It joins a keyed list, hence its own key.
  const work = (
    <TrackDetails
      key="work"
      type="multiTrackRepresentation"
      leadingPadding={16}
      verticalInset={12}
      detailsLine={
        <BodyText bodyTextType="bodyText2" colorId={colorIds.secondaryText}>
          Leopold Emanuel Hartwig
        </BodyText>
      }
      onTap={() => hear('plays the work')}
      onLongPress={() => hear('menu of the work')}
    />
  )
  // Spread before `contentOf`, whose `subtitleWidget` then replaces the `undefined` given here.
  // The other way round the artists would vanish.
  const common = { subtitleWidget: undefined, currentTrackHighlightColorId: colorIds.playingQueueRow }
  return (
    <>
      {heard}
      <Section title="TrackDetails">
        <View style={{ marginHorizontal: -16 }}>
          <TrackDetailsCollectionView useSliver trackItems={rows.toSpliced(1, 0, work)} />
        </View>
      </Section>
      <Section title="QueueTrackDetails">
        <View style={{ marginHorizontal: -16 }}>
          {(['queue', 'playlist', 'DailyMix', 'ArtistPage'] as const).map((layout, index) => (
            <QueueTrackDetails
              key={layout}
              {...common}
              {...contentOf(index)}
              layout={layout}
              reorderable={layout === 'playlist'}
              titleAccessory={<SecondaryTextLink text="3 parts" />}
              onTap={() => hear(`plays as in ${layout}`)}
              onLongPress={() => hear('menu')}
            />
          ))}
          <QueueTrackDetails
            {...common}
            {...contentOf(5)}
            layout="queue"
            isCurrentTrack
            playingIndicator={
              <Icon name="volume" size={16} style={{ marginEnd: 8, color: useThemeColor(colorIds.accent) }} />
            }
            onLongPress={() => hear('menu')}
          />
          <QueueTrackDetails
            {...common}
            {...contentOf(6)}
            layout="queue"
            imageAppearance="faded"
            statusText={useS().unavailable}
            onLongPress={() => hear('menu')}
          />
        </View>
      </Section>
    </>
  )
}

type Content = Pick<QueueTrackDetailsProps, 'title' | 'subtitleWidget' | 'image' | 'menuButton'>

function contentOf(index: number): Content {
  // The remainder keeps any index from 0 upwards within the eight tracks: entry 24 shows the first
  // track again, entry 29 the sixth.
  const [title, artist] = tracks[index % tracks.length]!
  return {
    title,
    image: <Cover index={index} />,
    menuButton: <More />,
    subtitleWidget: (
      <BodyText
        bodyTextType="bodyText3"
        maxTextLines={1}
        overflowType="ellipsis"
        colorId={colorIds.secondaryText}
      >
        {artist}
      </BodyText>
    ),
  }
}

interface Entry {
  id: number
  /** Skipped entries side by side form a group. */
  isSkipped: boolean
}

/**
 * Ids 0 to 23. Those whose remainder by 12 is above 4 are skipped, which gives two groups, 5 to 11
 * and 17 to 23. Their first ids are the keys in `initiallyCollapsed`, so the two places must
 * change together.
 */
const history: Entry[] = Array.from({ length: 24 }, (_, id) => ({ id, isSkipped: id % 12 > 4 }))
/**
 * Ids go on from 24, which keeps them unique and lets an id tell upcoming entries from past ones.
 */
const upcoming: Entry[] = Array.from({ length: 30 }, (_, index) => ({ id: 24 + index, isSkipped: false }))

function Queue() {
  const s = useS()
  const [heard, hear] = useHeard()
  const [entries, setEntries] = useState([...history, ...upcoming])
  // Looked up by id on each render instead of being stored, since edits shift it: once a past
  // entry is removed, it falls from 24 to 23.
  const current = entries.findIndex(({ id }) => id >= history.length)
  const rowsOf = (all: Entry[], isPast: boolean): QueueRow<Entry[]>[] =>
    all.flatMap((entry, index) => {
      // The start of the run of skipped entries around this one: the place after the last
      // unskipped entry up to here. For id 7 that entry is at 4, so the run starts at 5. With none
      // before it, -1 + 1 gives 0.
      const first = all.slice(0, index + 1).findLastIndex(({ isSkipped }) => !isSkipped) + 1
      // The first unskipped entry further on, which ends the run: 12 for id 7. For id 20 the past
      // part holds none, so -1 comes back and the slice below runs to the end.
      const end = all.findIndex((other, place) => place > index && !other.isSkipped)
      const group = entry.isSkipped ? all.slice(first, end < 0 ? undefined : end) : []
      // Named after the first member, so all rows of a run agree on it. It changes when that
      // member is removed or another is moved before it.
      const key = `${group[0]?.id}`
      // Builds headers and entries alike. A header represents the whole group, so removing or
      // moving it concerns all its members. It is made from the first member, and the prefix in
      // "group 5" keeps its key apart from that member's "5".
      const row = (
        represents: Entry[],
        skippedState: NonNullable<QueueTrackDetailsProps['skippedState']>,
      ): QueueRow<Entry[]> => ({
        key: skippedState === 'header' ? `group ${key}` : `${entry.id}`,
        represents,
        group: skippedState === 'none' ? undefined : { key, isHeader: skippedState === 'header' },
        view: (
          <QueueTrackDetails
            {...contentOf(entry.id)}
            automationId={skippedState === 'header' ? 'queue_group' : 'queue_row'}
            layout="queue"
            reorderable
            isCurrentTrack={!isPast && index === 0}
            currentTrackHighlightColorId={colorIds.playingQueueRow}
            imageAppearance={isPast ? 'faded' : 'normal'}
            skippedState={skippedState}
            skippedItemCount={group.length}
            collapseGroupKey={key}
            onTap={() => hear(`plays ${entry.id}`)}
            onLongPress={() => hear(`menu of ${entry.id}`)}
          />
        ),
      })
      const place = group.indexOf(entry)
      // A skipped entry standing alone gets no header and is shown as an ordinary row.
      if (group.length < 2) return [row([entry], 'none')]
      const state = place === 0 ? 'start' : place === group.length - 1 ? 'end' : 'middle'
      // The header comes only before the first member, so the seven entries 5 to 11 yield eight
      // rows: header, start, five in the middle, end.
      return [...(place === 0 ? [row(group, 'header')] : []), row([entry], state)]
    })
  return (
    <View style={{ height: 600, marginHorizontal: -16 }}>
      <View style={{ paddingHorizontal: 16, paddingBottom: 8 }}>{heard}</View>
      <QueueTrackDetailsCollectionView
        pastItems={rowsOf(entries.slice(0, current), true)}
        currentItems={current < 0 ? [] : rowsOf(entries.slice(current), false)}
        initiallyCollapsed={['5', '17']}
        currentQueueTitle={s.nowPlaying}
        jumpToCurrentLabel={s.jumpToNowPlaying}
        leadingMargin={16}
        trailingMargin={16}
        onRemoveItem={removed => {
          hear(`removed ${removed.map(({ id }) => id).join()}`)
          // Compares objects, not ids. This works because edits rearrange the same entry objects
          // and never copy them.
          setEntries(entries.filter(entry => !removed.includes(entry)))
        }}
        onRelocateItem={(moved, before) => {
          hear(`moved ${moved.map(({ id }) => id).join()} before ${before?.[0]?.id ?? 'nothing'}`)
          // The moved entries are taken out first, so that the target's place is counted in the
          // list they go into. Moving 24 before 27 in the initial list finds 27 at 26, and the
          // order becomes 25, 26, 24, 27.
          const others = entries.filter(entry => !moved.includes(entry))
          // `before` may stand for a whole group, whose first entry marks the place. Without it
          // the moved entries go to the end.
          const place = before ? others.indexOf(before[0]!) : others.length
          setEntries(others.toSpliced(place, 0, ...moved))
        }}
      />
    </View>
  )
}

export const trackPages = [
  ...routedPages('tracks', () => <Tracks />),
  ...routedPages('queue', () => <Queue />),
]

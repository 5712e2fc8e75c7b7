/*
 * Mounts track rows and the queue list, acts on them and compares what is shown, which callbacks
 * ran and what was reported. The queue test is one long run: each step starts from the order the
 * step before it left, so no step can be moved or dropped alone. The heard lists hold the
 * callbacks in call order, while reports comes from the mounting helper.
 */
import { expect, test } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { Text } from '#toolkit/views/basic.ts'
import type { RowMove } from '#toolkit/views/reorder.tsx'
import { QueueTrackDetails, type QueueTrackDetailsProps } from './queue_track_details.tsx'
import { type QueueRow, QueueTrackDetailsCollectionView } from './queue_track_details_collection_view.tsx'
import { TrackDetails } from './track_details.tsx'

// Both rows get the same time and trailing widget, so their absence from the second half of the
// expected text is due to the type alone. A long press still reaches the row that heads several
// tracks.
test('a row that heads several tracks has neither time nor menu', async () => {
  const heard: string[] = []
  const { screen, reports } = mountControl(
    (['singleTrackRepresentation', 'multiTrackRepresentation'] as const).map(type => (
      <TrackDetails
        key={type}
        automationId={type}
        type={type}
        detailsLine={<Text>Slow Tide</Text>}
        timeDisplayLabel="9:22"
        trailingWidget={<Text>…</Text>}
        onTap={() => heard.push('plays')}
        onLongPress={() => heard.push('menu')}
      />
    )),
  )
  expect(screen.text).toBe('Slow Tide9:22…Slow Tide')
  await screen.tap('singleTrackRepresentation')
  await screen.longPress('multiTrackRepresentation')
  expect(heard).toEqual(['plays', 'menu'])
  expect(reports).toEqual(['track row: tap', 'track row: longPress'])
})

/**
 * Any state but 'none' puts the row into group 'g', and 'header' makes it the head of that group.
 * The name serves as both key and represented value, so shown rows and callback arguments compare
 * as plain names.
 */
function rowOf(
  name: string,
  skippedState: QueueTrackDetailsProps['skippedState'] = 'none',
  onTap?: () => void,
): QueueRow<string> {
  return {
    key: name,
    represents: name,
    group: skippedState === 'none' ? undefined : { key: 'g', isHeader: skippedState === 'header' },
    view: (
      <QueueTrackDetails
        automationId={name}
        layout="queue"
        title={name}
        subtitleWidget={null}
        image={null}
        menuButton={null}
        currentTrackHighlightColorId={colorIds.playingQueueRow}
        reorderable
        skippedState={skippedState}
        skippedItemCount={2}
        collapseGroupKey="g"
        onTap={onTap}
        onLongPress={() => {}}
      />
    ),
  }
}

test('the queue tells which entry was moved before which one, and which was removed', async () => {
  const clock = new VirtualClock().install()
  const heard: string[] = []
  const queue = (
    <QueueTrackDetailsCollectionView
      pastItems={[
        rowOf('a'),
        rowOf('skipped', 'header', () => heard.push('header tapped')),
        rowOf('b', 'start'),
        rowOf('c', 'end'),
      ]}
      currentItems={['d', 'e'].map(name => rowOf(name))}
      initiallyCollapsed={['g']}
      currentQueueTitle="Now playing"
      jumpToCurrentLabel="Jump"
      leadingMargin={16}
      trailingMargin={16}
      onRelocateItem={(moved, before) => heard.push(`${moved} before ${before}`)}
      onRemoveItem={removed => heard.push(`${removed} removed`)}
    />
  )
  const { screen, reports } = mountControl(queue)
  const rows = () => screen.all(({ type }) => type === 'reorder_item').map(({ key }) => key)
  const move = (move: RowMove) =>
    screen.fire(screen.all(({ type }) => type === 'reorder_area')[0]!, 'onReorder', move)

  expect(rows()).toEqual(['separator', 'd', 'e'])
  // At offset 0 the past rows come into view, but b and c stay out because their group starts
  // collapsed.
  await screen.scroll(screen.tree.root, 0)
  expect(rows()).toEqual(['a', 'skipped', 'separator', 'd', 'e'])
  // The separator is no queue entry, so a drop in front of it is told as a move before d, the next
  // real one.
  await move({ moved: 'e', before: 'separator' })
  expect(rows()).toEqual(['a', 'skipped', 'e', 'separator', 'd'])
  // Nothing follows a once it is behind d, hence the undefined in the message.
  await move({ moved: 'a', behind: 'd' })
  // Only the separator lies between its old place and its new one.
  await move({ moved: 'd', before: 'separator' })
  // Taking the messages out with splice empties the list, so the next check sees new ones alone.
  expect(heard.splice(0)).toEqual(['e before d', 'a before undefined'])

  await screen.swipe('d', 'start')
  expect(heard.splice(0)).toEqual(['d removed'])

  // Expand opens the group, the first tap on its header closes it and the second opens it again:
  // collapsed goes false, true, false, and b and c end up visible.
  await screen.tap('Expand')
  await screen.tap('skipped')
  await screen.tap('skipped')
  await clock.advance(1000)
  await settle()
  expect(heard).toEqual(['header tapped', 'header tapped'])
  expect(rows()).toEqual(['skipped', 'b', 'c', 'e', 'separator', 'a'])
  expect(reports.filter(report => report.startsWith('Queue row'))).toEqual(
    ['false', 'true', 'false'].map(state => `Queue row: collapse toggled to: ${state}`),
  )
  clock.restore()
})

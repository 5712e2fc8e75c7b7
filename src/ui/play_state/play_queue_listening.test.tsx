/*
 * Checks which changes of the player reach a view and which rows are rendered again for them. Both
 * tests change a small player by hand, let the news settle and compare a log of calls or renders.
 * The first also moves a virtual clock, since the delayed refresh depends on time.
 */
import { expect, onTestFinished, test } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import type { Core } from '#src/core/core.ts'
import { QueueListenerLists, QueueSubscriptions } from '#src/transport/queue/queue_subscriptions.ts'
import type { Transport } from '#src/transport/transport.ts'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { PlayQueueStateListener, QueueStateBuilder } from './play_queue_listening.tsx'

class PlayerOfTest extends QueueSubscriptions {
  readonly listeners = new QueueListenerLists()
  readonly playQueue = {
    state: 'stopped',
    currentlyPlaying: undefined as { track: { id: string } } | undefined,
    queue: { length: 0 },
  }

  async change(what: Partial<PlayerOfTest['playQueue']>): Promise<void> {
    // Fields that aren't named keep their value, so a player set to `playing` stays so when only
    // the track changes.
    Object.assign(this.playQueue, what)
    this.listeners.change.notify(this as unknown as Transport)
    await settle()
  }
}

test('a view hears of the changes that it asked for, and of one more when it wants to look again', async () => {
  const clock = new VirtualClock().install()
  onTestFinished(() => clock.restore())
  const player = new PlayerOfTest()
  const heard: string[] = []
  const listener = new PlayQueueStateListener(player as unknown as Transport, {
    changeMask: ['currentlyPlaying'],
    postChangeAdditionalRefreshDelayMs: () => 1200,
    // `push` gives the new length, so this answers true each time and the listener notifies after
    // it: 'change' comes before 'render'.
    onPlayQueueChange: () => heard.push('change') > 0,
  })
  listener.addListener(() => heard.push('render'))
  listener.start()
  await player.change({ currentlyPlaying: { track: { id: 'fern' } } })
  expect(heard.splice(0)).toEqual(['change', 'render'])
  await clock.advance(1000)
  await player.change({ queue: { length: 7 } })
  // A new object with the old id: the mask compares ids, so this is passed over and the running
  // timer is left alone.
  await player.change({ currentlyPlaying: { track: { id: 'fern' } } })
  expect(heard).toEqual([])
  await player.change({ currentlyPlaying: { track: { id: 'moss' } } })
  expect(heard.splice(0)).toEqual(['change', 'render'])
  // The first change's timer would have ended 200 ms into this second. Silence shows that the
  // change to moss cancelled it and began a new 1200 ms, which the next 200 complete.
  await clock.advance(1000)
  expect(heard).toEqual([])
  await clock.advance(200)
  expect(heard.splice(0)).toEqual(['render'])

  // Without a mask, every change counts.
  listener.options = { onPlayQueueChange: () => heard.push('change') > 0 }
  // Without a mask the capture is empty and is never taken as the same, so even a change of
  // nothing is told.
  await player.change({})
  await player.change({})
  expect(heard.splice(0)).toEqual(['change', 'render', 'change', 'render'])
  listener.stop()
  await player.change({ state: 'playing' })
  expect(heard).toEqual([])
})

test('only the rows that a change of the playing track concerns are rendered again', async () => {
  const player = new PlayerOfTest()
  const rendered: string[] = []
  const screen = mount(
    <CoreScope core={{ transport: player } as unknown as Core}>
      {['fern', 'moss', 'reed'].map(id => (
        <QueueStateBuilder
          key={id}
          track={{ id }}
          builder={state => {
            rendered.push(id)
            return <Text>{`${id}: ${state}. `}</Text>
          }}
        />
      ))}
    </CoreScope>,
  )
  await settle()
  rendered.length = 0
  await player.change({ state: 'playing', currentlyPlaying: { track: { id: 'fern' } } })
  expect(screen.text).toBe('fern: playing. moss: stopped. reed: stopped. ')
  await player.change({ currentlyPlaying: { track: { id: 'moss' } } })
  expect(screen.text).toBe('fern: stopped. moss: playing. reed: stopped. ')
  // Fern is rendered when it starts and when it stops, moss when it starts. What reed reads stays
  // undefined throughout, so it isn't rendered again.
  expect(rendered).toEqual(['fern', 'fern', 'moss'])
})

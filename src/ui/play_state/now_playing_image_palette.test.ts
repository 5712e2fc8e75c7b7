/*
 * Checks the palette of the playing cover with a player, a server and a palette finder that the
 * test drives by hand. Requests for colours are kept together with the function that answers them,
 * so the test decides when and in which order answers come. One run covers a shared cover, a late
 * answer, a track without a cover and a cover whose colours can't be found.
 */
import { Subject } from 'rxjs'
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import type { Palette } from '#platform/painter/palette.ts'
import type { Core } from '#src/core/core.ts'
import { QueueListenerLists, QueueSubscriptions } from '#src/transport/queue/queue_subscriptions.ts'
import type { Transport } from '#src/transport/transport.ts'
import { NowPlayingPalette } from './now_playing_image_palette.tsx'

class PlayerOfTest extends QueueSubscriptions {
  readonly listeners = new QueueListenerLists()
  /**
   * `queue` has to be an object: the listener inside the palette reads its length as soon as it is
   * made.
   */
  readonly playQueue = { queue: {}, currentlyPlaying: undefined as unknown }

  async play(id: string, imageUri: string | undefined): Promise<void> {
    this.playQueue.currentlyPlaying = { track: { id, state: { album: { imageUri } } } }
    this.listeners.change.notify(this as unknown as Transport)
    await settle()
  }
}

test('colours are those of the cover that plays now, found once, and looked for again when the server answers', async () => {
  const transport = new PlayerOfTest()
  const serverAnsweringChanges = new Subject()
  const connectivity = {
    serverAnswering: 'well',
    serverAnsweringChanges,
    endpointToUseChanges: new Subject(),
  }
  const core = { transport, connectivity, api: { transformImageUri: (uri: string) => uri } }
  const asked: { address: string; answer: (palette: Palette | undefined) => void }[] = []
  const palette = new NowPlayingPalette(core as unknown as Core, address => {
    const { promise, resolve } = Promise.withResolvers<Palette | undefined>()
    asked.push({ address, answer: resolve })
    return promise
  })
  const answer = async (load: number, color?: string) => {
    asked[load]!.answer(color ? { vibrant: color, darkVibrant: undefined, colors: [color] } : undefined)
    await settle()
  }
  palette.start()
  await transport.play('fern', 'green')
  await transport.play('moss', 'green')
  await transport.play('rose', 'red')
  // Three tracks but two loads, as moss has the address that fern's load already took.
  expect(asked.map(({ address }) => address)).toEqual(['green', 'red'])
  await answer(1, '#ff0000')
  // Green is load 1 while red has raised the count to 2, so this late answer is dropped.
  await answer(0, '#00ff00')
  expect(palette.value?.vibrant).toBe('#ff0000')

  await transport.play('voice', undefined)
  expect(palette.value?.vibrant).toBe('#ff0000')

  await transport.play('sky', 'blue')
  await answer(2)
  expect(palette.value?.colors).toEqual([])
  // The load for blue has failed by now: 'no' asks for nothing, while 'well' asks for blue again.
  serverAnsweringChanges.next('no')
  expect(asked).toHaveLength(3)
  serverAnsweringChanges.next('well')
  await answer(3, '#0000ff')
  expect(palette.value?.vibrant).toBe('#0000ff')
  palette.stop()
})

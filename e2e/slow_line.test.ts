/*
 * Plays an album over a line whose speed and presence the test controls, and checks that the page
 * makes sound without a break, first on a narrow line and then through a loss of the network. The
 * server's local endpoint leads through that line, and is set before the visit arrives.
 */
import { expect, test } from 'vitest'
import { forgetSound, longestSilence } from './heard_sound.ts'
import { PhoneVisit } from './phone_visit.ts'
import { Runner } from './runner.ts'
import { Way } from './way.ts'

const visit = new PhoneVisit()
const phone = new Runner(visit)

/** Of each track, in seconds. */
const length = 5

test('on a train an album is heard without a break, and a track that ends in a tunnel is not the last one', async () => {
  const { musicServer, cloud } = visit.server
  const { library } = musicServer
  const [server] = cloud.addresses.endpoints as [string]
  await using line = new Way()
  musicServer.entry.localEndpoints = [await line.to(server)]
  for (const track of library.tracks.values()) track.seconds = length
  await visit.arrive()
  // The home page gets its pictures.
  await visit.page.waitForTimeout(1000)

  const { bytes } = musicServer.audioOf([...library.tracks.keys()][0]!, 'original')
  // One track needs bytes.length / 5 per second to keep up. At 1.4 times that it is in after about
  // 3.6 seconds, which leaves some 1.4 seconds to fetch ahead.
  line.bytesPerSecond = (1.4 * bytes.length) / length
  const [, second, third, fourth] = await visit.playAlbum()
  await forgetSound(visit.page)
  await visit.untilPlaying(second)
  const position = () => visit.phone.run(({ transport }) => transport.currentTrackPosition)
  await expect.poll(position).toBeGreaterThan(2000)
  // Counted in the page, from which all of it would take seconds to come.
  const silence = await visit.page.evaluate(`(${longestSilence})(heard.flatMap(part => [...part]))`)
  // The function went over as its source text, so it may use nothing from its own module. The
  // limit is 2205 samples, or 50 ms.
  expect(silence).toBeLessThan(0.05 * 44_100)

  line.bytesPerSecond = Number.POSITIVE_INFINITY
  const ready = () => visit.phone.run(({ transport }) => transport.playQueue.playbackManager.ready?.track?.id)
  await expect.poll(ready).toBe(third.id)
  // Until all of it is there.
  await visit.page.waitForTimeout(500)
  line.lose()
  await phone.send('POST', '/network', { type: 'none' })
  await visit.untilPlaying(third)
  await visit.untilHeard(third)
  line.find()
  await phone.send('POST', '/network/reset')
  await visit.untilPlaying(fourth!)
  await visit.untilHeard(fourth!)
})

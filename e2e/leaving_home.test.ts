/*
 * Plays one track over three ways to the same server, which are lost one after the other while the
 * track still comes in. The server's entry names the first two before the arrival, and the third
 * replaces the local one before the second is lost.
 */
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'
import { Way } from './way.ts'

const visit = new PhoneVisit()

test('a track that still comes in is heard on when its listener leaves home, and when he comes back', async () => {
  const { musicServer, cloud } = visit.server
  const [server] = cloud.addresses.endpoints as [string]
  await using home = new Way()
  await using outside = new Way()
  await using homeAgain = new Way()
  musicServer.entry.localEndpoints = [await home.to(server)]
  musicServer.entry.publicEndpoints = [await outside.to(server)]
  await visit.arrive()

  const [album] = [...musicServer.library.albums.values()].filter(
    ({ service, format }) => !service && !format,
  )
  const [first] = album!.discs[0]!.trackIds
  const { seconds } = musicServer.library.tracks.get(first!)!
  // For 8,000,000 bytes and 200 seconds this gives 48,000 bytes per second: the whole track needs
  // about 167 seconds, so both losses fall within its download.
  const { length } = musicServer.audioOf(first!, 'original').bytes
  // Not much faster than one hears it, as over a mobile line.
  for (const way of [home, outside, homeAgain]) way.bytesPerSecond = (1.2 * length) / seconds
  const [track] = await visit.playAlbum()
  const position = () => visit.phone.run(({ transport }) => transport.playQueue.currentTrackPosition / 1000)
  const hearsAfter = async (seconds: number) => {
    const now = await position()
    // A position that moves on proves no sound, so the track itself has to be heard as well.
    await expect.poll(position).toBeGreaterThan(now + seconds)
    await visit.untilHeard(track)
  }
  home.lose()
  await hearsAfter(10)
  musicServer.entry.localEndpoints = [await homeAgain.to(server)]
  outside.lose()
  await hearsAfter(10)
})

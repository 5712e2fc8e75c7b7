/*
 * Checks the tile that offers to continue listening, together with the functions behind it: what
 * the tile tells its owner and when, who is pictured, when a still is out of date, the words for a
 * session and the wait between polls. The cases start from one sample session and change single
 * fields of it. Time is virtual, so the tile's dismissal moves on only when a test advances the
 * clock.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { encodePng } from '#platform/painter/picture.ts'
import { nextContinueListeningPollWait } from '#src/continue_listening/continue_listening_poll.ts'
import type { ContinueListeningSession } from '#src/continue_listening/continue_listening_session.ts'
import { ContinueListeningText } from '#src/continue_listening/continue_listening_text.ts'
import {
  continueTileImageId,
  continueTileTurns,
  renderContinueTileArt,
  renderShownContinueTileArt,
} from '#src/continue_listening/continue_tile_picture.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { ContinueTile } from './continue_tile.tsx'

const s = S.load(new Locale('en'))
/**
 * Answers each request as if there were no picture.
 */
const noPictures = { getImageData: async (): Promise<Uint8Array | undefined> => undefined }
/**
 * The second of four tracks is the current one, and it counts among the "3 tracks left" expected
 * below. The last three digits of `updatedAt` matter too, as the id of a still contains them.
 */
const session: ContinueListeningSession = {
  zoneId: 'kitchen',
  zoneName: 'Kitchen',
  state: 'paused',
  trackIds: ['1', '2', '3', '4'],
  index: 1,
  seekSeconds: 0,
  subtitle: 'Ida',
  imageKeys: ['cover'],
  updatedAt: '2026-01-02T10:00:00.123456Z',
  artists: [{ name: 'Ida Long', imageKey: 'ida' }, { name: '?' }],
  lineArtists: [],
  playedCount: 1,
  shuffle: false,
  loop: 'off',
  standsFor: 'album',
}

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

test('an offer that was put away is told of once it has gone; another one takes its place', async () => {
  const core = Object.assign(new SampleCore(), { cache: { artworkCache: noPictures } })
  // All callbacks write into one list, so the order between them is checked as well.
  const told: string[] = []
  const tile = (shown: ContinueListeningSession, isStarting = false) => (
    <SampleCoreScope core={core}>
      <ContinueTile
        session={shown}
        isStarting={isStarting}
        width={150}
        onTap={() => told.push('play')}
        onDismissed={({ zoneId }) => told.push(`dismissed ${zoneId}`)}
        onShown={({ zoneId, index }) => told.push(`shown ${zoneId} ${index}`)}
      />
    </SampleCoreScope>
  )
  const { screen, show } = mountControl(tile(session))
  const dismiss = () => screen.tap('home_continue_listening_dismiss')
  await screen.tap('home_continue_listening_tile')
  await dismiss()
  // Putting the tile away takes 225 ms to fade and 225 to fold. After 400 of these 450 nothing has
  // been told, and the other offer then cancels it, so "dismissed kitchen" is missing from the
  // list.
  await time.advance(400)
  show(tile({ ...session, zoneId: 'bath' }))
  await time.advance(1000)
  expect(told).toEqual(['shown kitchen 1', 'play', 'shown bath 1'])
  await dismiss()
  // The session moves on to another track 300 ms into the dismissal. It is still the same offer,
  // so the tile stays away and the dismissal is told at 450 ms, within the next advance.
  await time.advance(300)
  show(tile({ ...session, zoneId: 'bath', index: 2 }))
  await time.advance(300)
  expect(told.slice(3)).toEqual(['shown bath 2', 'dismissed bath'])
  // Starting brings the tile back, and its dismiss button does nothing meanwhile. The count
  // therefore stays at one, even after a full second.
  show(tile({ ...session, zoneId: 'bath', index: 2 }, true))
  await settle()
  await dismiss()
  await time.advance(1000)
  expect(told.filter(each => each.startsWith('dismissed'))).toHaveLength(1)
  screen.unmount()
})

test('who takes turns in the picture', () => {
  // The artist without a picture gets no turn while another has one. If none has, the cover steps
  // in without initials, and with no cover either the list is empty.
  expect(continueTileTurns(session)).toEqual([{ imageKey: 'ida', initials: 'IL' }])
  expect(continueTileTurns({ ...session, artists: [{ name: '?' }] })).toEqual([
    { imageKey: 'cover', initials: '' },
  ])
  expect(continueTileTurns({ ...session, artists: [], imageKeys: [] })).toEqual([])
})

test('a still is that of the offer as it is now, and says when a picture is missing', async () => {
  const id = continueTileImageId(session)
  // `Date.parse` gives whole milliseconds and so ends at .123. The remaining 456 is appended,
  // which tells apart two updates within the same millisecond.
  expect(id).toBe(`continue_tile:kitchen:${Date.parse(session.updatedAt)}456:Kitchen`)
  const state = { type: 'available', session } as const
  const still = await renderShownContinueTileArt(noPictures, id, 64, state, s)
  expect(still?.incomplete).toBe(true)
  // Later by a single microsecond, which is enough for the old id to get no still.
  const later = { ...state, session: { ...session, updatedAt: '2026-01-02T10:00:00.123457Z' } }
  expect(await renderShownContinueTileArt(noPictures, id, 64, later, s)).toBeUndefined()
  // Four bytes are one RGBA pixel, the smallest picture that can be encoded.
  const png = await encodePng({ width: 1, height: 1, pixels: new Uint8ClampedArray(4) })
  const pictures = { getImageData: async () => png }
  expect((await renderContinueTileArt(pictures, session, 64, s))?.incomplete).toBe(false)
})

// Each row holds the fields to change, the expected line with its names between asterisks, and the
// text for what is left.
test.each<[Partial<ContinueListeningSession>, line: string, left: string]>([
  [{}, 'With Ida Long, ?', '3 tracks left'],
  [{ artists: [] }, 'Ida', '3 tracks left'],
  [{ line: { form: 'namesAndMore', names: ['Ann'] } }, '*Ann* and more', '3 tracks left'],
  [{ line: { form: 'namesAndMore', names: ['Ann', 'Bo'] } }, '*Ann*, *Bo*, and more', '3 tracks left'],
  [{ standsFor: 'radio' }, 'Tarn Radio', 'Tarn Radio'],
  [
    { standsFor: 'radio', title: 'Ida', radioSeed: { type: 'artistRadio', objectId: '1' } },
    'With Ida and more',
    'Ida Radio',
  ],
  [{ standsFor: 'radio', title: 'Ida', radioSeed: { type: 'playArtist', objectId: '1' } }, 'With Ida', 'Ida'],
])('the words for a session %o', (change, line, left) => {
  // The spread is shallow: a changed field such as `artists` replaces the whole list of the
  // sample.
  const changed = { ...session, ...change }
  const parts = ContinueListeningText.musicLineParts(changed, s)
  expect(parts.map(({ text, isName }) => (isName ? `*${text}*` : text)).join('')).toBe(line)
  expect(ContinueListeningText.leftText(changed, s)).toBe(left)
})

test('a server that does not answer is asked less and less', () => {
  // Each wait is worked out from the one before, starting from 30 seconds. Failures double it to
  // 60, 120 and 240, then it is held at 300, and one good answer brings it back to 30.
  const waits: number[] = []
  for (const isGood of [false, false, false, false, false, true])
    waits.push(nextContinueListeningPollWait(waits.at(-1) ?? 30_000, isGood))
  expect(waits.map(wait => wait / 1000)).toEqual([60, 120, 240, 300, 300, 30])
})

import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fault } from '#dev_server/http/switches.ts'
import { Seeded } from '#dev_server/library/seeded.ts'
import { defaultSettings } from '#dev_server/settings.ts'
import { EveningUser } from '#src/app/testing/evening_user.ts'
import { LongEvening } from '#src/app/testing/long_evening.ts'
import { libraryOfServer } from '#src/core/sync/testing/compared_libraries.ts'

// Only what hangs is to be ended, on a busy machine too.
vi.setConfig({ testTimeout: 400_000, hookTimeout: 400_000 })

/** `EVENINGS=100-120` takes these instead. */
const [first, last] = (process.env['EVENINGS'] ?? '1-2').split('-').map(Number) as [number, number?]
const evenings = Array.from({ length: (last ?? first) - first + 1 }, (_, index) => first + index)

const faults: readonly Fault[] = [
  { kind: 'cut' },
  { kind: 'cut', halfway: true },
  { kind: 'silence' },
  { kind: 'stall' },
  { kind: 'delay', milliseconds: 4000 },
  { kind: 'status', status: 500 },
  { kind: 'malformed' },
  { kind: 'json', value: { what: 'nonsense' } },
]
const paths = ['/*rest', '/*rest', '/pages/*rest', '/sync', '/playback/*rest', '/2/*rest']

function troublesOf(evening: LongEvening, chance: Seeded) {
  return [
    () => evening.do('network', chance.pick(['wifi', 'mobile', 'none', 'none'])),
    async () => {
      const times = chance.pick([{}, { times: 1 + chance.below(5) }])
      evening.server.switch({ path: chance.pick(paths), fault: chance.pick(faults), ...times })
    },
    async () => evening.server.clearSwitches(),
    () => evening.do('stayOffline', chance.below(2) === 0),
    async () => {
      const { musicServer } = evening.server
      musicServer.isAway = !musicServer.isAway
    },
    () => evening.sleep(chance.pick([60_000, 3_600_000])),
  ]
}

async function endTroubles(evening: LongEvening): Promise<void> {
  evening.server.clearSwitches()
  evening.server.musicServer.isAway = false
  await evening.setSpeed(12)
  await evening.do('network', 'wifi')
  await evening.do('stayOffline', false)
  await evening.do('lifecycle', 'resumed')
}

/** The phone finds its server by itself, and both have all that the user has made, once. */
async function expectAgreement(evening: LongEvening, user: EveningUser): Promise<void> {
  const { cloud, musicServer } = evening.server
  await evening.until('the server has all edits', async () => {
    const { isConnected, waitingEdits } = await evening.do('facts')
    return isConnected && waitingEdits === 0
  })
  await evening.until('both sides have the same', async () => {
    const library = await evening.do('library')
    return JSON.stringify(library) === JSON.stringify(libraryOfServer(evening.server))
  })
  const { userData } = musicServer
  const { all, plays } = userData
  const { profileId = '' } = await evening.do('facts')
  const isOfTonight = ({ name }: { name: string }) => name.startsWith('Evening')
  expect(
    Object.fromEntries(
      all.playlists.values
        .filter(isOfTonight)
        .map(({ playlistId, items }) => [playlistId, items.map(({ trackId }) => trackId)]),
    ),
  ).toEqual(Object.fromEntries(user.playlists))
  for (const [id, trackIds] of user.playlists) expect(await evening.do('tracksOf', id)).toEqual(trackIds)
  expect(
    all.tags.values
      .filter(isOfTonight)
      .map(({ name, items }) => [name, items.map(({ objectId }) => objectId)])
      .sort(),
  ).toEqual([...user.tags].sort())
  for (const [id, isFavorite] of user.favorites)
    expect([id, userData.isMarked('favorite', id, profileId)]).toEqual([id, isFavorite])
  const played = plays.map(({ trackId, timestamp, startedAt }) => `${trackId} ${startedAt} ${timestamp}`)
  expect(played).toHaveLength(new Set(played).size)

  const presets = cloud.presets.of(defaultSettings.accounts[0]!.userId).dsp
  await evening.until('the cloud has the sound settings', () => {
    const names = presets.values.map(({ data }) => String(data['name'])).filter(name => isOfTonight({ name }))
    return names.length === user.presets.size && names.every(name => user.presets.has(name))
  })
}

/** What plays is what the phone says, and an album plays when it is asked to. */
async function expectMusic(evening: LongEvening, albumId: string): Promise<void> {
  const isTrue = async () => {
    const { state, trackId = '', heard } = await evening.do('facts')
    // The engine's names of sounds begin with the tracks'.
    return state === 'playing'
      ? heard?.startsWith(trackId.replaceAll(':', '-')) === true
      : state !== 'loading' && !heard
  }
  await evening.until('what is heard is what is said', isTrue)
  await evening.do('pause')
  await evening.setSpeed(2)
  await evening.until('there is music', async () => {
    const { state } = await evening.do('facts')
    // The phone gives up on music that takes too long, for which a busy machine may be the reason.
    if (state === 'paused' || state === 'stopped') await evening.do('play', albumId, 'playNow')
    return state === 'playing'
  })
  await evening.until('the music is heard', isTrue)
  await evening.do('pause')
}

/** None after an evening that went wrong. */
let phone: LongEvening | undefined
let user: EveningUser
/** About twice what the first page has, and what this machine gives to every phone. */
const most = { listeners: 3000, timers: 40, promises: 600, megabytes: 200, threads: 0, files: 0 }

// One phone sees them all, as in life: what an evening leaves behind shows in the next. After one that went wrong, there
// is a new phone.
beforeEach(async () => {
  if (phone) return
  phone = await LongEvening.begin()
  user = new EveningUser(phone)
  const { threads, files } = await phone.do('remains')
  Object.assign(most, { threads: threads + 10, files: files + 60 })
})
const end = async () => {
  const ended = phone
  phone = undefined
  await ended?.[Symbol.asyncDispose]()
}
afterEach(({ task }) => (task.result?.state === 'fail' ? end() : undefined))
afterAll(end)

/** On the first page, with all others closed. */
async function remainsOf(evening: LongEvening) {
  await evening.do('goHome')
  await evening.pass(20_000)
  return evening.do('remains')
}

test.each(evenings)(
  'whatever the network does in evening %s, nothing hangs, is lost or stays behind',
  async number => {
    const evening = phone!
    const chance = new Seeded(`evening ${number}`)
    const troubles = troublesOf(evening, chance)
    const spend = async (steps: number) => {
      await evening.setSpeed(20)
      for (let step = 0; step < steps; step++) {
        await (chance.below(5) === 0 ? chance.pick(troubles)() : user.act(chance))
        await evening.pass(chance.pick([0, 0, 500, 3000]))
      }
    }
    await spend(15)
    // In the middle of it all.
    await chance.pick([
      () => evening.restartPhone('killed'),
      () => evening.restartPhone('ended'),
      () => evening.restartServer(),
    ])()
    await spend(15)
    await endTroubles(evening)
    await expectAgreement(evening, user)
    await expectMusic(evening, user.anAlbum(chance))

    await evening.setSpeed(20)
    const remains = await remainsOf(evening)
    const excess = Object.entries(remains).filter(([what, count]) => count > most[what as keyof typeof most])
    expect(excess).toEqual([])
    const unhandled = evening.output.split('\n').filter(line => line.includes('Unhandled exception'))
    expect(unhandled).toEqual([])
  },
)

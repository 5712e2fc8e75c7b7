import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Fault } from '#dev_server/http/switches.ts'
import { Seeded } from '#dev_server/library/seeded.ts'
import { defaultSettings } from '#dev_server/settings.ts'
import { EveningUser } from '#src/app/testing/evening_user.ts'
import { LongEvening } from '#src/app/testing/long_evening.ts'
import { libraryOfServer } from '#src/core/sync/testing/compared_libraries.ts'

// Only what hangs is to be ended, on a busy machine too.
vi.setConfig({ testTimeout: 400_000, hookTimeout: 400_000 })

/** `EVENINGS=100-120` takes these instead. They are longer, and the user has a second phone. */
const isLong = process.env['EVENINGS'] !== undefined
const half = isLong ? 30 : 15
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
    () => evening.sleep(chance.pick([60_000, 3_600_000, 36_000_000])),
  ]
}

async function endTroubles(phones: readonly LongEvening[]): Promise<void> {
  const { server } = phones[0]!
  server.clearSwitches()
  server.musicServer.isAway = false
  await phones[0]!.setSpeed(12)
  for (const evening of phones) {
    await evening.do('network', 'wifi')
    await evening.do('stayOffline', false)
    await evening.do('lifecycle', 'resumed')
  }
}

const untilAllIsSent = (evening: LongEvening) =>
  evening.until('the server has all edits', async () => {
    const { isConnected, waitingEdits } = await evening.do('facts')
    if (isConnected && waitingEdits > 0) await evening.do('synchronise')
    return isConnected && waitingEdits === 0
  })

/** The phones find their server by themselves, and all have what the user has made, once. */
async function expectAgreement(phones: readonly LongEvening[], users: readonly EveningUser[]): Promise<void> {
  const { server } = phones[0]!
  const { userData } = server.musicServer
  for (const evening of phones) await untilAllIsSent(evening)
  for (const evening of phones) {
    // What another phone has changed meanwhile comes when the user asks for it.
    if (phones.length > 1) await evening.do('pull')
    await evening.until('both sides have the same', async () => {
      const library = await evening.do('library')
      return JSON.stringify(library) === JSON.stringify(libraryOfServer(server))
    })
  }

  const { all, plays } = userData
  const isOfTonight = ({ name }: { name: string }) => name.startsWith('Evening')
  const playlists = all.playlists.values.filter(isOfTonight)
  expect(playlists.map(({ playlistId }) => playlistId).sort()).toEqual(
    [...new Set(users.flatMap(({ playlists }) => [...playlists.keys()]))].sort(),
  )
  for (const { playlistId, items } of playlists) {
    const trackIds = items.map(({ trackId }) => trackId)
    for (const evening of phones) expect(await evening.do('tracksOf', playlistId)).toEqual(trackIds)
    const parts = users.map(user => trackIds.filter(id => user.hasTrack(id)))
    expect([playlistId, parts]).toEqual([playlistId, users.map(user => user.playlists.get(playlistId) ?? [])])
  }
  expect(
    all.tags.values
      .filter(isOfTonight)
      .map(({ name, items }) => [name, items.map(({ objectId }) => objectId)])
      .sort(),
  ).toEqual(users.flatMap(({ tags }) => [...tags]).sort())
  for (const [mark, profileId, id, isOn] of users.flatMap(({ marks }) => [...marks.values()])) {
    const isMarked =
      mark === 'later'
        ? all.listenLaterItems.values.some(item => item.objectId === id && item.profileId === profileId)
        : userData.isMarked(mark, id, profileId)
    expect([mark, profileId, id, isMarked]).toEqual([mark, profileId, id, isOn])
  }
  const played = plays.map(({ trackId, timestamp, startedAt }) => `${trackId} ${startedAt} ${timestamp}`)
  expect(played).toHaveLength(new Set(played).size)

  const wanted = new Set(users.flatMap(({ presets }) => [...presets]))
  const presets = server.cloud.presets.of(defaultSettings.accounts[0]!.userId).dsp
  await phones[0]!.until('the cloud has the sound settings', () => {
    const names = presets.values.map(({ data }) => String(data['name'])).filter(name => isOfTonight({ name }))
    return names.length === wanted.size && names.every(name => wanted.has(name))
  })
  for (const [index, evening] of phones.entries())
    for (const albumId of users[index]!.downloads)
      await evening.until(`${albumId} is on the phone`, () => evening.do('isDownloaded', albumId))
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
  await evening.until('the car shows what plays', () => evening.do('isCarRight'))
  await evening.do('pause')
}

/** None after an evening that went wrong. */
let phones: LongEvening[] = []
let users: EveningUser[] = []
/** About twice what the first page has, and what this machine gives to every phone. */
const most = { listeners: 3000, timers: 40, promises: 600, megabytes: 200, threads: 0, files: 0 }

// One phone sees them all, as in life: what an evening leaves behind shows in the next. After one that went wrong, there
// is a new phone.
beforeEach(async () => {
  if (phones.length > 0) return
  const phone = await LongEvening.begin()
  phones = [phone]
  users = [new EveningUser(phone)]
  const { threads, files } = await phone.do('remains')
  Object.assign(most, { threads: threads + 10, files: files + 60 })
  if (!isLong) return
  phones.push(await LongEvening.begin(phone))
  users.push(new EveningUser(phones[1]!, users[0]))
})
const end = async () => {
  for (const ended of phones.splice(0).reverse()) await ended[Symbol.asyncDispose]()
}
afterEach(({ task }) => (task.result?.state === 'fail' ? end() : undefined))
afterAll(end)

/** On the first page, with all others closed. */
async function remainsOf(evening: LongEvening) {
  await evening.do('goHome')
  await evening.pass(20_000)
  return evening.do('remains')
}

async function signInAnew(evening: LongEvening): Promise<void> {
  // Edits that the server doesn't know are lost with the sign-in.
  await endTroubles(phones)
  await untilAllIsSent(evening)
  await evening.do('signOut')
  await evening.do('arrive')
}

test.each(evenings)(
  'whatever the network does in evening %s, nothing hangs, is lost or stays behind',
  async number => {
    const [evening] = phones as [LongEvening]
    const chance = new Seeded(`evening ${number}`)
    const troubles = phones.map(phone => troublesOf(phone, chance))
    const spend = async (steps: number) => {
      await evening.setSpeed(20)
      for (let step = 0; step < steps; step++) {
        const index = chance.below(phones.length)
        await (chance.below(5) === 0 ? chance.pick(troubles[index]!)() : users[index]!.act(chance))
        await evening.pass(chance.pick([0, 0, 500, 3000]))
      }
    }
    await spend(half)
    // In the middle of it all.
    await chance.pick([
      () => evening.restartPhone('killed'),
      () => evening.restartPhone('ended'),
      () => evening.restartServer(),
      ...(isLong ? [() => signInAnew(evening), () => evening.restartServer(3000)] : []),
    ])()
    await spend(half)
    await endTroubles(phones)
    await expectAgreement(phones, users)
    await expectMusic(evening, users[0]!.anAlbum(chance))

    await evening.setSpeed(20)
    const remains = await remainsOf(evening)
    const excess = Object.entries(remains).filter(([what, count]) => count > most[what as keyof typeof most])
    expect(excess).toEqual([])
    // A section that the server sent broken is left out, which is told like a failure.
    const isUnhandled = (line: string) =>
      line.includes('Unhandled exception') && !/: building a section .* SyntaxError/.test(line)
    const unhandled = phones.flatMap(({ output }) => output.split('\n').filter(isUnhandled))
    expect(unhandled).toEqual([])
  },
)

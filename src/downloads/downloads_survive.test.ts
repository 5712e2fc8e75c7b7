/*
 * Runs real downloading processes one after another against a local server, kills them at chosen
 * moments and checks what each leaves on the disk. All rounds share one home folder with the store
 * and the media, so each process has to go on from what the one before left. At the end, the files
 * and the records must be complete.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { Store } from '#platform/object_store/store.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { contentOf, TrackServer, type Trouble } from './testing/track_server.ts'
import { deleteUnknownFiles } from './worker/removal.ts'

const tracks = (...numbers: number[]) => numbers.map(number => `track:${number}`)
/**
 * Some tracks are shared: 4 and 5 by the first two albums, 1 by the first and the third. The 15
 * entries thus name 12 files.
 */
const albums = {
  one: ['symphony:1', ...tracks(1, 2, 3, 4, 5)],
  two: tracks(4, 5, 6, 7, 8),
  three: tracks(1, 9, 10, 11),
}
const server = new TrackServer(albums)
let home: string
let media: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'lumo-downloads-'))
  media = join(home, 'media')
  mkdirSync(media)
})
afterEach(() => {
  server.close()
  rmSync(home, { recursive: true })
})

const finishedFiles = () => readdirSync(media).filter(name => !name.startsWith('temp-'))

test('downloads come to their end however often the process is killed, the disk is full or the server fails', async () => {
  const address = await server.start()
  server.pause = 15
  const troubles: Trouble[] = ['cut', 'too long', 'unknown packet', 'too short', 'refused', 'no packets']
  const script = join(import.meta.dirname, 'testing/downloading_process.ts')
  const command = [process.execPath, script, home, address, ...Object.keys(albums)].map(word => `'${word}'`)
  const spawnFor = (round: number) => {
    // No file may grow beyond this, in kilobytes: writing the symphony fails as on a full disk, the store has room.
    const limit = round < 2 ? 'ulimit -f 6000; ' : ''
    return spawn('bash', ['-c', `${limit}exec ${command.join(' ')}`], { stdio: ['pipe', 'pipe', 'ignore'] })
  }
  // Their start takes longer than what they are there for, so the next ones begin it meanwhile.
  const workers = [0, 1].map(spawnFor)
  let isComplete = false
  // So many transfers end before each kill. The last process is left alone.
  const kills = [4, 1, 0, 3, 2, Number.POSITIVE_INFINITY]
  // The number counts from the start of the round: 4 waits for four more transfers to end, 0 only
  // for one to begin. Infinity is never reached, so the last round ends by completion or by the
  // process's own exit.
  for (const [round, ends] of kills.entries()) {
    if (isComplete) break
    const finished = new Set(finishedFiles())
    const begunBefore = server.transfers.length
    const endedBefore = server.endedTransfers
    // One trouble for each of the six rounds.
    server.troubles.push(troubles.shift())
    const worker = workers.shift()!
    // Keeps two processes ready: rounds 0 to 3 start those for rounds 2 to 5.
    if (round + 2 < kills.length) workers.push(spawnFor(round + 2))
    worker.stdin.write('go')
    // Listened for before the kill, so that the event can't be missed.
    const exited = once(worker, 'exit')
    worker.stdout.on('data', text => {
      isComplete ||= String(text).includes('complete')
    })
    await Promise.race([once(worker.stdout, 'data'), exited])
    const isTime = () =>
      isComplete ||
      worker.exitCode !== null ||
      (server.transfers.length > begunBefore && server.endedTransfers >= endedBefore + ends)
    while (!isTime()) await wait(5)
    // Waits 0, 17, 34, 51, 68 and 85 ms in turn, so that the kills fall at different points of a
    // transfer.
    await wait((round * 17) % 90)
    worker.kill('SIGKILL')
    await exited

    // Nothing that has a name is broken, and nothing that was there has been fetched again.
    for (const name of finishedFiles())
      expect(readFileSync(join(media, name)).equals(contentOf(name.replace('_', ':'))), name).toBe(true)
    // Only this round's transfers are compared with the files finished before it. The server's ids
    // have a colon where file names have an underscore.
    const again = server.transfers.slice(begunBefore).filter(id => finished.has(id.replace(':', '_')))
    expect(again).toEqual([])
    for (const name of finished) expect(existsSync(join(media, name)), name).toBe(true)
  }
  // Processes still waiting for their turn when the work was done early.
  for (const worker of workers) worker.kill('SIGKILL')
  expect(isComplete).toBe(true)

  const store = Store.open(join(home, 'store'), getStoreModel())
  try {
    // Clears away what the kills left half written, since the folder is compared as a whole next.
    await deleteUnknownFiles(media, store)
    const all = [...new Set(Object.values(albums).flat())]
    expect(readdirSync(media).sort()).toEqual(all.map(id => id.replace(':', '_')).sort())
    const files = store.box(TrackDownloadEntity).getAll()
    expect(files.map(({ trackId }) => trackId).sort()).toEqual(all.sort())
    expect(files.every(file => file.dbStatus === 'completed' && file.downloadedSize > 0)).toBe(true)
    expect(store.box(DownloadableEntity).getAll()).toMatchObject(
      Object.entries(albums).map(([objectId, requestedTrackIds]) => ({
        ...{ objectId, requestedTrackIds, dbStatus: 'completed', desiredDownloadQualityLevel: 'cd' },
      })),
    )
  } finally {
    store.close()
  }
})

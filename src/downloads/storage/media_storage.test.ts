/*
 * Runs a media storage against real files in a fresh temporary directory, with one folder for the
 * phone and one for the card. Each test fills the phone's folder, starts a switch that succeeds,
 * fails or is killed, and then looks at the same path again, whichever place is the target by
 * then. The killed moves run in a separate process, as only that can be cut off at an arbitrary
 * moment while the test goes on.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { safeFileName, trackFilePath } from '#src/database/track_files.ts'
import { MediaStorage } from './media_storage.ts'

let home: string
let media: string
let card: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'lumo-media-'))
  media = join(home, 'documents', 'media')
  card = join(home, 'card', 'media')
  mkdirSync(media, { recursive: true })
  // Only the root of the card is made, so a switch has to make the media folder in it. Removing
  // this root stands for taking the card out.
  mkdirSync(join(home, 'card'))
})
afterEach(() => rmSync(home, { recursive: true }))

/**
 * The content repeats the file's own name, so a truncated or mixed-up file shows: `one` becomes
 * 60,000 bytes.
 */
const fill = (names: readonly string[]) => {
  for (const name of names) writeFileSync(join(media, name), name.repeat(20_000))
}
const isWhole = (name: string) => readFileSync(join(media, name), 'utf8') === name.repeat(20_000)
const besides = () => readdirSync(join(home, 'documents')).filter(name => name !== 'media')

test('downloads are all there after a process that moves them was killed again and again', async () => {
  const names = Array.from({ length: 40 }, (_, index) => `track ${index}`)
  fill(names)
  for (let round = 0; round < 8; round++) {
    const script = join(import.meta.dirname, '../testing/endless_moves.ts')
    const mover = spawn(process.execPath, [script, media, card], { stdio: ['ignore', 'pipe', 'inherit'] })
    await once(mover.stdout, 'data')
    // From 3 ms in the first round to 80 ms in the last, so that the kills hit different stages of
    // a move.
    await wait(3 + round * 11)
    mover.kill('SIGKILL')
    // The dead process must be gone before the repair, or both would change the folder at once.
    await once(mover, 'exit')
    const storage = await MediaStorage.openAt(media)
    expect(readdirSync(media).sort()).toEqual([...names].sort())
    expect(names.every(isWhole)).toBe(true)
    expect(storage.waitsForUiEngine).toBe(false)
    // What a later move could go on with may stay.
    expect(besides().filter(name => name !== 'media.new')).toEqual([])
  }
})

test('a discard that nobody has committed is undone; a committed one is remembered until its items are forgotten', async () => {
  fill(['one', 'temp-two'])
  const storage = await MediaStorage.openAt(media)
  await storage.switchTo(card, 'discard')
  expect(storage.waitsForUiEngine).toBe(true)
  await storage.repair()
  expect([storage.target, isWhole('one')]).toEqual([undefined, true])

  // This time the discard is committed, so repair has nothing to undo and the ids are kept for
  // later.
  await storage.switchTo(card, 'discard')
  await storage.commitDiscard(['album', 'list'])
  expect([storage.target, readdirSync(media), besides()]).toEqual([card, ['.removing'], []])
  const forgotten: string[][] = []
  // The removal goes on unawaited, hence the poll below.
  storage.endPendingRemoval(async ids => void forgotten.push(ids))
  await expect.poll(() => storage.removalPending).toBe(false)
  expect(forgotten).toEqual([['album', 'list']])
})

test('a card that is taken out counts as away, and a move to it fails without harm', async () => {
  fill(['one', 'temp-two', 'old: name'])
  const storage = await MediaStorage.openAt(media)
  // That is 20,000 × (3 + 9) = 240,000 bytes: the temporary file doesn't count.
  expect(await storage.movableBytes()).toBe(20_000 * ('one'.length + 'old: name'.length))
  const takeOut = () => rmSync(join(home, 'card'), { recursive: true })
  await expect(
    storage.switchTo(card, 'move', { onProgress: (done, total) => void (done === total && takeOut()) }),
  ).rejects.toThrow()
  expect([storage.target, isWhole('one'), besides()]).toEqual([undefined, true, []])

  mkdirSync(join(home, 'card'))
  await storage.switchTo(card, 'move')
  expect(readdirSync(media).sort()).toEqual(['old_ name', 'one'])
  takeOut()
  expect([storage.isAvailable, await storage.freeBytes(), existsSync(media)]).toEqual([false, 0, false])
  await storage.repair()
  expect(storage.target).toBe(card)
})

test('files have names that cards take, and never lie outside the folder', () => {
  expect(safeFileName('a:b*c?/d')).toBe('a_b_c_/d')
  expect(trackFilePath(media, 'x:1')).toBe(`${media}/x_1`)
  // With a file of the unchanged name present, the path keeps to that name.
  writeFileSync(`${media}/x:1`, '')
  expect(trackFilePath(media, 'x:1')).toBe(`${media}/x:1`)
  for (const id of ['../store', 'a/../../b', '..', '', '.removing', 'a\0'])
    expect(() => trackFilePath(media, id)).toThrow("can't name a file")
})

/*
 * Checks how store directories are handed out, opened, replaced and removed, against real files
 * and databases in the test application. Directories are numbered, and the tests move from one to
 * the next with `takeNextStoreDirectory`, `takeStoreDirectoryOf` or `replaceUnreadableStore`,
 * asking `getStoreDirectory` for the current one. Damage is done directly to the files, always
 * after the store has been closed, so that the next opening meets it.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { expect, test, vi } from 'vitest'
import { Store } from '#platform/object_store/store.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { bus } from '#src/events/event_bus.ts'
import {
  cleanupOlderStores,
  createStore,
  getStoreDirectory,
  isUnreadable,
  replaceUnreadableStore,
  takeNextStoreDirectory,
  takeStoreDirectoryOf,
} from './core_stores.ts'

const app = givenTestApp()

test('each server has a directory of its own, and those of earlier ones go', async () => {
  const first = getStoreDirectory()
  expect(first).toMatch(/documents\/objectstore\/$/)
  const store = await createStore(first)
  // The same directory may be opened twice, and each result is closed for itself.
  const sameStore = await createStore(first)
  store.close()
  sameStore.close()
  await takeNextStoreDirectory()
  const second = getStoreDirectory()
  expect(second).toMatch(/documents\/objectstore_1\/$/)
  ;(await createStore(second)).close()
  await cleanupOlderStores()
  expect([existsSync(first), existsSync(second)]).toEqual([false, true])
})

test('a store is gone on with for its own server alone, also when the preferences are lost', async () => {
  const take = async (server: string) => basename(await takeStoreDirectoryOf(server))
  expect([await take('a'), await take('a'), await take('b')]).toEqual([
    'objectstore',
    'objectstore',
    'objectstore_1',
  ])
  // Without the stored index, 'b' still finds objectstore_1. 'a' does not get its old directory
  // back, as 'b' has been there since, but moves on to objectstore_2.
  await app.preferences.remove('StorePreferences_storeIndex')
  expect([await take('b'), await take('a')]).toEqual(['objectstore_1', 'objectstore_2'])
})

test('a store that does not open is tried for ten seconds, one of a newer application only once', async () => {
  const directory = getStoreDirectory()
  // Cutting off the final slash gives a plain file the directory's own name, so no directory can
  // be made there.
  writeFileSync(directory.slice(0, -1), 'in the way')
  // The expectation is attached before the clock moves, so the rejection has a handler when it
  // comes; 11 seconds then lead past the ten of trying.
  const opening = expect(createStore(directory)).rejects.toThrow('Unable to open store')
  await app.time.advance(11_000)
  await opening

  // The file still blocks the first directory, so the second half needs a fresh one.
  await takeNextStoreDirectory()
  const newer = getStoreDirectory()
  // The same model but with 999 as its last entity makes the store look like one from a newer
  // application.
  Store.open(newer, { ...getStoreModel(), lastEntity: { id: 999, uid: '1' } }).close()
  const onFailure = vi.fn()
  bus.addEventHandler('store.open.failure', onFailure)
  await expect(createStore(newer)).rejects.toThrow('(handled)')
  bus.removeEventHandler('store.open.failure', onFailure)
  expect(onFailure).toHaveBeenCalledTimes(1)
})

test('a store whose description of itself is damaged counts as unreadable, or every start would end there', async () => {
  const directory = getStoreDirectory()
  ;(await createStore(directory)).close()
  const file = new DatabaseSync(join(directory, 'data.db'))
  file.exec(`UPDATE model SET json = '{"ent'`)
  file.close()
  // Had the opening succeeded, the value would be a store and not true, so the test fails then
  // too.
  expect(await createStore(directory).catch(isUnreadable)).toBe(true)
})

test('a store of which a part can not be read makes room for another, with what only the phone knows', async () => {
  const damaged = getStoreDirectory()
  const store = await createStore(damaged)
  // Enough edits to fill many pages, so that losing a few pages leaves most of them readable.
  const edits = Array.from({ length: 4000 }, (_, index) => `edit ${index}`)
  store
    .box(PendingMutation)
    .putMany(
      edits.map(
        objectId =>
          new PendingMutation({ objectId, objectType: 'album', profileId: 'ada', mutationType: 'favorite' }),
      ),
    )
  const equalizer = new EqualizerPreset({ equalizerPresetId: 'e', name: 'Warm', profileId: 'ada' })
  const preset = new DSPPreset({
    dspPresetId: 'p',
    name: 'Phone',
    profileId: 'ada',
    order: 1,
    isVirtual: true,
  })
  preset.equalizerPreset.target = equalizer
  store.box(DSPPreset).put(preset)
  store.close()
  const path = join(damaged, 'data.db')
  const bytes = readFileSync(path)
  // In the table and in its index.
  for (let at = bytes.indexOf('edit 2000'); at >= 0; at = bytes.indexOf('edit 2000')) {
    // Rounds down to the start of the page: a match at 10000 lies 1808 bytes into its page, which
    // begins at 8192. Zeroing that page also removes the match, so the search moves on and ends.
    const page = at - (at % 4096)
    bytes.fill(0, page, page + 4096)
  }
  writeFileSync(path, bytes)

  // The damage lies in the middle, so the store still opens and only reading the edits fails. It
  // is the opening after that failed read which is refused as unreadable.
  const spoiled = await createStore(damaged)
  expect(() => spoiled.box(PendingMutation).getAll()).toThrow('malformed')
  spoiled.close()
  expect(await createStore(damaged).catch(isUnreadable)).toBe(true)
  await replaceUnreadableStore()
  const next = await createStore(getStoreDirectory())
  const rescued = next.box(PendingMutation).getAll()
  const sound = next
    .box(DSPPreset)
    .getAll()
    .map(({ name, equalizerPreset }) => [name, equalizerPreset.target?.name])
  next.close()
  expect(sound).toEqual([['Phone', 'Warm']])
  // The edits on the zeroed page are lost, so fewer than 4000 may come back. The first and the
  // last must be among them, which shows that the rescue reads on both sides of the gap.
  expect(rescued.length).toBeGreaterThan(3900)
  expect([rescued[0], rescued.at(-1)].map(edit => edit?.objectId)).toEqual(['edit 0', 'edit 3999'])
})

/*
 * Drives a SyncManager with a runner that executes nothing and ends each task as scripted for its
 * key, so partial answers, failures and waits can be read from the enqueued specs and the bus. The
 * handlers come from coreHandlers, given either a mocked favourite manager or a LibraryTestCore.
 * With the latter no manager takes part: a SyncingPhone gathers the events and the test hands them
 * to handleSyncEvent itself. Scripts are used up in order, so endings must be listed in the order
 * in which their tasks are enqueued.
 */
import { expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import { TaskOnErrorCallback } from '#src/tasks/task_on_error_policy.ts'
import { TaskFailure, type TaskResult, TaskSuccess } from '#src/tasks/task_result.ts'
import type { TaskSpec } from '#src/tasks/task_spec.ts'
import { fetchObjectsEvent } from './fetch_metadata.ts'
import { handleSyncEvent } from './follow_task.ts'
import { idBatchOf } from './id_batch.ts'
import { type SyncEvent, syncEventsName } from './sync_events.ts'
import { coreHandlers, type SyncedCore } from './sync_handlers.ts'
import { SyncManager } from './sync_manager.ts'
import { SyncingPhone } from './testing/syncing_phone.ts'

const app = givenTestApp()

interface Ending {
  readonly error?: string
  readonly events?: readonly SyncEvent[]
}

/** Runs nothing: each task tells and gives what the test says for its kind, one after the other. */
class TestRunner {
  readonly isTerminated = false
  readonly specs: TaskSpec[] = []
  readonly endings: Record<string, Ending[]>

  constructor(endings: Record<string, Ending[]>) {
    this.endings = endings
  }

  async containsTask(): Promise<boolean> {
    return false
  }

  /**
   * Takes the next ending off the list for this key, which empties the array that the test passed
   * in. When none is left, or the key has no list, the task succeeds without events, so a script
   * names just the kinds that matter to its test.
   */
  enqueueTask(spec: TaskSpec) {
    this.specs.push(spec)
    const { error, events = [] } = this.endings[spec.key]?.shift() ?? {}
    const result: Promise<TaskResult> = settle().then(() => {
      // The callback hears of the error before the result resolves, and just for specs that carry
      // such a policy.
      if (spec.onErrorPolicy instanceof TaskOnErrorCallback && error) spec.onErrorPolicy.callback(error, '')
      return error ? new TaskFailure(spec.key, error) : new TaskSuccess(spec.key)
    })
    return {
      spec,
      result,
      onCommandRequest() {},
      // Calls the listener during registration, so nothing is missed by listening late. Whoever
      // listens for object ids gets the single id 'a', whatever the task's key.
      addEventListener(name: string, listener: (data: unknown) => void) {
        if (name === syncEventsName) listener(events)
        if (name === fetchObjectsEvent) listener(idBatchOf(['a']))
      },
    }
  }

  count(key: string): number {
    return this.specs.filter(spec => spec.key === key).length
  }
}

function managerWith(endings: Record<string, Ending[]>) {
  const taskRunner = new TestRunner(endings)
  const favoriteManager = { addFavorite: vi.fn(), clearPendingFavorites: vi.fn() }
  const handlers = coreHandlers({ favoriteManager } as unknown as SyncedCore)
  const told: unknown[] = []
  const hear = ({ type, payload }: Event) => void told.push([type, payload])
  bus.addEventHandler('sync.', hear)
  return {
    manager: new SyncManager({ taskRunner: taskRunner as never, flags: { enableNugs: true } }, handlers),
    taskRunner,
    favoriteManager,
    told,
  }
}

const partial: SyncEvent = ['isPartialSync', true]

test('an answer in pieces is asked for to its end; marks are taken over when a piece is stored', async () => {
  const marks = { profileId: 'me', objectType: 'album' as const, objectIds: ['a', 'b'] }
  const { manager, taskRunner, favoriteManager, told } = managerWith({
    sync: [{ events: [partial, ['addFavorite', marks]] }, { events: [partial] }, {}],
  })
  expect(await manager.sync({ isInitialSync: true })).toBeInstanceOf(TaskSuccess)
  await settle()
  // The same runner also receives the metadata tasks that follow each piece, so the specs are
  // narrowed to one key.
  const asked = taskRunner.specs.filter(({ key }) => key === 'sync').map(({ args }) => args)
  const common = { syncApiVersion: 5, supportsShows: true, uiLanguage: 'en' }
  expect(asked).toEqual([
    { ...common, isInitialSync: true, continuesPartialSync: false },
    { ...common, isInitialSync: false, continuesPartialSync: true },
    { ...common, isInitialSync: false, continuesPartialSync: true },
  ])
  // The event carries two ids in one object, while the manager is called once for each id, with
  // the profile first.
  const album = (objectId: string) => ['me', { objectId, objectType: 'album' }]
  expect(favoriteManager.addFavorite.mock.calls).toEqual([album('a'), album('b')])
  // Three pieces give one success, because it is emitted after the piece that no longer says
  // isPartialSync.
  expect(told).toEqual([['sync.success', undefined]])
})

// The last two rows differ in case alone, which pins down that the reason is matched with regard
// to case.
test.each([
  ['Error: ENOSPC: No space left on device, write', 'insufficientStorage'],
  ['Out of Memory', 'outOfMemory'],
  ['OUT OF MEMORY', 'other'],
])('a failed piece (%s) is not continued', async (error, reason) => {
  // The task tells of a partial answer and fails as well. The failure has to win, or a second
  // 'sync' spec would be counted.
  const { manager, taskRunner, told } = managerWith({ sync: [{ error, events: [partial] }] })
  expect(await manager.sync()).toMatchObject({ error })
  await settle()
  expect(taskRunner.count('sync')).toBe(1)
  expect(told).toEqual([['sync.failureReason', reason]])
})

test('what a library that takes the place of another lacks is gone from screens and downloads', async () => {
  using phone = new SyncingPhone()
  await using core = new LibraryTestCore()
  phone.seenStore = core.store
  const added = (...ids: string[]) => ({
    added: ids.map(id => ({ playlistId: id, tagId: id, name: id })),
    updated: [],
    removed: [],
  })
  await phone.take({ token: '1', playlists: added('kept', 'gone'), tags: added('tag') })
  const downloaded = { objectType: 'playlist' as const, dbStatus: 'completed' }
  const download = (objectId: string) =>
    core.store.box(DownloadableEntity).put(new DownloadableEntity({ ...downloaded, objectId }))
  for (const id of ['kept', 'gone']) download(id)
  const { playlistManager, tagManager } = core
  // These objects are fetched before the library is replaced and looked at again in the end, so
  // the test covers instances that a screen already holds.
  const shown = [...['kept', 'gone'].map(id => playlistManager.getPlaylist(id)!), tagManager.getTag('tag')]

  // The reset comes in a piece that is not the last. Between the two, 'kept' is missing as well,
  // so what is really gone can be told only after the second piece.
  const pieces = [
    { token: '2', reset: true, isPartial: true },
    { token: '3', playlists: added('kept') },
  ]
  // One piece is left when the second request arrives, so the new playlist and its download appear
  // between the reset and the end. Its id must stay out of the removals, which are expected to
  // name 'gone' alone.
  phone.answer = async () => {
    // The server doesn't know this one yet.
    if (pieces.length === 1) download(playlistManager.createPlaylist('Made meanwhile'))
    return pieces.shift()
  }
  await phone.sync()
  const removed: unknown[] = []
  bus.addEventHandler('sync.playlist.removal', ({ payload }) => void removed.push(payload))
  const handlers = coreHandlers(core as unknown as SyncedCore)
  const isOfCollections = ([name]: SyncEvent) => /playlists|complete/i.test(name)
  for (const event of phone.events.filter(isOfCollections)) handleSyncEvent(event, handlers)
  await settle()
  expect([shown.map(({ isDeleted }) => isDeleted), removed]).toEqual([[false, true, true], [['gone']]])
})

test('metadata that can not be had is asked for less and less often, until some comes', async () => {
  // These endings belong to fetch_objects, while the test counts fetch_metadata, which has no
  // script and so succeeds each time.
  const failures = [{ error: 'no' }, { error: 'no' }, { error: 'no' }, {}, { error: 'no' }]
  const { manager, taskRunner } = managerWith({ fetch_objects: failures })
  const fetches: number[] = []
  const start = app.time.elapsed()
  // Two calls at once must share one fetch. A count of 2 at the start would add another entry one
  // second later, and the list would begin with 0, 1.
  await Promise.all([manager.fetchMetadata(), manager.fetchMetadata()])
  for (let second = 0; second <= 60; second++) {
    // Advancing by 0 lets the first tasks finish without moving the time.
    await app.time.advance(second === 0 ? 0 : 1000)
    const count = taskRunner.count('fetch_metadata')
    if (count > fetches.length) fetches.push((app.time.elapsed() - start) / 1000)
  }
  // The waits are 5, 10 and 20 seconds after the three failures. The fourth attempt succeeds at
  // 35, and nothing more is fetched up to 60.
  expect(fetches).toEqual([0, 5, 15, 35])
  await manager.fetchMetadata()
  await app.time.advance(5000)
  // Four fetches so far, one asked for here that fails, and its repetition after 5 seconds make 6.
  // The success in between has thus put the wait back from 20 seconds to 5.
  expect(taskRunner.count('fetch_metadata')).toBe(6)
})

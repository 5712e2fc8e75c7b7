/*
 * Drives the download questions on a mounted page, with a fake download manager and a virtual
 * clock. The fakes and the tapped answers write what was asked of the downloads into `done`, which
 * the tests compare together with the toasts on the screen. The manager and the connectivity are
 * shared objects that tests change in place, and the setup before each test puts their state, free
 * space and network back. Most steps advance the clock first, because prompts and toasts appear
 * only after some asynchronous work.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import type {
  LocationChangePlan,
  LocationChangeResult,
} from '#src/downloads/storage/download_location_change.ts'
import type { Album } from '#src/library/objects/album.ts'
import { TestCore, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { Overlays } from '#src/ui/overlays/overlays.tsx'
import { changeDownloadLocation } from '#src/ui/prompts/download_location_prompt.tsx'
import { mountPage } from '#src/ui/toasts/testing/mount_page.tsx'
import type { MountedView } from '#toolkit/testing/mount.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { CommonPrompts } from './download_prompts.tsx'
import { spaceWarningFor } from './download_warnings.tsx'

const GB = 2 ** 30
givenTestApp()
let time: VirtualClock
let screen: MountedView
let context!: ViewContext
let preferences: PreferencesManager
/** What was asked of the downloads. */
let done: unknown[]

const manager = {
  state: 'operational',
  availableDownloadStorageSpace: 0,
  // With 10 GB as the threshold, the usual 50 GB of free space raise no question, while 8 GB do.
  yellowZoneThreshold: async () => 10 * GB,
  initializeDownload: () => true,
  // Ids and megabytes go in as one entry, so a call for many albums can be told from the plain
  // words of single items.
  downloadAll: async (ids: readonly string[], megabytes: number) => void done.push([...ids, megabytes]),
  locationChange: {},
}
const connectivity = { networkType: 'wifi' }
/**
 * The size is looked up by the preferred quality; under another preference it would count as 0 and
 * the download would fail.
 */
const sizes = { lossyHigh: 3 * GB }
const core = Object.assign(new TestCore(), { downloadManager: manager, connectivity })
Object.assign(core.api, { getEstimatedDownloadSizesForAlbums: async () => ({ data: sizes }) })

const Page = () => {
  // Hands the context of a mounted view to the tests, which call the prompts from outside of any
  // component.
  context = useViewContext()
  return <View ref={context.ref} />
}

beforeEach(() => {
  // Installed before the page is mounted, so that timers set while mounting already run on the
  // virtual clock.
  time = new VirtualClock().install()
  preferences = di.get(PreferencesManager)
  done = []
  Object.assign(manager, { state: 'operational', availableDownloadStorageSpace: 50 * GB })
  connectivity.networkType = 'wifi'
  screen = mountPage(<Page />, views => <CoreScope core={core as unknown as Core}>{views}</CoreScope>)
})
afterEach(() => {
  time.restore()
  screen.unmount()
})

/**
 * By default 3 GB with a single downloadable track, which raises no question on wifi with enough
 * space. Each entry of `tracks` overrides metadata of one track.
 */
const item = (bytes = 3 * GB, tracks = [{ isDownloadSupported: true }]) =>
  ({
    objectId: 'album',
    getTracks: async () => tracks.map((fields, index) => new Track(core, trackMetadata(`${index}`, fields))),
    getEstimatedDownloadSize: async () => bytes,
    download: async () => void done.push('download'),
    cancelDownload: async () => void done.push('cancel'),
  }) as unknown as Album
const toasts = async () => {
  await time.advance(300)
  // Cuts whatever stands before the first word character, so that just the words are compared.
  return screen.allById('toast_bar').map(({ text }) => text.replace(/^\W+/u, ''))
}
const tap = async (where: string) => {
  // Gives the prompt that an earlier step leads to the time to appear before it is tapped.
  await time.advance(300)
  await screen.tap(where)
}

// The level is 10 in each row. 30 free is above it, so even a download of 40 passes; a download
// that fits exactly, 8 into 8, passes as well.
test.each([
  [30, 40, undefined],
  [8, 3, 'showPromptLowStorageAlready'],
  [8, 9, 'showPromptInsufficientSpace'],
  [8, 8, undefined],
  [0, 3, 'showPromptDownloadsStopped'],
])('with %i GB free, a download of %i GB is warned about: %s', (free, size, expected) =>
  expect(spaceWarningFor(free, 10, size)).toBe(expected),
)

// All three questions come in their order: mobile data, then low storage since 8 GB is under the
// 10 GB threshold but more than the 3 GB needed, then the missing track. The first answer switches
// off the wifi-only preference and the second its own warning, so the next item, which has no
// missing track, starts unasked.
test('a download begins once nothing speaks against it, and what was said is remembered', async () => {
  connectivity.networkType = 'mobile'
  manager.availableDownloadStorageSpace = 8 * GB
  CommonPrompts.downloadItem(
    context,
    item(undefined, [{ isDownloadSupported: true }, { isDownloadSupported: false }]),
  )
  await time.advance(300)
  expect(screen.text).toContain('Downloading this album will use 3 GB of mobile data')
  await tap('prompt_confirm')
  await tap("Don't warn me again")
  await tap('prompt_confirm')
  await time.advance(300)
  expect(screen.text).toContain('1 of 2 tracks are unavailable for download.')
  expect(done).toEqual([])
  await tap('prompt_confirm')
  expect(await toasts()).toEqual(['Starting download'])
  expect(done).toEqual(['download'])
  // Neither of the first two comes again.
  CommonPrompts.downloadItem(context, item())
  await time.advance(300)
  expect(done).toEqual(['download', 'download'])
})

test('what is declined, or of unknown size, is no download any more; what waits for a connection is', async () => {
  manager.availableDownloadStorageSpace = 0
  CommonPrompts.downloadItem(context, item())
  await tap('prompt_cancel')
  await time.advance(300)
  expect(done).toEqual(['cancel'])
  // Declining saves nothing, so the same warning would come again.
  expect(preferences.downloadPromptPreferences.showPromptDownloadsStopped).toBe(true)
  CommonPrompts.downloadItem(context, item(0))
  expect(await toasts()).toEqual([expect.stringContaining('Download could not be initiated')])
  CommonPrompts.downloadItem(context, {
    ...item(),
    // Tracks that never arrive: the time limit on loading ends the wait, and the download is
    // cancelled like the two before.
    getTracks: () => new Promise(() => {}),
  } as unknown as Album)
  await time.advance(10_000)
  expect(done).toEqual(['cancel', 'cancel', 'cancel'])
  Object.assign(manager, { state: 'noConnectivity', availableDownloadStorageSpace: 50 * GB })
  // Exactly one toast is expected next, so the earlier failure toasts must have left the screen.
  await time.advance(10_000)
  CommonPrompts.downloadItem(context, item())
  expect(await toasts()).toEqual([expect.stringContaining("We'll download this when you're back online")])
  expect(done.slice(3)).toEqual(['download'])
  // Many albums at once aren't even asked for.
  CommonPrompts.downloadItems(context, ['a', 'b'])
  await time.advance(300)
  manager.state = 'operational'
  CommonPrompts.downloadItems(context, ['a', 'b'])
  await time.advance(300)
  // Just one entry: the call without a connection stopped before the manager was reached. 3 GB are
  // 3072 MB.
  expect(done.slice(4)).toEqual([['a', 'b', 3072]])
})

test('two downloads that begin together ask one after the other, and only once what is always allowed', async () => {
  connectivity.networkType = 'mobile'
  // Both begin before any answer is given, so the second waits its turn and reads the preferences
  // after the first has changed them.
  for (const _ of [1, 2]) CommonPrompts.downloadItem(context, item())
  await time.advance(300)
  await tap('prompt_confirm')
  await time.advance(300)
  expect([screen.has('prompt_confirm'), done]).toEqual([false, ['download', 'download']])
})

test('a lockout ends the questions about all downloads that wait for one', async () => {
  connectivity.networkType = 'mobile'
  for (const _ of [1, 2]) CommonPrompts.downloadItem(context, item())
  await time.advance(300)
  const overlays = Overlays.of(context)!
  // The first download has its prompt open and the second still waits; the lock has to turn down
  // both.
  overlays.isLocked = true
  await time.advance(300)
  expect([screen.has('prompt_confirm'), done]).toEqual([false, ['cancel', 'cancel']])
  overlays.isLocked = false
})

const plan = (fields: Partial<LocationChangePlan> = {}): LocationChangePlan => ({
  smartTrackCount: 30,
  manualTrackCount: 5,
  movableBytes: 2 * GB,
  pendingManualDownloads: true,
  how: undefined,
  choices: ['move', 'delete'],
  ...fields,
})

// Columns: changes to the plan, the button tapped, how the run ends, texts in the prompt, and the
// recorded action followed by the toast. The first choice is on the confirm button and the second
// on the middle one. A plan that already has its `how` is carried out without a question, so the
// last row taps nothing.
test.each<[Partial<LocationChangePlan>, string | undefined, LocationChangeResult, string[], string[]]>([
  [
    {},
    'prompt_confirm',
    'success',
    ['35 tracks · 2 GB', '• 30 tracks from', 'the 5 tracks you added'],
    ['move', 'Downloads moved to Card'],
  ],
  [
    {},
    'prompt_middle',
    'success',
    ['Deleting also clears'],
    ['delete', 'Downloads deleted. Smart Downloads will download to Card again'],
  ],
  [{}, 'prompt_cancel', 'success', [], []],
  [{}, 'prompt_confirm', 'cancelled', [], ['move', 'Move stopped. Your downloads are still on Phone']],
  [
    { choices: ['leaveBehind'] },
    'prompt_confirm',
    'success',
    ['The 35 downloads stored on Phone'],
    ['leaveBehind', 'New downloads will go to Card'],
  ],
  [
    { how: 'move', smartTrackCount: 0, manualTrackCount: 0 },
    undefined,
    'success',
    [],
    ['move', 'New downloads will go to Card'],
  ],
])('downloads go elsewhere: %j, %s, %s', async (fields, answer, result, texts, expected) => {
  preferences.smartDownloadPreferences.enabled = true
  manager.locationChange = {
    plan: async () => plan(fields),
    run: async (how: string) => {
      done.push(how)
      return result
    },
  }
  let isCompleted = false
  const complete = () => {
    isCompleted = true
  }
  // Not awaited yet: it settles after the prompt is answered, which happens further down.
  const changing = changeDownloadLocation(context, 'Phone', { path: '/card', name: 'Card' }, complete)
  await time.advance(300)
  for (const text of texts) expect(screen.text).toContain(text)
  if (answer) await tap(answer)
  await time.advance(300)
  await changing
  expect([...done, ...(await toasts())]).toEqual(expected)
  // A stopped move also completes; a declined question, where nothing is expected, doesn't.
  expect(isCompleted).toBe(expected.length > 0)
})

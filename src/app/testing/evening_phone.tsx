// The application in a process of its own, without a page, against a fast clock. A test tells it what its user does.
import { readdirSync } from 'node:fs'
import v8 from 'node:v8'
import vm from 'node:vm'
import type { CarButton } from '#common/car.ts'
import { delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { phoneControl } from '#platform/phone.ts'
import { ClockMaker } from '#platform/playback_engine/clock_maker.ts'
import { surviveUncaughtErrors } from '#platform/threads/current_thread.ts'
import type { Core } from '#src/core/core.ts'
import { libraryOf } from '#src/core/sync/testing/compared_libraries.ts'
import { CachedMultipartPage } from '#src/database/cached_multipart_page.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { CoreSelectionState } from '#src/onboarding/server_list_steps.ts'
import { walkTo } from '#src/onboarding/testing/test_user.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'
import { mount, phoneWindow } from '#toolkit/testing/mount.tsx'
import { prepareStart } from '../start/prepare_start.ts'
import { countedListeners } from './counted_listeners.ts'
import { shareEvening } from './evening_clock.ts'

/**
 * Comes before the application is loaded and started below, so that its timers and the threads it
 * starts run on the evening's clock from the beginning.
 */
const { clock, setPace } = shareEvening()
surviveUncaughtErrors()
await prepareStart()
/**
 * Static imports are evaluated before any statement here, and so before `prepareStart` has
 * finished. These modules have to wait for it.
 */
const { startUp } = await import('../start/start_up.ts')
const { TarnMobileApp } = await import('../tarn_mobile_app.tsx')
const { NavigationConfig } = await import('#src/ui/navigation/navigation_config.ts')
const { Navigate } = await import('#src/ui/navigation/navigate.ts')

/**
 * Undefined until the first core has been created, whatever the type says. The handler is added
 * before `startUp`, so that it can't miss that event, and a later core replaces the earlier one.
 * Actions therefore read this variable on each call.
 */
let core!: Core
bus.addEventHandler('CoreEvent.coreCreationSuccess', ({ payload }: Event<Core>) => {
  core = payload
})

// — What is heard —

/** By the numbers that the engine gives them. */
const trackOfSound = new Map<number, string>()
/**
 * The latest time report only. The evening's time is kept with it, so that `facts` can tell a
 * track that is sounding from one that has stopped.
 */
let heard: { trackId: string | undefined; time: number } | undefined
const { library } = phoneControl.playbackEngine
const { play } = library
library.play = (engine, callbackId, record) => {
  // Counts on the engine numbering its sounds from 1 in the order of these calls: the first call
  // is stored under 1, the second under 2. Nothing may be deleted from the map, as its size gives
  // the next number. The entry is made before `play`, so that even an immediate report finds its
  // track.
  trackOfSound.set(trackOfSound.size + 1, record.trackId)
  play(engine, callbackId, record)
}
const makers = new WeakSet<ClockMaker>()
const { send } = ClockMaker.prototype
ClockMaker.prototype.send = function (command) {
  // Subscribes at a maker's first command and not again at later ones, which would handle each
  // report several times. Patching the prototype reaches every maker that inherits `send`, whoever
  // creates it.
  if (!makers.has(this))
    this.reports.subscribe(report => {
      if (report.type === 'time') heard = { trackId: trackOfSound.get(report.id), time: clock.now() }
    })
  makers.add(this)
  send.call(this, command)
}

// — The application —

phoneControl.lifecycle.report('resumed')
/**
 * The wrappers above have to be in place by now, or sounds played during the start would shift the
 * numbering.
 */
const state = await startUp()
const screen = mount(<TarnMobileApp state={state} />, phoneWindow)

// A flag set while running exposes `gc` only to contexts made afterwards, so the function is
// fetched from a new one.
v8.setFlagsFromString('--expose-gc')
const collectGarbage = vm.runInNewContext('gc') as () => void

/** None where the system doesn't tell. */
const countIn = (directory: string) => {
  try {
    // Listing a directory opens it, so a count of the open files includes the one for the listing
    // itself.
    return readdirSync(directory).length
  } catch {
    return 0
  }
}

const browsers = {
  album: Navigate.albumPage,
  artist: Navigate.artistPage,
  albums: Navigate.albumBrowser,
  artists: Navigate.artistBrowser,
  tracks: Navigate.trackBrowser,
  compositions: Navigate.compositionBrowser,
  playlists: Navigate.playlistBrowser,
  genres: Navigate.genreBrowser,
  downloads: Navigate.downloadBrowser,
  folders: Navigate.folderBrowser,
  stations: Navigate.stationBrowser,
  later: Navigate.viewAllListenLater,
  settings: Navigate.settings,
  tidal: Navigate.tidalLandingPage,
  qobuz: Navigate.qobuzLandingPage,
} as const
export type EveningPage = keyof typeof browsers

const { car } = phoneControl
/** None of an empty list. */
const itemAt = <T,>(items: readonly T[], at: number): T | undefined => items[at % Math.max(items.length, 1)]

export type EveningMark = 'favorite' | 'banned' | 'later'

const playlistOf = (id: string) => core.playlistManager.getPlaylist(id)
const taggedAlbum = (objectId: string) => ({ objectType: 'album' as const, objectId, imageUri: undefined })
/** None when it is another profile's. */
const tagOf = (name: string) =>
  core.tagManager.browseTags({ profileId: core.profile!.profileId }).find(tag => tag.name === name)
/** As they will play. */
const entriesOf = ({ queue }: PlayQueue) =>
  Array.from({ length: queue.length }, (_, index) => queue.at(index)!)

/**
 * Called by name from another process. Arguments and results travel as messages, so they have to
 * be plain data, not live objects or functions. What an action returns is what the test gets to
 * see.
 */
const actions = {
  setPace,
  arrive: () => walkTo(state.onboarding, 'ReadyState'),
  /** Leaves the server, and goes back from the list of servers. */
  signOut: async () => {
    const { onboarding } = state
    bus.emit(new Event('onboarding.reset_app'))
    await walkTo(onboarding, 'CoreSelectionState')
    // A person needs a moment to see where to go.
    await delay(2000)
    // Read again after the pause, since onboarding may have moved on by itself in the meantime.
    // Going back is right only from the list of servers.
    const { currentState } = onboarding
    if (currentState instanceof CoreSelectionState) await currentState.goBack()
    await walkTo(onboarding, 'LoginState')
  },

  // — Pages —

  /** There are none while the server is locked out. */
  open: (page: EveningPage, id?: string) => {
    const context = NavigationConfig.navigatorKey.current?.context
    // The id is passed only when there is one, as most of these functions take nothing but the
    // context. The cast is needed because their parameters differ.
    if (context) (browsers[page] as (...args: unknown[]) => unknown)(context, ...(id ? [id] : []))
  },
  back: async () => {
    if (NavigationConfig.navigatorKey.current && NavigationConfig.routeNames.value.length > 1)
      await screen.back()
  },
  /** Closes every page above the first. */
  goHome: async () => {
    // Both conditions are checked anew after each step, because the navigator may vanish while a
    // page closes. Each `back` has to shorten `routeNames`, or this would not end.
    while (NavigationConfig.navigatorKey.current && NavigationConfig.routeNames.value.length > 1)
      await screen.back()
  },
  /** Until the library is as new as the server's. */
  pull: async () => void (await core.sync({ cause: 'pull' })),
  /** What a pull and the next start bring about: edits that have failed go with them. */
  synchronise: async () => void (await Promise.all([core.sync({ cause: 'pull' }), core.cloudSync()])),
  search: async (text: string) => {
    // Not every page has a search, and on those without one nothing happens. The text field is
    // then recognised by its `onEdit` property, and the first one is used.
    if (!screen.has('search')) return
    await screen.tap('search')
    const [field] = screen.all(({ props }) => props['onEdit'] !== undefined)
    if (field) await screen.type(field, text)
  },
  lifecycle: (to: 'resumed' | 'inactive' | 'hidden' | 'paused') => phoneControl.lifecycle.report(to),

  // — Music —

  play: async (albumId: string, action: 'playNow' | 'shuffle' | 'queue' | 'addNext') => {
    const album = await core.objects.readObject('album', albumId, { fetchOnDemand: true })
    // Without the server there may be nothing to play.
    const tracks = (await album?.getTracks().catch(() => [])) ?? []
    // As the buttons do, which play what was banned.
    if (tracks.length > 0) album?.play(action, tracks, { playRequestContextHint: 'explicitGrouped' })
  },
  transport: (command: 'next' | 'previous' | 'resume') => core.transport[command](),
  pause: () => core.transport.setPause('Pause'),
  shuffle: (isOn: boolean) => core.transport.setShuffleMode(isOn),
  seek: (ms: number) => core.transport.seek(ms),
  /** Gives the entries before and after it. */
  changeQueue: (change: 'clear' | 'remove' | 'moveToEnd', at: number) => {
    const { transport } = core
    const { playQueue } = transport
    const ids = () => entriesOf(playQueue).map(({ transportItemId }) => transportItemId)
    // Has to be taken before the change, as `ids` reads the queue as it is at that moment.
    const before = ids()
    const { currentIndex, upcomingLength } = playQueue.queue
    // Wraps any number onto the entries still to come: with 4 as the current index, 10 upcoming
    // and `at` 23, it is 4 + 1 + 3 = 8. With none upcoming it points just past the current entry,
    // and `Math.max` avoids a remainder by zero.
    const index = currentIndex + 1 + (at % Math.max(upcomingLength, 1))
    const item = transport.getItem(index)
    if (change === 'clear') transport.clear('upcoming')
    else if (item && change === 'remove') transport.removeItems([item])
    else if (item) transport.moveItems([item], 'end')
    // `current` and `index` are those from before the change, so that the caller can work out from
    // `before` what `after` should be. `after` is read without waiting: a change has to show in
    // the queue as soon as the transport's method returns.
    return { before, after: ids(), current: currentIndex, index }
  },
  radio: (albumId: string) => core.transport.playAlbumRadio(core.profile!.profileId, albumId),

  // — Edits. Each answers whether there was something to edit —

  /** Gives the profile whose mark it is. */
  mark: async (albumId: string, mark: EveningMark, isOn: boolean) => {
    const album = await core.objects.readObject('album', albumId, { fetchOnDemand: true })
    // Without an album there is no profile either, which tells the caller to remember nothing.
    if (!album) return undefined
    if (mark === 'favorite') album[isOn ? 'markAsFavorite' : 'unMarkAsFavorite']()
    if (mark === 'banned') album[isOn ? 'markAsBanned' : 'unMarkAsBanned']()
    if (mark === 'later' && isOn) album.addToListenLater(undefined, undefined)
    if (mark === 'later' && !isOn) album.removeFromListenLater()
    return album.profileId
  },
  changeProfile: (index: number) => {
    const { profiles } = core.profileManager
    // With a single profile, index 1 becomes 1 % 1 = 0 and selects the same one again. There has
    // to be at least one profile.
    core.profileManager.selectProfile(profiles[index % profiles.length]!.profileId)
  },
  createPlaylist: (name: string, trackIds: string[]) =>
    core.playlistManager.createPlaylist(name, {
      items: trackIds.map(trackId => ({ trackId, playlistItemId: undefined })),
    }),
  fillPlaylist: (id: string, trackIds: string[]) => {
    const playlist = playlistOf(id)
    playlist?.addItems(trackIds)
    return playlist !== undefined
  },
  /** Moves the first entry with this track to the front. */
  sortPlaylist: (id: string, trackId: string) => {
    const playlist = playlistOf(id)
    const item = playlist?.items.find(entry => entry.trackId === trackId)
    if (!playlist || !item) return false
    // Entries are compared by identity, so a second entry with the same track keeps its place:
    // from a, b, c, b, sorting b gives b, a, c, b with the former first b in front.
    playlist.reorderItems([item, ...playlist.items.filter(other => other !== item)])
    return true
  },
  /** Takes the first entry with this track out. */
  emptyPlaylist: (id: string, trackId: string) => {
    const item = playlistOf(id)?.items.find(entry => entry.trackId === trackId)
    // Covers a missing playlist, a missing track and an entry that has no id yet to remove it by.
    // In each case nothing was edited, and the answer says so.
    if (item?.playlistItemId === undefined) return false
    playlistOf(id)?.removeItem(item.playlistItemId)
    return true
  },
  deletePlaylist: (id: string) => {
    const playlist = playlistOf(id)
    playlist?.delete()
    return playlist !== undefined
  },
  createTag: (name: string, albumIds: string[]) =>
    core.tagManager.createTag(name, { items: albumIds.map(taggedAlbum) }),
  tag: (name: string, albumId: string) => {
    const tag = tagOf(name)
    tag?.addItem(taggedAlbum(albumId))
    return tag !== undefined
  },
  untag: (name: string, albumId: string) => {
    const tag = tagOf(name)
    tag?.removeItem(albumId)
    // Tells only whether the tag exists, not whether the album was in it.
    return tag !== undefined
  },
  deleteTag: (name: string) => {
    const tag = tagOf(name)
    tag?.delete()
    return tag !== undefined
  },
  createPreset: (name: string) => core.dspPresetsManager?.createPreset('speaker', name).name,

  // — Downloads and the network —

  download: (objectId: string) => core.downloadManager.download({ objectId, objectType: 'album' }),
  removeDownload: (albumId: string) => core.downloadManager.removeDownloadedItem(albumId),
  smartDownloads: (isOn: boolean) => {
    di.get(PreferencesManager).smartDownloadPreferences.enabled = isOn
    // Not waited for, so the action answers before the update is through. Switching off asks for
    // no update.
    if (isOn) unawaited(core.downloadManager.smartDownloads.requestUpdate({ forceUpdate: true }), 'an update')
  },
  /** Asks anew for one that the phone has given up. */
  isDownloaded: async (objectId: string) => {
    const { downloadManager } = core
    // A failed download is requested again before answering, so the answer may well be false for
    // now. Who waits for an album has to keep asking.
    const failed = await downloadManager.failedDownloads()
    if (failed.some(item => item.objectId === objectId))
      await downloadManager.download({ objectId, objectType: 'album' })
    return downloadManager.isDownloaded(objectId)
  },
  stayOffline: (isOffline: boolean) => core.connectivityAppStart.port.setForcedOffline(isOffline),
  network: (kind: 'wifi' | 'mobile' | 'none') => phoneControl.networkState.report(kind),
  forgetPages: () => core.store.box(CachedMultipartPage).removeAll(),

  // — In the car, where nothing happens unless the phone is plugged in —

  plugIn: (isPluggedIn: boolean) => car.plugIn(isPluggedIn),
  openInCar: async (place: 'tab' | 'row', at: number) => {
    const { tabs, page } = car.screen.value
    // Rows are counted through all sections, as if they were one list. `itemAt` wraps the
    // position, so 7 among 3 rows means the row at 1, and without any rows nothing is tapped.
    const rows = page?.sections.flatMap(section => section.rows) ?? []
    const { id } = itemAt(place === 'tab' ? tabs : rows, at) ?? {}
    if (id !== undefined) await (place === 'tab' ? car.openTab(id) : car.tap(id))
  },
  press: async (button: CarButton) => {
    if (car.screen.value.player) await car.press(button)
  },
  ask: (sentence: string) => phoneControl.assistant.say(sentence),
  say: async (words: string) => {
    if (car.screen.value.isPluggedIn) await car.say(words)
  },

  // — What can be seen —

  isCarRight: () => {
    const { isPluggedIn, player } = car.screen.value
    const { state, currentlyPlaying } = core.transport.playQueue
    // Unplugged, nothing counts as playing, so the car must show no title either. Plugged in, the
    // title must be that of the current track, and the state is compared only if there is such a
    // track.
    const playing = isPluggedIn ? currentlyPlaying : undefined
    return player?.title === playing?.track.state.title && (!playing || player?.state === state)
  },
  facts: () => {
    const { state, currentlyPlaying } = core.transport.playQueue
    // `heard` is given for less than 2500 milliseconds of the evening's time after the last
    // report: a report at 10,000 still counts at 12,499 and no longer at 12,500. Silence thus
    // shows as undefined, even though the queue may name a track.
    return {
      profileId: core.profile?.profileId,
      isConnected: core.connectivity.screen === 'connected',
      waitingEdits: core.store.box(PendingMutation).count() + core.store.box(PendingCloudMutation).count(),
      state,
      trackId: currentlyPlaying?.trackId,
      heard: heard && clock.now() - heard.time < 2500 ? heard.trackId : undefined,
    }
  },
  library: () => libraryOf(core.store),
  isShown: (text: string) => screen.text.toLowerCase().includes(text.toLowerCase()),
  tracksOf: (playlistId: string) => playlistOf(playlistId)?.items.map(({ trackId }) => trackId),
  presets: () => core.dspPresetsManager?.getAllPresets().map(({ name }) => name) ?? [],

  /** What is there of everything that should come back to where it was. */
  remains: async () => {
    // One collection isn't enough: what finalizers and pending callbacks let go of can be
    // collected only in a later round. The pause gives them a turn. It uses the real `setTimeout`,
    // so that it neither depends on the pace nor appears among the clock's timers.
    for (let round = 0; round < 3; round++) {
      collectGarbage()
      await new Promise(resolve => setTimeout(resolve, 20))
    }
    // Counted after the collection, as sources that are garbage but not yet collected would still
    // be included.
    const listeners = countedListeners()
    return {
      megabytes: process.memoryUsage().heapUsed / 2 ** 20,
      timers: clock.timers,
      promises: v8.queryObjects(Promise, { format: 'count' }) as unknown as number,
      listeners: Object.values(listeners).reduce((sum, count) => sum + count, 0),
      files: countIn('/proc/self/fd'),
      threads: countIn('/proc/self/task'),
    }
  },
  end: async () => {
    // The page goes first, so that no component is left to react while the state is disposed of.
    screen.unmount()
    await state.dispose()
  },
}
export type EveningActions = typeof actions

// Instructions aren't queued: one may arrive while another is still awaited, and answers may come
// in a different order. `number` goes back with each, so that the sender can match them.
process.on('message', async ({ number, name, args }: Instruction) => {
  try {
    // Awaited inside the `try`, so that rejections are answered like thrown errors. An error is
    // sent as text, with its stack where it has one.
    const value = await (actions[name] as (...args: unknown[]) => unknown)(...args)
    process.send?.({ number, value })
  } catch (error) {
    process.send?.({ number, error: error instanceof Error ? error.stack : String(error) })
  }
})
// Ends this process along with the one that started it, even if timers or threads would keep it
// running.
process.on('disconnect', () => process.exit())
// Sent last, when the application has started and instructions are listened to.
process.send?.('ready')

/**
 * The types hold for the sender only: nothing checks at run time that the arguments fit the
 * action.
 */
interface Instruction {
  readonly number: number
  readonly name: keyof EveningActions
  readonly args: readonly unknown[]
}

/*
 * Puts tracks and single entries into the play queue, moves and removes them, and keeps the
 * playback manager in step with the result. What comes in through playTracks or playItem ends in
 * one private method that adds by action and may start playback. Edits run inside `run` and change
 * the queue first; requeue, status update and notification come after, so that these see the
 * finished queue. Going on to another track is left to the inherited next and playNext, for
 * instance when the chosen track is unavailable or the current entry is removed.
 */
import { random } from '#common/random.ts'
import { pq2log, transportLog } from '#src/engine/transport_loggers.ts'
import type { TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import type { RadioStream, StationInfo } from '#src/records/live_radio.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { PlayActionAgent } from '#src/records/play_action_agent.ts'
import { groupTracksIntoItems } from './group_tracks.ts'
import type { ClearMode, InsertionPoint } from './play_queue_state.ts'
import { QueueMoves } from './queue_moves.ts'
import { TransportError } from './transport_errors.ts'
import type { TransportItem } from './transport_item.ts'

/** Entries; a larger queue is neither kept nor stored. */
export const longestQueue = 25_000

/** A track that was passed over since the service plays on another device. */
export interface HeldTrack {
  readonly item: TransportItem
  /**
   * Counts the entry's tracks from 0, like the currentTrackIndex it is compared with in
   * takeHeldTrack.
   */
  readonly trackIndex: number
}

/** What can be done to the play queue's entries. */
export abstract class QueueEdits extends QueueMoves {
  /**
   * Handed out once, since takeHeldTrack empties it even when the entry has left the queue.
   */
  protected heldTrack: HeldTrack | undefined

  // — Playing —

  playTracks(
    sourceId: string | undefined,
    action: PlayAction,
    agent: PlayActionAgent,
    sourceObjectType: string,
    startSeekMs: number | undefined,
    tracks: readonly TrackWithSourcePlaylistItemId[],
  ): void {
    const details = `(track count:${tracks.length}) who:${agent} sourceObjectType:${sourceObjectType} objectId:${sourceId}`
    this.run('playTracks', details, () => {
      const profileId = this.core.profileManager.selectedProfile?.profileId
      // Both refusals come before anything is queued, so an empty list or a missing profile leaves
      // the queue as it was.
      if (tracks.length === 0) pq2log.severe('_groupTracksIntoItems called with empty track list; ignoring')
      else if (profileId === undefined) pq2log.severe('_groupTracksIntoItems: no selected profile; ignoring')
      else {
        const source = { profileId, sourceId, sourceObjectType, agent }
        this.#playItems(action, groupTracksIntoItems(tracks, source), { startSeekMs })
      }
    })
  }

  /** For the radio: the user's wish to hear music holds on. */
  playItem(action: PlayAction, item: TransportItem): void {
    this.run('playItem', '', () => this.#playItems(action, [item], { notifyInterruptionManager: true }))
  }

  /**
   * The start position counts for `playNow` and `shuffle` alone; entries that are merely added
   * ignore it.
   */
  #playItems(
    action: PlayAction,
    items: readonly TransportItem[],
    { startSeekMs, notifyInterruptionManager = false }: PlayItemsOptions,
  ): void {
    const { queue } = this
    switch (action) {
      case 'playNow':
      case 'shuffle':
        // The order is drawn once, here, while the queue's own shuffle mode is switched off by
        // #playNow.
        if (!this.#playNow(action === 'shuffle' ? random.shuffled(items) : items, startSeekMs)) return
        break
      case 'addNext':
        queue.addFirstUpcoming(items)
        break
      case 'queue':
        queue.addLastUpcoming(items)
        break
      case 'startRadio':
        pq2log.severe(`PlayAction.${action} not implemented`)
        break
      default:
        pq2log.severe(`PlayAction.${action} not supported`)
    }
    // Trims before #loadFirst, so that the first entry is picked from a queue already within the
    // limit.
    this.adjustQueueSizeForCriticalLimit()
    const adds = action === 'queue' || action === 'addNext'
    // An addition leaves a current entry alone. `playNow` and `shuffle` have loaded their track by
    // now and need nothing here.
    if (adds && !queue.current) this.#loadFirst()
    this.requeue()
    this.updateTransportStatus()
    if (notifyInterruptionManager) this.transport.notifyUserPlayAction()
    this.notifyChangeAndSeek()
  }

  /** False when none of them can be played. */
  #playNow(items: readonly TransportItem[], startSeekMs: number | undefined): boolean {
    const { queue } = this
    queue.shuffleActive = false
    this.pausedDueToInterruption = false
    // Read before the entries are added, so it is the place of the first new one: with 4 entries
    // in the queue and 3 added, the new ones are at 4 to 6 and playing starts from 4. One
    // available entry is enough to go on, even if it isn't the first.
    const index = queue.length
    queue.addLastUpcoming(items)
    if (items.some(({ hasAvailableTracks }) => hasAvailableTracks))
      return this.#playFromHereIndex(index, { seek: startSeekMs })
    this.displayError(TransportError.playbackFailedOther)
    return false
  }

  /** What was added to a queue at its end waits there, paused; also while a station plays on. */
  #loadFirst(): void {
    // With no current entry, the shift makes the first upcoming one current.
    this.queue.shiftOneToHistory()
    if (this.isPlayingRadioStream) return
    // Must come before the load, because the playback manager plays a track it is given unless it
    // is paused.
    this.playbackManager.setPause(true)
    this.loadCurrentTrack()
  }

  /** False when nothing has changed. */
  playFromHere(item: TransportItem, trackIndex: number): boolean {
    return this.run('playFromHere', `(${item},trackIndex:${trackIndex})`, () => {
      if (!item.hasAvailableTracks) {
        this.displayError(TransportError.playbackFailedOther)
        return false
      }
      const index = this.queue.findIndex(item)
      // An index that is negative or past the last track finds no track and is refused before the
      // queue moves.
      if (!item.tracks[trackIndex]) pq2log.severe(`invalid track index: ${trackIndex}`)
      else if (index === undefined) pq2log.severe('item not in queue')
      else if (this.#playFromHereIndex(index, { trackIndex })) {
        this.notifyChangeAndSeek()
        return true
      }
      return false
    })
  }

  #playFromHereIndex(
    index: number,
    { seek, trackIndex = 0 }: { seek?: number | undefined; trackIndex?: number },
  ): boolean {
    const { queue, playbackManager } = this
    const item = queue.at(index)
    const track = item?.tracks[trackIndex]
    if (!item) {
      pq2log.severe(`itemIndex out of range (${index})`)
      return false
    }
    // The track that is already current isn't started again: with entry 3 at track 2, asking for
    // track 2 gives false and track 1 goes ahead. While a station plays, the same track is
    // accepted, since it isn't what is heard.
    const isThere =
      item === queue.current && trackIndex === item.currentTrackIndex && !this.isPlayingRadioStream
    if (!track || isThere) {
      pq2log.severe(`trackIndex out of range (ii:${index}, ti:${trackIndex})`)
      return false
    }
    queue.goTo(index)
    // The next track depends on the place in the queue, so the cached one is dropped after goTo
    // and before nextTrack is read below.
    this.invalidateNextTrackCache()
    this.pausedDueToInterruption = false
    if (track.isAvailableForPlayback) {
      item.currentTrackIndex = trackIndex
      // A start at 0 counts as resumed too; only a missing position doesn't.
      if (seek !== undefined) track.resumedFromContinueListening = true
      playbackManager.setTrack(track, { seekP: seek, nextTrack: this.nextTrack, startPlayback: true })
    } else {
      // The start position was meant for the unavailable track and isn't passed on. Unpausing is
      // needed here because next loads its track without asking for playback to start.
      this.next()
      playbackManager.setPause(false)
    }
    this.updateTransportStatus()
    return true
  }

  playRadioStream(station: StationInfo, stream?: RadioStream): void {
    this.run('playRadioStream', '', () => {
      // A given stream wins, then the default one, then the first. A station without streams
      // changes nothing.
      const chosen = stream ?? station.streams.find(({ isDefault }) => isDefault) ?? station.streams[0]
      if (!chosen) return pq2log.severe(`no stream of ${station.station.name}`)
      this.setStateWhileLoading()
      this.queue.shuffleActive = false
      this.mediaSession.radioSubtitle = undefined
      this.playbackManager.setRadioStream(station, chosen)
      this.pausedDueToInterruption = false
      this.playbackManager.setPause(false)
      this.notifyChange()
      this.updateTransportStatus()
    })
  }

  // — The radio that continues the queue —

  /** What is to play when nothing in the queue follows. */
  get tarnRadioNext(): TransportItem | undefined {
    return this.radioNext
  }

  setTarnRadioNext(item: TransportItem | undefined): void {
    if (item === this.radioNext) return
    this.run('setTarnRadioNext', String(item), () => {
      this.radioNext = item
      // While entries are upcoming, they come before the radio's, so storing it is enough;
      // goOnWithRadio takes it once the queue has run out.
      if (this.queue.upcomingLength === 0) this.requeue()
    })
  }

  /** The engine can prepare while the radio's session starts. */
  aboutToStartTarnRadio(): void {
    this.playbackEngine.aboutToPlay()
  }

  /** With whether it is what the queue is at now. None when its entry is gone. */
  takeHeldTrack(): (HeldTrack & { readonly isCurrent: boolean }) | undefined {
    const held = this.heldTrack
    this.heldTrack = undefined
    if (!held || !this.findTransportItemInQueueById(held.item.transportItemId)) return undefined
    const { current } = this.queue
    return { ...held, isCurrent: current === held.item && current.currentTrackIndex === held.trackIndex }
  }

  findTransportItemInQueueById(id: string): TransportItem | undefined {
    return this.queue.findTransportItemById(id)
  }

  // — Moving and removing —

  moveItem(item: TransportItem, point: InsertionPoint, reference?: TransportItem): void {
    this.run('moveItem', '', () => {
      if (item.queuePosition === 'Current') this.#moveCurrent(point, reference)
      else this.#moveItem(item, point, reference)
      this.notifyChange()
      this.updateTransportStatus()
    })
  }

  #moveItem(item: TransportItem, point: InsertionPoint, reference: TransportItem | undefined): void {
    const { queue } = this
    const isRelative = point === 'after' || point === 'before'
    const index = queue.findIndex(item)
    // An item can't be placed relative to itself: that leaves the index undefined and is refused
    // below, before anything is removed.
    const referenceIndex =
      isRelative && reference && reference !== item ? queue.findIndex(reference) : undefined
    if (isRelative && !reference) return pq2log.severe('moveItem error (reference:null)')
    if (index === undefined) return pq2log.severe('moveItem error (index == null)')
    if (isRelative && referenceIndex === undefined)
      return pq2log.severe(`moveItem error (reference:${reference} referenceIndex:null)`)

    // Worked out while the item is still in its old place; removal and insertion then get the same
    // answer.
    const withinUpcoming =
      isRelative && item.queuePosition === 'Upcoming' && reference?.queuePosition === 'Upcoming'
    queue.removeAt(index, withinUpcoming)
    if (point === 'start') queue.addFirstHistory(item)
    else if (referenceIndex === undefined) queue.addLastUpcoming([item])
    else {
      // Taking out an earlier item moves the reference one to the front. From 2 to a reference at
      // 5, the target is 4, so `before` inserts at 4 and `after` at 5; from 7, they are 5 and 6.
      const target = referenceIndex - (index < referenceIndex ? 1 : 0)
      queue.insertAt(point === 'after' ? target + 1 : target, item, withinUpcoming)
    }
    this.requeue()
  }

  /** Moves the others around it, since it plays on. */
  #moveCurrent(point: InsertionPoint, reference: TransportItem | undefined): void {
    const { queue } = this
    const { currentIndex } = queue
    if (point === 'start' || point === 'end') queue.moveCurrent(point === 'start' ? 0 : queue.length)
    else {
      const index = reference && queue.findIndex(reference)
      if (index === undefined || index === currentIndex)
        return pq2log.severe(
          `_moveCurrent error (reference:${reference ?? null} referenceIndex:${index ?? null})`,
        )
      // Without the current entry, what came after it is one further to the front.
      const place = index > currentIndex ? index - 1 : index
      // With the current entry at 3 and the reference at 5, `before` gives 4 and `after` 5; with
      // the reference at 1, they give 1 and 2.
      queue.moveCurrent(point === 'after' ? place + 1 : place)
    }
    if (queue.upcomingLength > 0) this.requeue()
  }

  removeItems(items: readonly TransportItem[]): void {
    this.run('removeItems', String(items.length), () => {
      if (items.length === 0) return
      const { queue } = this
      // A copy, since the current entry is taken out of it below; duplicates in the list count
      // once.
      const removed = new Set(items)
      const { current } = queue
      const losesNext = queue.upcomingFirst !== undefined && removed.has(queue.upcomingFirst)
      // The others go first, so that playNext can't land on an entry that is to be removed.
      if (current && removed.delete(current)) {
        queue.removeAll(removed)
        this.playbackManager.clearTracks({ forceStop: true })
        this.setState('stopped')
        // Its other tracks go with it, and under `loop` it must not come back at the end.
        current.currentTrackIndex = current.tracks.length - 1
        this.playNext({ repeats: false })
        // Only now, because playNext needs it as its starting point and has moved it to the
        // history.
        queue.removeAll(new Set([current]))
      } else {
        queue.removeAll(removed)
        // Removing entries further back or in the history leaves the next track as it was.
        if (losesNext) this.requeue()
      }
      this.notifyChange()
    })
  }

  clear(mode: ClearMode): void {
    this.run('clear', `ClearMode.${mode}`, () => {
      // With `auto`, 3 upcoming entries are cleared by the first call while the current one stays;
      // a second call then finds none upcoming and empties the whole queue.
      if (mode === 'upcoming' || (mode === 'auto' && this.queue.upcomingLength > 0)) {
        this.queue.clearUpcoming()
        this.requeue()
      } else {
        // It would go on with the next track as soon as nothing plays.
        this.transport.tarnRadio.endSession()
        this.queue.clear()
        this.playbackManager.clearTracks()
        this.setState('stopped')
      }
      this.notifyChangeAndSeek()
      this.updateTransportStatus()
    })
  }

  /** Drops the oldest entries and, if they aren't enough, the last ones. */
  protected adjustQueueSizeForCriticalLimit(): void {
    const { length } = this.queue
    this.queue.limitLength(longestQueue)
    // Going from 25,300 entries to 25,000 is logged; a queue within the limit stays silent.
    if (this.queue.length < length)
      transportLog.warning(`Large play queue reduced from ${length} items to ${this.queue.length} items.`)
  }
}

interface PlayItemsOptions {
  /** In the first track, in milliseconds. */
  readonly startSeekMs?: number | undefined
  /**
   * False unless given. It has no effect when #playNow fails, since #playItems leaves before it is
   * read.
   */
  readonly notifyInterruptionManager?: boolean
}

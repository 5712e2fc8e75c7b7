/*
 * Takes over a session from another zone by one of three ways: it resumes the queue when the
 * session's own track already waits here, starts a radio when the session has a seed but no tracks
 * left, or plays the remaining tracks. Tracks are read in blocks; the first block with something
 * playable starts the music, and the rest is read and queued behind it without holding up the
 * answer. Waits lie between these steps, so a counter of calls and the profile are compared after
 * them, and a call that a newer one has replaced stops without touching the queue further.
 */
import { unawaited } from '#common/failures.ts'
import { bus } from '#src/events/event_bus.ts'
import type { CoreObjectsManager } from '#src/library/objects/core_objects_manager.ts'
import type { Track } from '#src/library/objects/track.ts'
import { Logger } from '#src/logging/logger.ts'
import type { TarnRadioType } from '#src/preferences/radio_session_records.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { Transport } from '#src/transport/transport.ts'
import { ContinueListeningOfflineTracksEvent } from './continue_listening_offline_tracks_event.ts'
import {
  type ContinueListeningRadioSeed,
  type ContinueListeningSession,
  remainingTrackIds,
} from './continue_listening_session.ts'

/** Tracks that are read at once. */
const tracksAtOnce = 16

/**
 * Both artist types share one source type. The record has to name each radio type, so a new one
 * doesn't compile until it gets an entry here.
 */
const sourceTypes: Readonly<Record<TarnRadioType, string>> = {
  artistRadio: 'artist',
  playArtist: 'artist',
  albumRadio: 'album',
  trackRadio: 'track',
  genreRadio: 'genre',
}

export interface ContinueListeningPlayerOptions {
  readonly transport: Transport
  readonly objects: Pick<CoreObjectsManager, 'readObject'>
  readonly ownZoneId: () => string
  /**
   * A function rather than a value: the profile is asked for again after each wait, to notice that
   * it has changed meanwhile.
   */
  readonly profileId: () => string | undefined
  /** Pages show what is on the phone alone. */
  readonly showsOfflineContent: () => boolean
}

/** Goes on here with what was played in another place, as far as the phone can play it now. */
export class ContinueListeningPlayer {
  readonly #logger = Logger.named('ContinueListeningPlayer')
  readonly #options: ContinueListeningPlayerOptions
  /** Only the latest call goes on. */
  #plays = 0

  constructor(options: ContinueListeningPlayerOptions) {
    this.#options = options
  }

  /**
   * False when nothing of it can be played, or the listener `hasMovedOn` before this could begin; then all stays as it is.
   */
  async play(session: ContinueListeningSession, hasMovedOn: () => boolean): Promise<boolean> {
    const { transport, ownZoneId } = this.#options
    const play = ++this.#plays
    const profileId = this.#options.profileId()
    // The number is taken before the first wait. If a second call raises the counter from 1 to 2
    // while the first still reads, the first sees 1 !== 2 and gives up.
    const isOvertaken = () => play !== this.#plays || profileId !== this.#options.profileId()
    // Right after the start, what the queue held isn't there yet.
    await transport.queueRestored
    if (hasMovedOn()) return false
    const trackIds = remainingTrackIds(session)
    const { currentlyPlaying: current } = transport.playQueue
    // With no tracks left and an empty queue both ids are undefined and count as equal; the check
    // of `current` below keeps that from resuming nothing.
    const isThere = session.zoneId === ownZoneId() && current?.trackId === trackIds[0]
    if (isThere && current?.isAvailableForPlayback) {
      transport.resume()
      return true
    }
    // Resuming needs no profile, but all that follows does.
    if (profileId === undefined || isOvertaken()) return false
    const { radioSeed, title = '' } = session
    if (radioSeed && trackIds.length === 0) {
      this.#startRadio(profileId, radioSeed, title)
      return true
    }
    const first = await this.#readFirst(trackIds)
    if (hasMovedOn()) return false
    if (first.tracks.length === 0 || isOvertaken()) return false
    // Taken before the start, so that the later check can tell a queue that hasn't switched over
    // yet from one where the listener chose something else.
    const playingBefore = transport.playQueue.currentlyPlaying?.trackId
    this.#start(session, first.tracks)
    // Not awaited, so the caller hears true once the first tracks are handed over, however long
    // the rest takes.
    const later = this.#playLater(session, first, { isOvertaken, playingBefore })
    unawaited(later, 'queueing the later tracks')
    return true
  }

  /**
   * Only for a seed without remaining tracks. With tracks, the radio is set to follow them in
   * `#start` instead.
   */
  #startRadio(profileId: string, { type, objectId }: ContinueListeningRadioSeed, title: string): void {
    const { transport } = this.#options
    switch (type) {
      case 'artistRadio':
        return transport.playArtistRadio('user', profileId, objectId)
      case 'albumRadio':
        return transport.playAlbumRadio(profileId, objectId)
      case 'trackRadio':
        return transport.playTrackRadio(profileId, objectId)
      case 'genreRadio':
        return transport.playGenreRadio('user', profileId, objectId)
      case 'playArtist':
        return transport.playArtist(profileId, objectId, title)
    }
  }

  #start(session: ContinueListeningSession, tracks: readonly Track[]): void {
    const { transport } = this.#options
    const { state, seekSeconds, shuffle, loop, radioSeed, title } = session
    const trackIds = remainingTrackIds(session)
    // The position belongs to the track at the session's index. Paused at 83 seconds, that track
    // starts at 83000 ms; if it can't be played here, or the session was still playing, the first
    // track starts without a position.
    const isWhereItWas = state === 'paused' && tracks[0]?.id === trackIds[0]
    transport.clear('upcoming')
    this.#playTracks(session, 'playNow', tracks, isWhereItWas ? seekSeconds * 1000 : undefined)
    if (shuffle) transport.setShuffleKeepingOrder()
    else transport.setShuffleMode(false)
    transport.loopMode = loop
    if (!radioSeed) return
    const { type, objectId } = radioSeed
    const artistName = type === 'playArtist' ? title : undefined
    // Gets all remaining ids, also those that the phone couldn't play.
    transport.tarnRadio.continueAfter(artistName, objectId, new Set(trackIds), type)
  }

  #playTracks(
    { radioSeed }: ContinueListeningSession,
    action: PlayAction,
    tracks: readonly Track[],
    startSeekMs?: number,
  ): void {
    // Without a seed the tracks count as played one by one, with no object as their source.
    const sourceType = radioSeed ? sourceTypes[radioSeed.type] : 'track'
    const toPlay = tracks.map(track => ({ track }))
    this.#options.transport.playTracks(radioSeed?.objectId, action, sourceType, toPlay, { startSeekMs })
  }

  /** What doesn't have to be there for the music to begin. */
  async #playLater(
    session: ContinueListeningSession,
    first: { readonly tracks: readonly Track[]; readonly end: number },
    { isOvertaken, playingBefore }: { isOvertaken: () => boolean; playingBefore: string | undefined },
  ): Promise<void> {
    const { transport, showsOfflineContent } = this.#options
    const trackIds = remainingTrackIds(session)
    // Runs in the same turn as the start. Only a queue that had entries now can be found cleared
    // later; one that is still empty must not be taken for that.
    const hasEntries = transport.getItemCount > 0
    let later: Track[]
    try {
      // `end` may lie beyond the list, which gives an empty slice: with 20 ids and a first block
      // ending at 16, four are left to read.
      later = await this.#read(trackIds.slice(first.end))
    } catch (error) {
      // What has begun plays on; only the later tracks are lost.
      return this.#logger.warning(`reading the later tracks failed: ${error}`)
    }
    const playing = transport.playQueue.currentlyPlaying?.trackId
    // Nothing playing, the track from before the start, or one of the session's own: with anything
    // else the listener has chosen other music, and nothing may be queued behind that.
    const isStillOurs = playing === undefined || playing === playingBefore || trackIds.includes(playing)
    const isCleared = hasEntries && transport.getItemCount === 0
    if (isOvertaken() || !isStillOurs || isCleared) return
    // Blocks skipped before the first playable one count too. Of 40 ids, 10 playable in the first
    // block and 20 in the rest leave 10 missing.
    const missing = trackIds.length - first.tracks.length - later.length
    if (missing > 0 && showsOfflineContent())
      bus.emit(new ContinueListeningOfflineTracksEvent({ missing, total: trackIds.length }))
    if (later.length > 0) this.#playTracks(session, 'queue', later)
  }

  /** The first ones that can be played, and how far the list has been read for them. */
  async #readFirst(trackIds: readonly string[]): Promise<{ tracks: Track[]; end: number }> {
    // `end` is the end of the block being read. 20 ids give the blocks 0–16 and 16–32, the second
    // cut short by the slice; no ids give no round at all.
    for (let end = tracksAtOnce; end < trackIds.length + tracksAtOnce; end += tracksAtOnce) {
      const tracks = await this.#readAtOnce(trackIds.slice(end - tracksAtOnce, end))
      if (tracks.length > 0) return { tracks, end }
    }
    return { tracks: [], end: trackIds.length }
  }

  async #read(trackIds: readonly string[]): Promise<Track[]> {
    const tracks: Track[] = []
    // One block after the other, since reading all at once would ignore the limit on a long list.
    for (let start = 0; start < trackIds.length; start += tracksAtOnce)
      tracks.push(...(await this.#readAtOnce(trackIds.slice(start, start + tracksAtOnce))))
    return tracks
  }

  async #readAtOnce(trackIds: readonly string[]): Promise<Track[]> {
    const { objects } = this.#options
    // Keeps the order of the ids whichever read ends first. One read that throws fails the whole
    // block.
    const read = await Promise.all(
      trackIds.map(id => objects.readObject('track', id, { fetchOnDemand: true })),
    )
    return read.filter(track => track !== undefined).filter(track => track.isAvailableForPlayback)
  }
}

/*
 * Makes playlists and folders as pending creations with ids chosen on the phone, so that they can
 * be looked up before the server knows them. Adding, making with tracks and copying share one
 * path: a closure says where the tracks go, and it runs either at once or after the server has
 * matched them to the folder's service. Creations are recorded first, then the folder cache is
 * refreshed, then the event is reported.
 */
import { random } from '#common/random.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { recordMutation } from '#src/library/edits/edit_object.ts'
import { selectedProfileId } from '#src/library/objects/object_core.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import { type ContentSource, contentSourceOf } from '#src/records/content_source.ts'
import { askForReviewAfter } from '#src/reviews/review_prompter.ts'
import type { Playlist } from './playlist.ts'
import { reportedFolderName, reportFolderEvent, reportPlaylistEvent } from './playlist_analytics.ts'
import { PlaylistFolder } from './playlist_folder.ts'
import { PlaylistLookup } from './playlist_lookup.ts'
import { PlaylistFolderNotFound } from './stored_playlist_folders.ts'

export interface PlaylistCreation {
  readonly items?: readonly PlaylistItem[]
  /** The root folder, where there are folders, unless it says otherwise. */
  readonly parentFolderId?: string | undefined
  /**
   * Handed on to the creation as it is; a copy takes it from its original.
   */
  readonly focusFilterBlob?: string | undefined
  /**
   * Decides which event is reported, and keeps a copy from asking for a review.
   */
  readonly isCopyOperation?: boolean
  /**
   * Goes into the report of a copy and has no effect on the playlist.
   */
  readonly originFolderId?: string | undefined
}

export interface TrackMatchingResult {
  readonly matchingRequired: boolean
  /** The playlist that was made or added to. */
  readonly playlistId: string | undefined
  /** How many were given. */
  readonly trackCount: number
  /** How many went into the playlist. */
  readonly tracksMatched: number
}

/** Tracks that go into a playlist, perhaps only after the server has found them in another catalogue. */
export interface TrackMatching {
  /** Known at once, so that the user can be asked to wait. */
  readonly matchingRequired: boolean
  /** Fails when the server can't be asked, and with a `TrackMatchingCancelledException` when the user doesn't wait. */
  readonly result: Promise<TrackMatchingResult>
}

export class TrackMatchingCancelledException extends Error {
  override name = 'TrackMatchingCancelledException'
}

/** Puts tracks somewhere, and says where and how many. */
type AddTracks = (trackIds: readonly string[]) => Pick<TrackMatchingResult, 'playlistId' | 'tracksMatched'>

/**
 * The group is optional, so this matches at the end of whatever name: " (2)" in "Mix (2)", nothing
 * in "Mix". `search` thus doesn't give -1, nor `exec` null.
 */
const numberAtEnd = /(\s+[(]\d+[)])?$/u

/**
 * Entries of a new playlist start without an id of their own, unlike those that `addItems`
 * appends.
 */
const itemOf = (trackId: string): PlaylistItem => ({ trackId, playlistItemId: undefined })

/** Finds, lists, makes, copies and fills playlists, and makes playlist folders. */
export class PlaylistManager extends PlaylistLookup {
  /** Gives the new playlist's id. */
  createPlaylist(name: string, { parentFolderId, ...creation }: PlaylistCreation = {}): string {
    const { core } = this
    const { items = [], focusFilterBlob, isCopyOperation = false, originFolderId } = creation
    // Stays undefined where there are no folders.
    const parentId = parentFolderId ?? PlaylistFolder.findRootFolderId(core)
    const mutation = new PendingMutation({
      mutationType: 'createPlaylist',
      objectId: `40:1:${random.uuid()}`,
      objectType: 'playlist',
      profileId: selectedProfileId(core),
      name,
      items: [...items],
      focusFilterBlob,
      parentId,
    })
    // Must come before the cache is refreshed: the folder tree is built from the stored edits and
    // would otherwise lack the new playlist.
    recordMutation(core, mutation)
    this.updatePlaylistFolderChildrenCacheFor(parentId === undefined ? [] : [parentId])
    const playlistId = mutation.objectId
    const folder = parentId === undefined ? undefined : this.getPlaylistFolder(parentId)
    const folderType = folder?.data.folderType
    // Just for the report: a `tidal` folder gives `tidal`, an `itunes` one `itunes`, a `profile`
    // one or none at all `tarn`.
    const type = folderType === 'itunes' ? folderType : (folder?.service ?? 'tarn')
    if (isCopyOperation) {
      reportPlaylistEvent('playlist_copied', { playlistId, name, type }, items.length, {
        playlist_folder_destination: reportedFolderName(parentId, core.store),
        playlist_folder_origin: reportedFolderName(originFolderId, core.store),
      })
    } else {
      reportPlaylistEvent('playlist_created', { playlistId, name, type }, items.length)
      askForReviewAfter('playlistSaved')
    }
    return playlistId
  }

  /** Gives the new folder's id. */
  createPlaylistFolder(name: string, parentId: string): string {
    const { core } = this
    // Checked before anything is recorded, so a failed call leaves no edit behind.
    if (!PlaylistFolder.hasRootFolder(core)) throw new Error('Playlist folders are not enabled')
    const mutation = new PendingMutation({
      mutationType: 'createPlaylistFolder',
      objectId: `10:1:${random.uuid()}`,
      objectType: 'playlistFolder',
      profileId: selectedProfileId(core),
      name,
      parentId,
    })
    recordMutation(core, mutation)
    this.updatePlaylistFolderChildrenCacheFor([parentId])
    const playlistFolderId = mutation.objectId
    const parentName = reportedFolderName(parentId, core.store)
    reportFolderEvent('playlist_folder_created', { playlistFolderId, name }, parentName)
    return playlistFolderId
  }

  /**
   * The folder decides which catalogue the tracks must be from. Without one, a playlist that isn't
   * a streaming service's takes them as they are.
   */
  addToPlaylist(
    source: ContentSource,
    playlist: Playlist,
    trackIds: readonly string[],
    signal?: AbortSignal,
  ): TrackMatching {
    const folder = this.folderOf(playlist)
    // May run only after the server's answer; `addItems` reads the entries then, so what was added
    // during the wait is kept.
    const add: AddTracks = matched => {
      playlist.addItems(matched)
      return { playlistId: playlist.objectId, tracksMatched: matched.length }
    }
    if (!folder && !playlist.isStreamingPlaylist)
      return done({ ...add(trackIds), trackCount: trackIds.length })
    return this.conditionallyMatchTracks(add, source, folder?.objectId ?? '', trackIds, signal)
  }

  /** If the folder takes none, the playlist goes to the root. */
  createPlaylistWithTrackMatching(
    source: ContentSource,
    trackIds: readonly string[],
    name: string,
    folderId: string,
    signal?: AbortSignal,
  ): TrackMatching {
    // A folder that can't be found counts as one that takes nothing.
    const canAdd = this.getPlaylistFolder(folderId)?.data.canAddContent === true
    const create: AddTracks = matched => {
      const parentFolderId = canAdd ? folderId : undefined
      const playlistId = this.createPlaylist(name, { items: matched.map(itemOf), parentFolderId })
      return { playlistId, tracksMatched: canAdd ? matched.length : 0 }
    }
    const trackCount = trackIds.length
    // Without tracks there is nothing to match, but the playlist is still made.
    if (!canAdd || trackCount === 0) return done({ ...create(trackIds), trackCount })
    return this.conditionallyMatchTracks(create, source, folderId, trackIds, signal)
  }

  copyPlaylistTo(playlist: Playlist, folderId: string, signal?: AbortSignal): TrackMatching {
    // Throws from the call itself when the folder is unknown, not through `result`.
    const folder = this.#folder(folderId)
    // No id in the result tells the caller that no playlist was made.
    if (!folder.data.canAddContent) return done({ playlistId: undefined, trackCount: 0, tracksMatched: 0 })
    const name = this.resolvePlaylistNameForCopy(playlist.name, folderId)
    const copy: AddTracks = matched => {
      const playlistId = this.createPlaylist(name, {
        items: matched.map(itemOf),
        parentFolderId: folderId,
        focusFilterBlob: playlist.data.focusFilterBlob,
        isCopyOperation: true,
        originFolderId: playlist.parentId,
      })
      return { playlistId, tracksMatched: matched.length }
    }
    // Taken from `items`, so pending edits are copied too.
    const trackIds = playlist.items.map(({ trackId }) => trackId)
    return this.conditionallyMatchTracks(copy, contentSourceOf(playlist), folderId, trackIds, signal)
  }

  /** The name, with a number where the folder has playlists of that name. */
  resolvePlaylistNameForCopy(name: string, folderId: string): string {
    // "Mix (2)" becomes "Mix", so a copy of a copy counts on instead of getting a second number.
    const base = name.slice(0, name.search(numberAtEnd)).trimEnd()
    // Escaped, so that brackets or dots in a name stand for themselves. For "Mix", both "mix" and
    // "Mix (4)" match, but "Mixtape" doesn't.
    const sibling = new RegExp(`^${RegExp.escape(base)}\\s*(\\s+[(]\\d+[)])?$`, 'iu')
    // The number is read from the ending alone: "Top 40 (2)" gives 2, and "Top 40" gives 0.
    const numbers = (this.getPlaylistFolder(folderId)?.children ?? [])
      .filter(child => child.objectType === 'playlist')
      .map(({ name: other }) => other)
      .filter(other => sibling.test(other))
      .map(other => Number(/\d+/.exec(numberAtEnd.exec(other)![0])?.[0] ?? 0))
    // Beside "Mix" and "Mix (4)" the numbers are 0 and 4, which makes "Mix (5)"; beside "Mix"
    // alone it is "Mix (1)". Without siblings the name stays whole, with its own number if it has
    // one.
    return numbers.length === 0 ? name : `${base} (${Math.max(...numbers) + 1})`
  }

  /**
   * When no matching is needed, `add` has already run by the time this returns; otherwise it runs
   * once the answer is there. An unknown folder throws at once.
   */
  conditionallyMatchTracks(
    add: AddTracks,
    source: ContentSource,
    folderId: string,
    trackIds: readonly string[],
    signal?: AbortSignal,
  ): TrackMatching {
    const folder = this.#folder(folderId)
    const trackCount = trackIds.length
    // A `tidal` folder takes `tidal` tracks directly and has those of other sources matched. The
    // test for `service` also narrows its type for the call below.
    if (!folder.service || !folder.needsMatchingFor(source)) return done({ ...add(trackIds), trackCount })
    return { matchingRequired: true, result: this.#match(add, folder.service, trackIds, signal) }
  }

  async #match(
    add: AddTracks,
    service: NonNullable<PlaylistFolder['service']>,
    trackIds: readonly string[],
    signal: AbortSignal | undefined,
  ): Promise<TrackMatchingResult> {
    const answer = await this.core.api.matchTracks(service, trackIds)
    // Comes before `add`, so a cancelled wait changes nothing, and before the error check, so it
    // ends as cancelled even if the server failed as well. No wait follows, so a later abort has
    // no effect.
    if (signal?.aborted) throw new TrackMatchingCancelledException()
    if ('error' in answer) throw answer.error
    // Goes through the given ids, which keeps their order and repeats: [a, b, a] with just a found
    // as x gives [x, x], so `trackCount` is 3 and `tracksMatched` 2.
    const matched = trackIds.map(id => answer.data[id]).filter(id => typeof id === 'string')
    return { matchingRequired: true, trackCount: trackIds.length, ...add(matched) }
  }

  #folder(folderId: string): PlaylistFolder {
    const folder = this.getPlaylistFolder(folderId)
    if (!folder) throw new PlaylistFolderNotFound(`Can't find playlist folder with id ${folderId}`)
    return folder
  }
}

/**
 * Callers run their closure while building the argument, so the tracks are in place already; the
 * promise just gives both ways the same shape.
 */
const done = (result: Omit<TrackMatchingResult, 'matchingRequired'>): TrackMatching => ({
  matchingRequired: false,
  result: Promise.resolve({ matchingRequired: false, ...result }),
})

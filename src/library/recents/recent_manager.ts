/*
 * Merges the recents stored from the server with those made from waiting edits, and hands them out
 * newest first as observables. Each subscription reads the store anew: the candidates are sorted
 * by time, a generator drops what is deleted, foreign or repeated, and the last step asks whether
 * albums can be played. Recording and deleting only write edits and then notify the listeners, so
 * a list changes when it is asked for again. No list is kept here between calls.
 */
import { Observable, type Subscriber } from 'rxjs'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { timeFrom } from '#common/iso_time.ts'
import { allOf, anyOf, oneOf } from '#platform/object_store/conditions.ts'
import type { Query } from '#platform/object_store/query.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { RecentData } from '#src/database/recent_data.ts'
import { recordMutation } from '#src/library/edits/edit_object.ts'
import { type ObjectCore, selectedProfileId } from '#src/library/objects/object_core.ts'
import { Logger } from '#src/logging/logger.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import { type RecentMutationObjectType, recentSearchId } from '#src/records/edits/recent_mutation_type.ts'
import { ListedObjectType } from '#src/records/model_object_type.ts'
import { Recent } from '#src/server_answers/recent.ts'
import { deletionOf, isDeletedBy } from './recent_deletion.ts'
import { dedupeKeys, isSameRecent, recentFromMutation, recentObjectType } from './recent_facts.ts'
import { recordRecent } from './record_recent.ts'

/** What the list of what was played has in it. */
export const played = {
  types: ['play', 'radio'],
  objectTypes: ListedObjectType.exclude(['genre', 'station', 'tag']).options as readonly string[],
}

/** So many are shown without waiting for the rest. */
const firstCount = 4

/**
 * Without object types, recents about anything are let through.
 */
interface Wanted {
  readonly count: number
  readonly types: readonly string[]
  readonly objectTypes?: readonly string[]
}

/**
 * The edit is kept beside its recent because deleting needs the edit's id, and the breakdown its
 * mutation type.
 */
interface PendingRecent {
  readonly recent: Recent
  readonly edit: PendingMutation
}

/**
 * Lists what was recently played, searched for and added: what the server knows, and what the phone hasn't told it yet.
 * Its listeners hear that a list may have changed.
 */
export class RecentManager extends ChangeNotifier {
  readonly #core: ObjectCore
  readonly #logger = Logger.named('RecentManager')

  /** Asks the `Core` for nothing before the first call. */
  constructor(core: ObjectCore) {
    super()
    this.#core = core
  }

  /** After recents or edits of them have been stored. */
  notifyChanged(): void {
    this.#logger.fine('recent manager notify changed')
    this.notifyListeners()
  }

  /** Each list first comes with its beginning, when that is there before the rest, and then whole. */
  getRecentlyPlayed({ n = 50 } = {}): Observable<Recent[]> {
    return this.#getRecents({ count: n, ...played })
  }

  getRecentlyAdded(): Observable<Recent[]> {
    return this.#getRecents({ count: 50, types: ['add_to_library'], objectTypes: ['album'] })
  }

  getRecentSearches(): Observable<Recent[]> {
    return this.#getRecents({ count: 10, types: ['search'] })
  }

  recordTextSearch(text: string): void {
    this.#logger.fine(`recordTextSearch(${text})`)
    this.#recordSearch('text', recentSearchId, { text })
  }

  /** The user has chosen this among what a search found. */
  recordInstantSearchResult(objectType: RecentMutationObjectType, objectId: string): void {
    this.#logger.fine(`recordTextSearch(${objectType}, ${objectId})`)
    this.#recordSearch(objectType, objectId)
  }

  deleteRecent(recent: Recent): void {
    this.#logger.fine(`deleteRecent(${recent.recentId})`)
    const { store } = this.#core
    // Only edits that record a recent are dropped. One that adds an album to the library shows up
    // here too, but has to stay, or deleting the recent would undo the adding.
    const untold = this.#pendingRecents().filter(
      ({ edit, recent: other }) => edit.mutationType === 'recent' && isSameRecent(other, recent),
    )
    store.box(PendingMutation).removeMany(untold.map(({ edit }) => edit.id))
    recordMutation(this.#core, deletionOf(recent, selectedProfileId(this.#core)))
    // Comes last, so that listeners who read the list on this news find both the removal and the
    // deletion.
    this.notifyChanged()
  }

  /** For developers. */
  get pendingDeleteIdsForDebug(): ReadonlySet<string> {
    // A set, so an id that was deleted twice counts once here but twice in the count below.
    return new Set(this.#deletions().values('objectId'))
  }

  get pendingDeletesCountForDebug(): number {
    return this.#deletions().count()
  }

  get pendingRecentsCountForDebug(): number {
    // Leaves out edits that couldn't be turned into recents.
    return this.#pendingRecents().length
  }

  get pendingTypeBreakdownForDebug(): ReadonlyMap<MutationType, number> {
    const ofTypes = Map.groupBy(this.#pendingRecents(), ({ edit }) => edit.mutationType)
    return new Map([...ofTypes].map(([type, recents]) => [type, recents.length]))
  }

  #recordSearch(objectType: RecentMutationObjectType, objectId: string, details = {}): void {
    const profileId = selectedProfileId(this.#core)
    recordRecent(this.#core, { type: 'search', objectType, objectId, profileId, ...details })
  }

  #pendingRecents(): PendingRecent[] {
    const { store } = this.#core
    const edits = store
      .box(PendingMutation)
      .query(anyOf({ dbMutationType: 'recent' }, { dbMutationType: 'addToLibrary', objectType: 'album' }))
      .find()
    return edits.flatMap(edit => {
      try {
        return [{ edit, recent: recentFromMutation(edit, store) }]
      } catch (error) {
        // One bad edit, such as one for a tag that is no longer stored, must not cost the whole
        // list. It is only left out here; the edit itself stays in the store.
        this.#logger.fine(`failed to load pending recent: ${error}`)
        return []
      }
    })
  }

  /**
   * Returned without being run, so that each caller can fetch, count or take single values.
   */
  #deletions(): Query<PendingMutation> {
    return this.#core.store.box(PendingMutation).query({ dbMutationType: 'deleteRecent' })
  }

  /** The newest first; stored ones are read when they are reached. */
  #candidates(types: readonly string[], profileId: string | undefined): (() => Recent | undefined)[] {
    // Waiting edits are taken whatever their type and profile; `#walk` has to sift them.
    const pending = this.#pendingRecents().map(({ recent }) => ({
      time: timeFrom(recent.time),
      read: () => recent,
    }))
    // A row that can't be parsed reads as undefined, which `#walk` passes over. Parsing waits
    // until then, so a long history costs only as much as the list needs.
    const stored = this.#core.store
      .box(RecentData)
      .query(allOf({ type: oneOf(types) }, anyOf({ profileId: undefined }, { profileId })))
      .find()
      .map(({ time, recent }) => ({ time, read: () => Recent.safeParse(recent).data }))
    this.#logger.fine(`     walked ${stored.length} recents`)
    // The sort is stable and the waiting ones stand first, so at equal times they win over stored
    // ones.
    return [...pending, ...stored].sort((a, b) => b.time - a.time).map(({ read }) => read)
  }

  #getRecents(wanted: Wanted): Observable<Recent[]> {
    // Nothing is read before somebody subscribes. Unsubscribing closes the subscriber, which ends
    // `#list` before its next round.
    return new Observable(subscriber => {
      this.#list(wanted, subscriber).then(
        () => subscriber.complete(),
        error => subscriber.error(error),
      )
    })
  }

  /**
   * Works in rounds, each taking from the walk as many as are still missing. If 3 of the first 50
   * can't be played, the second round takes 3 more, until the list is full or the walk is at its
   * end.
   */
  async #list(wanted: Wanted, subscriber: Subscriber<Recent[]>): Promise<void> {
    const { count, types, objectTypes = [] } = wanted
    this.#logger.fine(`getting recents for types=${types.join(',')} objectTypes=${objectTypes.join(',')}`)
    const walk = this.#walk(wanted)
    const recents: Recent[] = []
    while (recents.length < count && !subscriber.closed) {
      // A generator that has ended goes on answering undefined, which the filter drops.
      const reached = Array.from({ length: count - recents.length }, () => walk.next().value).filter(
        recent => recent !== undefined,
      )
      if (reached.length === 0) break
      // The server may have to be asked about each album, and may be away: that is waited for once.
      const checks = reached.map(({ album }) => !album || this.#canBePlayed(album.albumId))
      // Awaits the answers in the order of the walk, so the list stays sorted however they arrive.
      const collect = async () => {
        for (const [index, recent] of reached.entries()) {
          if (!(await checks[index])) continue
          recents.push(recent)
          // The list only grows, so this happens once at most. A copy is sent because the array is
          // still being added to. A list that ends with exactly four is sent twice.
          if (recents.length === firstCount) subscriber.next([...recents])
        }
      }
      // The checks are passed along too, so that one that fails while an earlier one is still
      // awaited is handled at once, not left as an unhandled rejection.
      await Promise.all([collect(), ...checks])
    }
    // Sent even when empty, so a subscriber that stays gets at least one list.
    subscriber.next(recents)
  }

  /** Each thing once, whether or not it can be played. */
  *#walk({ types, objectTypes }: Wanted): Generator<Recent, undefined> {
    // Read when the first recent is asked for, and then kept for the whole walk.
    const profileId = this.#core.profileManager.selectedProfile?.profileId
    const deletions = this.#deletions().find().map(isDeletedBy)
    const seen = new Set<string>()
    for (const read of this.#candidates(types, profileId)) {
      const recent = read()
      // The type is checked again because waiting edits weren't selected by it.
      if (!recent || !types.includes(recent.type) || deletions.some(isDeleted => isDeleted(recent))) continue
      if (recent.profileId !== undefined && recent.profileId !== profileId) continue
      const objectType = recentObjectType(recent)
      // Compared with false because the answer is undefined when no object types are given, and
      // then anything passes.
      if (!objectType || objectTypes?.includes(objectType) === false) continue
      const keys = dedupeKeys(recent)
      if (keys.some(key => seen.has(key))) continue
      // Noted before the test below, so a recent that isn't listed in the end still hides older
      // ones with the same key.
      for (const key of keys) seen.add(key)
      const { album, track, playlist } = recent
      // A track with neither album nor playlist is left out.
      if (album || !track || playlist) yield recent
    }
  }

  /** An album that nobody knows gets the benefit of the doubt. */
  async #canBePlayed(albumId: string): Promise<boolean> {
    // A failure here isn't caught and ends the whole list with an error.
    const album = await this.#core.objects.readObject('album', albumId, { fetchOnDemand: true })
    return album?.isAvailableForPlayback ?? true
  }
}

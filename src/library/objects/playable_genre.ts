/*
 * Wraps a genre record as a playable library object whose id is the genre's name. The localized
 * name is for display and recents only, and takes no part in the identity.
 */
import { Playable } from '#src/library/play_requests/playable.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { ObjectCore } from './object_core.ts'
import { ObjectWithCore } from './object_with_core.ts'

/** A genre whose radio can be played. */
export class PlayableGenre extends Playable(ObjectWithCore) {
  readonly genre: Genre

  constructor(core: ObjectCore, genre: Genre) {
    super(core)
    this.genre = genre
  }

  override get objectId(): string {
    return this.genre.name
  }

  override get objectType() {
    return 'genre' as const
  }

  protected override get recentDetails() {
    return { localizedName: this.genre.localizedName }
  }

  override toString(): string {
    // A genre without a localized name is written as localizedName:"null".
    return `PlayableGenre[objectId:"${this.objectId}",localizedName:"${this.genre.localizedName ?? null}"]`
  }
}

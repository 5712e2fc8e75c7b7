/*
 * Wraps a mix record as a playable library object with the record's mixId as its id; the mix
 * procedure makes a new one for each request.
 */
import { Playable } from '#src/library/play_requests/playable.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { ObjectCore } from './object_core.ts'
import { ObjectWithCore } from './object_with_core.ts'

export class PlayableMix extends Playable(ObjectWithCore) {
  readonly mix: Mix

  constructor(core: ObjectCore, mix: Mix) {
    super(core)
    this.mix = mix
  }

  override get objectId(): string {
    return this.mix.mixId
  }

  override get objectType() {
    return 'playableMix' as const
  }
}

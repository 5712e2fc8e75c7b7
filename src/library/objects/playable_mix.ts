import { Playable } from '#src/library/play_requests/playable.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { PlayOptions } from './behaviours.ts'
import type { ObjectCore } from './object_core.ts'
import { ObjectWithCore } from './object_with_core.ts'
import type { Track } from './track.ts'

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

  /** All of its tracks, also those that the user has banned. */
  override play(action: PlayAction, tracks: readonly Track[], { voiceAssistant }: PlayOptions = {}): void {
    const offered = tracks.map(track => ({ track }))
    this.core.transport.playTracks(this.objectId, action, this.objectType, offered, {
      mixId: this.objectId,
      playActionAgent: voiceAssistant ? 'voiceAssistant' : 'user',
    })
  }
}

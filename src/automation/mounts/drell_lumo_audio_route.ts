import type { ValueNotifier } from '#common/change_notifier.ts'
import { drellLumoNullOutputOverride } from '#src/engine/null_output_override.ts'
import type { VOSKNullOutput } from '#src/engine/vosk_null_output.ts'
import type { DrellLumoRouteMount, Routes } from '../server/route.ts'

/**
 * For laboratories whose phones are to play without a loudspeaker: what is asked of their route sets the null output, which
 * ends with the server. The application itself has no such route.
 */
export abstract class DrellLumoAudioRoute implements DrellLumoRouteMount {
  abstract readonly prefix: string
  abstract readonly routes: Routes
  protected readonly nullOutput: ValueNotifier<VOSKNullOutput | undefined>

  constructor(nullOutput = drellLumoNullOutputOverride) {
    this.nullOutput = nullOutput
  }

  /** The music goes to the phone's own output again. */
  dropNullOutput(): void {
    this.nullOutput.value = undefined
  }

  stop(): void {
    this.dropNullOutput()
  }
}

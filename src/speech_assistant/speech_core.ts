import type { CarLibraryCore } from '#src/car_library/car_library_core.ts'
import type { Transport } from '#src/transport/transport.ts'

/** What the assistant needs of the `Core`. */
export interface SpeechCore extends CarLibraryCore {
  readonly transport: Transport
}

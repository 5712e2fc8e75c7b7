import { delay } from '#common/clock.ts'
import type { PlayOutcome } from '#src/library/kinds/play.ts'
import { type PlayWish, playFromLibrary } from '#src/library/kinds/play_from_library.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Transport } from '#src/transport/transport.ts'

/** Milliseconds between the end of one radio and the next. */
const restOfRadio = 750

/** Plays what somebody asks for in an Android car or by voice, whatever is still on its way into the queue. */
export function playByName(
  core: ObjectCore & { readonly transport: Pick<Transport, 'tarnRadio'> },
  wish: PlayWish,
): Promise<PlayOutcome> {
  const beforeRadio = () => {
    core.transport.tarnRadio.endSession({ byUser: true })
    return delay(restOfRadio)
  }
  return playFromLibrary(core, { ...wish, breaksIn: true, beforeRadio })
}

import { di } from '#common/service_locator.ts'
import type { ContinueListeningSurface } from '#src/continue_listening/continue_listening_actions.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import { ContinueListeningText } from '#src/continue_listening/continue_listening_text.ts'
import { continueTileImageId } from '#src/continue_listening/continue_tile_picture.ts'
import { S } from '#src/l10n/s.ts'

/** The offer to go on with what was heard elsewhere, as a car words it. */
export interface ContinueOffer {
  readonly title: string
  readonly subtitle: string
  readonly imageId: string
}

/** None while there is nothing to offer. Whoever asks shows it. */
export function continueOffer(surface: ContinueListeningSurface): ContinueOffer | undefined {
  const offers = di.get(ContinueListeningCubit)
  const { session } = offers.state
  if (!session) return undefined
  offers.reportShown(session, surface)
  const s = S.current
  return {
    title: s.continueListening,
    subtitle: ContinueListeningText.musicLine(session, s),
    imageId: continueTileImageId(session),
  }
}

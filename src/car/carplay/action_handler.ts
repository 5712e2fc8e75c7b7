/*
 * Turns a tap in the car into a call on the transport, and its outcome into a result for the car.
 * Toggles carry no wanted value, so the new one is derived from the transport's current state.
 * Whatever is thrown on the way is logged and becomes a failed result, so the caller needs no
 * error handling of its own.
 */
import type { ActionRef, ActionResult, RepeatMode } from '#platform/car/carplay_api.ts'
import { S } from '#src/l10n/s.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { TransportSource } from './facades.ts'

const nextRepeatMode: Readonly<Record<RepeatMode, RepeatMode>> = { off: 'all', all: 'one', one: 'off' }

async function act(
  transport: TransportSource,
  { kind, playTarget }: ActionRef,
  signal: AbortSignal,
): Promise<void> {
  // Read at each tap: with `repeatMode` 'all', for example, the next mode is 'one', and after that
  // 'off'.
  const { shuffleMode, repeatMode, favorite, radioMode } = transport.current
  // Without a target, 'playItem' falls through to the error below. An unavailable favorite does
  // nothing and still counts as done.
  if (kind === 'playItem' && playTarget) await transport.play(playTarget, signal)
  else if (kind === 'toggleShuffle') transport.setShuffle(shuffleMode === 'off')
  else if (kind === 'cycleRepeat') transport.setRepeatMode(nextRepeatMode[repeatMode])
  else if (kind === 'toggleRadio') transport.setRadio(radioMode === 'off')
  else if (kind !== 'toggleFavorite') throw new Error(`the car can't ask for that: ${kind}`)
  else if (favorite !== 'unavailable') transport.setFavorite(favorite === 'notFavorite')
}

/** Does what the driver has tapped on, as long as he is there. */
export async function executeAction(
  transport: TransportSource,
  action: ActionRef,
  signal: AbortSignal,
): Promise<ActionResult> {
  try {
    await act(transport, action, signal)
    return { ok: true }
  } catch (error) {
    const { kind, playTarget } = action
    const what = playTarget
      ? `play failed target=${playTarget.behavior} shuffle=${playTarget.shuffle}`
      : `${kind} failed`
    Loggers.carPlayV2.warning(`action: ${what} err=${error}`, error, stackOf(error))
    return { ok: false, errorMessage: S.current.somethingWentWrong }
  }
}

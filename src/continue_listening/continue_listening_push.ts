/*
 * Turns a push message into a refresh by two ways. In the foreground the message stream is
 * filtered directly; a background handler runs apart from the main thread and reaches it through a
 * port registered under a shared name.
 */
import type { Observable } from 'rxjs'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import type { PushMessage } from '#platform/push_messages/push_messages.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { ReceivePort } from '#platform/threads/port.ts'
import { portNames } from '#platform/threads/port_names.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'

const portName = 'continue_listening_push'

/** Something else can be continued now. */
export const isContinueListeningPush = ({ data }: PushMessage): boolean =>
  data['type'] === 'continue_listening_changed'

/** Passes it on to the main thread, if the application runs there. */
const continueListeningBackgroundPush = threadFunction(
  import.meta.url,
  'continueListeningBackgroundPush',
  (message: PushMessage) => {
    // The signal alone is enough, as the receiver reads afresh. Without a registered port the push
    // is dropped.
    if (isContinueListeningPush(message)) portNames.lookUp(portName)?.send(undefined)
  },
)

/** Now, or as soon as it is enabled. */
export function registerContinueListeningBackgroundPush(
  disposer: CoreDisposer,
  isEnabled: () => boolean,
): void {
  const register = () => {
    if (isEnabled()) phone.pushMessages.handleInBackground(continueListeningBackgroundPush)
  }
  register()
  // `isEnabled` may say no at first, so it is asked again at each update.
  disposer.busHandler('bits.updated', register)
}

export function listenForContinueListeningPushes(
  disposer: CoreDisposer,
  foregroundMessages: Observable<PushMessage>,
  refresh: () => Promise<unknown>,
): void {
  const refreshSoon = () => unawaited(refresh(), 'looking for something to go on with')
  const inbox = new ReceivePort()
  // Takes away what an earlier start left under the name, so that the lookup leads to this inbox.
  portNames.remove(portName)
  portNames.register(portName, inbox.port)
  disposer.subscription({ unsubscribe: () => inbox.close() })
  inbox.listen(refreshSoon)
  disposer.subscription(
    foregroundMessages.subscribe(message => {
      if (isContinueListeningPush(message)) refreshSoon()
    }),
  )
}

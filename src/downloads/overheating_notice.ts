/*
 * Shows a local notification that downloads are paused because the phone is too hot. The showing
 * is wrapped as a thread function, so a caller on another thread has it run on the main one.
 */
import { callThread } from '#platform/threads/call.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { isMainThread, mainThread } from '#platform/threads/shared_memory.ts'
import { S } from '#src/l10n/s.ts'
import { LocalNotificationService } from './local_notification_service.ts'

const showHere = threadFunction(import.meta.url, 'showHere', () =>
  LocalNotificationService.instance.showSimpleNotification({
    title: S.current.phoneIsTooHot,
    body: S.current.downloadsPaused,
    payload: 'downloadsHavePausedDueToOverheating',
  }),
)

/** Texts are to be had in the main thread only. */
export async function tellOfOverheating(): Promise<void> {
  await (isMainThread ? showHere.run() : callThread(mainThread, showHere))
}

import { threadFunction } from '#platform/threads/codec.ts'
import { PendingMessageAction } from '#src/database/pending_message_action.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { ConnectivityMessagingService } from './connectivity_messaging_service.ts'

/** For the task runner: tells the messaging service what the user did to messages. What it doesn't take waits on. */
export const handlePendingMessageActions = threadFunction(
  import.meta.url,
  'handlePendingMessageActions',
  async (context: TaskContext): Promise<void> => {
    const { store, logger } = context
    const box = store.box(PendingMessageAction)
    const actions = box.getAll()
    if (actions.length === 0) return logger.info('no pending message actions to process')
    logger.info(`Processing ${actions.length} pending message actions`)
    const { connectivity } = context
    const messaging = new ConnectivityMessagingService({
      cloudEndpoints: connectivity.cloudEndpoints,
      send: (...call: Parameters<typeof connectivity.send>) => connectivity.send(...call),
    })
    for (const { id, type, messageId, userId, status } of actions) {
      if (type === 'engagement') {
        if (await messaging.registerEngagement(messageId, status!, userId)) box.remove(id)
      } else if (await messaging.deleteMessage(messageId, userId)) {
        // Of a message that is gone the service takes nothing more.
        box.removeMany(actions.filter(action => action.messageId === messageId).map(action => action.id))
      }
    }
  },
)

/*
 * Queues what has yet to be told to the messaging service. The two static methods make an action
 * and put it into the box in one go, one for deletions and one for engagements, and only the
 * latter requires a status. The `db` accessors turn type and status into text and back.
 */
import type { Box } from '#platform/object_store/box.ts'
import { MessageStatus } from '#src/records/message_records.ts'
import { entity, fill, type Given, integer, optional, text } from './entity.ts'

/** What the user did to a message and the messaging service hasn't heard of yet. */
export class PendingMessageAction {
  id = 0
  userId = ''
  messageId = ''
  type!: 'deletion' | 'engagement'
  /** For an engagement: what the message became. */
  status: MessageStatus | undefined

  constructor(fields?: Given<PendingMessageAction, 'userId' | 'messageId' | 'type'>) {
    fill(this, fields)
  }

  static deletionAction(
    box: Box<PendingMessageAction>,
    ids: { messageId: string; userId: string },
  ): PendingMessageAction {
    const action = new PendingMessageAction({ ...ids, type: 'deletion' })
    // Stored before it is returned, so the caller needn't put it again.
    box.put(action)
    return action
  }

  static engagementAction(
    box: Box<PendingMessageAction>,
    fields: { messageId: string; userId: string; status: MessageStatus },
  ): PendingMessageAction {
    // The type comes after the spread and so wins over a `type` that the passed object might
    // carry.
    const action = new PendingMessageAction({ ...fields, type: 'engagement' })
    box.put(action)
    return action
  }

  get dbType(): string {
    return this.type
  }
  set dbType(name: string) {
    // No name is refused here: `engagement` stays, and whatever else is stored is read as a
    // deletion.
    this.type = name === 'engagement' ? name : 'deletion'
  }

  get dbStatus(): string | undefined {
    return this.status
  }
  set dbStatus(name: string | undefined) {
    // Stricter than the type: an unknown status throws, and only undefined means none.
    this.status = name === undefined ? undefined : MessageStatus.parse(name)
  }
}

export const pendingMessageActionEntity = entity(
  import.meta.url,
  PendingMessageAction,
  41,
  '4810404762043440967',
  [
    integer('id', 1, '3029692352065052374'),
    text('userId', 2, '4465213988864804678'),
    text('messageId', 3, '1549176587515071990'),
    text('dbType', 4, '452763516932959109'),
    text('dbStatus', 5, '3628136869025841941', optional),
  ],
)

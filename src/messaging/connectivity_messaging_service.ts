import * as z from 'zod'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { inPath } from '#src/connectivity/services/content_calls.ts'
import { type CloudSource, SignedCalls } from '#src/connectivity/signed_calls.ts'
import type { Message } from '#src/database/message.ts'
import type { Device } from '#src/messaging/device.ts'
import { MessageJson } from '#src/messaging/message_json.ts'
import type { MessageStatus } from '#src/records/message_records.ts'

/** Only a list that can be read as a whole tells which messages are gone. One may come twice. */
const Messages = z
  .object({ messages: z.array(MessageJson) })
  .transform(({ messages }) => [...new Map(messages.map(message => [message.id, message])).values()])

const pathOf = (userId: string, messageId: string) => `/messages/${inPath(userId)}/${inPath(messageId)}`

/** The maker's service that has messages for the users. Nothing here fails. */
export class ConnectivityMessagingService {
  readonly #calls: SignedCalls

  constructor(source: CloudSource) {
    this.#calls = new SignedCalls(source, 'messagingService', 'messaging')
  }

  fetchMessages(userId: string): Promise<ApiResponse<Message[]>> {
    return this.#calls.ask({ method: 'get', path: `/messages/${inPath(userId)}` }, Messages)
  }

  deleteMessage(messageId: string, userId: string): Promise<boolean> {
    return this.#calls.succeeds({ method: 'delete', path: pathOf(userId, messageId) })
  }

  /** Tells what has become of a message on this phone. */
  registerEngagement(messageId: string, status: MessageStatus, userId: string): Promise<boolean> {
    return this.#calls.succeeds({ method: 'post', path: `${pathOf(userId, messageId)}/${status}` })
  }

  /** From now on the phone gets push messages. */
  registerDevice(device: Device): Promise<boolean> {
    return this.#calls.succeeds({ method: 'post', path: '/devices/', value: device })
  }
}

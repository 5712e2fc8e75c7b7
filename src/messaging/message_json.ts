/*
 * Reads the service's JSON into `Message` objects that the store can keep, and writes them back.
 */
import * as z from 'zod'
import { isoTime } from '#common/iso_time.ts'
import { jsonObject, listOf, orNone } from '#common/json_records.ts'
import { Message } from '#src/database/message.ts'
import { MessageStatus, MessageType, Rule, Template } from '#src/records/message_records.ts'

const WrittenMessage = z.object({
  id: z.string(),
  type: MessageType,
  userId: z.string(),
  template: Template,
  userData: orNone(jsonObject),
  createdAt: isoTime,
  expiresAt: orNone(isoTime),
  tags: listOf(z.string()),
  status: orNone(MessageStatus),
  rules: orNone(Rule),
})

/** A message as the messaging service describes it. */
export const MessageJson = z.codec(WrittenMessage, z.instanceof(Message), {
  // The schema has run by now, so `createdAt` arrives as a date, not as text.
  decode: fields => new Message(fields),
  // The message has the schema's fields itself.
  encode: message => message,
})

/*
 * Holds messages together with their conversion to and from the store. Type, template, user data,
 * status and rules are kept as text, and their `db` setters run them through the record schemas
 * again on loading. Dates and tags are stored directly. Optional parts stay undefined both ways,
 * so a missing value isn't confused with an empty one.
 */
import { fromJsonText, type JsonObject, jsonObject, orNone, toJsonText } from '#common/json_records.ts'
import { MessageStatus, MessageType, Rule, Template } from '#src/records/message_records.ts'
import { date, entity, fill, type Given, integer, naturalKey, optional, text, texts } from './entity.ts'

/** A message from the maker that the application shows. */
export class Message {
  /**
   * The store's own number; the service's `id` below is text and serves as the natural key.
   */
  storeId = 0
  /** The messaging service's id. */
  id = ''
  userId = ''
  /**
   * Neither this nor `template` has a starting value. A message made without fields lacks both
   * until they are set, and `dbTemplate` mustn't be read before that.
   */
  type!: MessageType
  template!: Template
  createdAt = new Date(0)
  expiresAt: Date | undefined
  tags: string[] = []
  status: MessageStatus | undefined
  userData: JsonObject | undefined
  /** On which devices it shows; none: on all. */
  rules: Rule | undefined

  constructor(fields?: Given<Message, 'id' | 'userId' | 'type' | 'template' | 'createdAt'>) {
    fill(this, fields)
  }

  get dbType(): string {
    return this.type
  }
  set dbType(name: string) {
    this.type = MessageType.parse(name)
  }

  get dbTemplate(): string {
    return toJsonText(Template, this.template)
  }
  set dbTemplate(text: string) {
    this.template = fromJsonText(Template, text)
  }

  get dbUserData(): string | undefined {
    // Only undefined is passed on as none: an empty object is truthy and is stored as `{}`.
    return this.userData && JSON.stringify(this.userData)
  }
  set dbUserData(text: string | undefined) {
    this.userData = text === undefined ? undefined : fromJsonText(orNone(jsonObject), text)
  }

  get dbStatus(): string | undefined {
    return this.status
  }
  /**
   * A missing status is let through before parsing, while a name that isn't a known status throws.
   */
  set dbStatus(name: string | undefined) {
    this.status = name === undefined ? undefined : MessageStatus.parse(name)
  }

  get dbRules(): string | undefined {
    return this.rules && toJsonText(Rule, this.rules)
  }
  set dbRules(text: string | undefined) {
    this.rules = text === undefined ? undefined : fromJsonText(Rule, text)
  }
}

export const messageEntity = entity(import.meta.url, Message, 40, '1455206272271547313', [
  integer('storeId', 1, '9060462869048920189'),
  text('id', 2, '2937906063870343464', naturalKey(59, '59937338537625229')),
  text('userId', 3, '738495795986526138'),
  date('createdAt', 4, '6864817364934318696'),
  date('expiresAt', 5, '3342409995896104931', optional),
  texts('tags', 6, '6823378962194047679'),
  text('dbType', 7, '9101487855510001143'),
  text('dbTemplate', 8, '8637457403629970009'),
  text('dbUserData', 9, '8562537838085982922', optional),
  text('dbStatus', 11, '2028493458647939926', optional),
  text('dbRules', 12, '4346710560303937534', optional),
])

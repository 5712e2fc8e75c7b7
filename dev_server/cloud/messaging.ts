/*
 * Keeps the messages for each user and the phones registered for push, and serves both to
 * signed-in callers. Handlers first compare the session's user with the one named in the request,
 * then read or edit the stored state. Edits happen in place on objects that the store holds, so
 * each has to be followed by `changed`.
 */
import { z } from 'zod'
import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import { json, missing, nothing, Refusal } from '../http/answers.ts'
import type { Settings } from '../settings.ts'
import { Stored } from '../stored.ts'
import { openTo } from './guards.ts'

/**
 * Loose, so that fields not named here, such as the `tags` of the welcome message, survive
 * parsing.
 */
const messageSchema = z.looseObject({
  id: z.string(),
  type: z.enum(['inbox', 'hero']),
  userId: z.string(),
  template: z.looseObject({ title: z.string(), body: z.string() }),
  createdAt: z.string(),
  status: z.enum(['delivered', 'seen', 'engaged']).optional(),
})
export type Message = z.infer<typeof messageSchema>

const deviceSchema = z.object({
  id: z.string(),
  token: z.string(),
  userId: z.string(),
  tarnPlatform: z.string(),
  tarnVersion: z.string(),
  tarnProduct: z.string(),
  language: z.string(),
})

const stateSchema = z.object({
  messages: z.array(messageSchema),
  devices: z.record(z.string(), deviceSchema),
})

/**
 * The time is written with a comma before the milliseconds, as in 2026-01-02T03:04:05,000Z.
 */
const welcome = (userId: string): Message => ({
  id: random.uuid(),
  type: 'inbox',
  userId,
  template: {
    title: 'Welcome to the demo library',
    body: 'Twenty-six albums that nobody else has heard. Start with The Net Loft.',
  },
  createdAt: new Date(clock.now()).toISOString().replace('.', ','),
  tags: [],
})

/** What the maker has to say to its users, and the phones that take push messages. */
export class Messages {
  readonly #stored: Stored<z.infer<typeof stateSchema>>

  constructor({ folder, accounts }: Settings) {
    // The starting state holds one welcome message for each account and no devices.
    this.#stored = new Stored(folder, 'messages', stateSchema, () => ({
      messages: accounts.map(({ userId }) => welcome(userId)),
      devices: {},
    }))
  }

  get devices() {
    return this.#stored.value.devices
  }

  of(userId: string): Message[] {
    // The array is new but the messages in it are the stored ones, so a status set on one of them
    // reaches the store.
    return this.#stored.value.messages.filter(message => message.userId === userId)
  }

  add(message: Message): void {
    this.#stored.value.messages.push(message)
    this.#stored.changed()
  }

  remove(message: Message): void {
    const { messages } = this.#stored.value
    // `indexOf` compares by identity: pass a message that `of` returned, not a copy.
    messages.splice(messages.indexOf(message), 1)
    this.#stored.changed()
  }

  /** To all phones of the user; those that are off miss it. */
  push(userId: string | undefined, data: Record<string, string>): void {
    for (const device of Object.values(this.devices)) {
      // Besides the user, the token must be an http address on this machine's loopback, since it
      // is used as the address to post to. An undefined `userId` matches no device.
      if (device.userId !== userId || !device.token.startsWith('http://127.0.0.1:')) continue
      // Not awaited, and a failed delivery is dropped, so the caller neither waits nor fails.
      fetch(device.token, { method: 'POST', body: JSON.stringify({ data }) }).catch(() => {})
    }
  }

  /**
   * For handlers that edited a message or `devices` directly.
   */
  changed(): void {
    this.#stored.changed()
  }

  flush(): void {
    this.#stored.flush()
  }
}

const sameUser = (userId: string | undefined, asked: string | undefined) => {
  if (userId !== asked) throw new Refusal(403, 'These messages belong to somebody else')
}

export const messagingRoutes = [
  openTo.sessions.get('/2/api/messages/:userId', ({ home, params: { userId = '' }, ...call }) => {
    // The path's `userId` has taken the plain name here, so the session's user is read from the
    // remaining `call`.
    sameUser(call.userId, userId)
    return json({ messages: home.messages.of(userId) })
  }),
  openTo.sessions.raw('POST', '/2/api/messages/:userId/:messageId/:status', ({ home, params, userId }) => {
    sameUser(userId, params.userId)
    const message = home.messages.of(userId ?? '').find(({ id }) => id === params.messageId)
    const status = messageSchema.shape.status.safeParse(params.status)
    if (!message || !status.success) throw missing('such message or status')
    message.status = status.data
    home.messages.changed()
    return nothing(204)
  }),
  openTo.sessions.delete('/2/api/messages/:userId/:messageId', ({ home, params, userId }) => {
    sameUser(userId, params.userId)
    const message = home.messages.of(userId ?? '').find(({ id }) => id === params.messageId)
    // Deleting a message that is already gone also answers 204, so a repeated request does no
    // harm.
    if (message) home.messages.remove(message)
    return nothing(204)
  }),
  openTo.sessions.post('/2/api/devices/', deviceSchema, ({ home, body, userId }) => {
    sameUser(userId, body.userId)
    // Stored by device id: registering the same phone again replaces its token and language.
    home.messages.devices[body.id] = body
    home.messages.changed()
    return nothing(204)
  }),
]

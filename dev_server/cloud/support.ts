/*
 * Takes in support uploads and failure reports, and keeps a socket to each subscribed phone over
 * which commands are sent. An upload starts with a slot, whose address the phone then uses to send
 * name, size and content in separate calls. Everything is held in memory, in the public
 * collections of `Support`.
 */
import { type WebSocket, WebSocketServer } from 'ws'
import { z } from 'zod'
import { random } from '#common/random.ts'
import { json, missing, nothing, Refusal } from '../http/answers.ts'
import { openTo } from './guards.ts'

/**
 * Starts empty; each field is filled by its own request, and no order among them is enforced.
 */
export interface Upload {
  filename?: string
  size?: number
  content?: Uint8Array
}

const frame = z.discriminatedUnion('type', [
  z.object({ type: z.literal('subscribe'), data: z.object({ deviceId: z.string() }) }),
  z.object({ type: z.literal('ackMessage'), data: z.object({ messageId: z.string() }) }),
])

/** Support packages, the reports of failures, and the connection by which support asks a phone for its logs. */
export class Support {
  /** Upload slots by their id. */
  readonly uploads = new Map<string, Upload>()
  readonly reports: { path: string; report: unknown }[] = []
  readonly registeredDevices: unknown[] = []
  readonly acknowledged: string[] = []
  /**
   * Without a server of its own: whoever owns the http server has to pass the upgrade requests on.
   */
  readonly sockets = new WebSocketServer({ noServer: true })
  /**
   * The latest subscribed socket by device id; one socket may stand under several ids.
   */
  readonly #phones = new Map<string, WebSocket>()

  constructor() {
    this.sockets.on('connection', socket => {
      // An "error" event without a listener would be thrown and could end the process.
      socket.on('error', () => socket.terminate())
      socket.on('message', text => {
        const { success, data } = frame.safeParse(parsed(String(text)))
        // 1008 is the close code for a policy violation. Text that is not JSON ends here too,
        // because `parsed` turns it into undefined.
        if (!success) return socket.close(1008)
        if (data.type === 'subscribe') this.#phones.set(data.data.deviceId, socket)
        else this.acknowledged.push(data.data.messageId)
      })
      socket.on('close', () => {
        // Compares sockets, not ids: when a phone has subscribed again over a new socket, the late
        // close of the old one must not remove the new entry.
        for (const [id, phone] of this.#phones) if (phone === socket) this.#phones.delete(id)
      })
    })
  }

  isConnected(deviceId: string): boolean {
    return this.#phones.has(deviceId)
  }

  newSlot(origin: string): string {
    const id = random.uuid()
    // The empty entry is what makes the id valid, as `slotOf` refuses ids that are not in the map.
    this.uploads.set(id, {})
    return `${origin}/support/uploads/${id}`
  }

  /** Sends a command to a phone and gives the id that the phone will acknowledge. */
  push(deviceId: string, body: { command: string; url?: string }): string {
    const phone = this.#phones.get(deviceId)
    if (!phone) throw missing('connected phone of this id')
    const messageId = random.uuid()
    phone.send(JSON.stringify({ type: 'message', data: { messageId, body } }))
    return messageId
  }
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

const slotOf = (support: Support, id = '') => {
  const upload = support.uploads.get(id)
  if (!upload) throw missing('upload slot of this id')
  return upload
}

const report = z.looseObject({})

export const supportRoutes = [
  openTo.sessions.raw('POST', '/2/lumo/support-upload', ({ home, request }) => {
    const token = request.headers['x-tarn-auth-token']
    // The login token is checked in addition to the session. A header may also be absent or a
    // list, hence the test for a string.
    if (typeof token !== 'string' || !home.accounts.accountOf(token)) {
      throw new Refusal(403, 'The login is not valid')
    }
    return json({ uploadUrl: home.support.newSlot(home.addresses.https) })
  }),
  openTo.anybody.raw('POST', '/support/uploads/:id', ({ home, params, query }) => {
    const upload = slotOf(home.support, params.id)
    const action = query.get('action')
    if (action === 'init') upload.filename = query.get('filename') ?? ''
    else if (action === 'starting') upload.size = Number(query.get('size'))
    else throw new Refusal(400, 'There is no such action')
    return nothing()
  }),
  openTo.anybody.raw('PUT', '/support/uploads/:id', ({ home, params, body }) => {
    slotOf(home.support, params.id).content = body
    return nothing()
  }),

  openTo.bugReporters.post('/api/bugs', report, ({ home, body }) => {
    home.support.reports.push({ path: '/api/bugs', report: body })
    return nothing()
  }),
  openTo.bugReporters.post('/api/performance', report, ({ home, body }) => {
    home.support.reports.push({ path: '/api/performance', report: body })
    return nothing()
  }),

  openTo.anybody.post('/1/register', z.looseObject({ device: z.unknown() }), ({ home, body }) => {
    home.support.registeredDevices.push(body)
    return nothing()
  }),
  openTo.anybody.get('/1/connect', ({ home }) =>
    json({ address: `${home.addresses.http.replace('http', 'ws')}/push`, reconnectDelayMs: 5000 }),
  ),
]

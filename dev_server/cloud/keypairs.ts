/*
 * Hands a phone the keys for sealed talk with one music server and keeps the server's share until
 * it expires. The route checks that the server exists, then `create` makes two key pairs, stores
 * one record and answers with each key sealed. Later `byId` finds that record by the id the phone
 * was given.
 */
import { z } from 'zod'
import { closeBox, newBoxKeys } from '#common/boxes.ts'
import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import { json, missing } from '../http/answers.ts'
import type { Keys } from '../settings.ts'
import { Stored } from '../stored.ts'
import { openTo } from './guards.ts'
import type { Secrets } from './secrets.ts'

const day = 24 * 60 * 60 * 1000

const keypairSchema = z.object({
  coreId: z.string(),
  userId: z.string(),
  /** Requests are sealed for this one. */
  transmit: z.object({ publicKey: z.string(), privateKey: z.string() }),
  /** Answers are sealed to this one; only the phone has the other half. */
  receiveKey: z.string(),
  end: z.number(),
})
export type ServerKeypair = z.infer<typeof keypairSchema>

/** The keys by which phones and music servers talk to each other. */
export class Keypairs {
  /** How long a new keypair holds; a test may shorten it. */
  length = 7 * day
  readonly #keys: Keys
  readonly #secrets: Secrets
  readonly #stored: Stored<Record<string, ServerKeypair>>

  constructor(folder: string | undefined, keys: Keys, secrets: Secrets) {
    this.#keys = keys
    this.#secrets = secrets
    this.#stored = new Stored(folder, 'keypairs', z.record(z.string(), keypairSchema), () => ({}))
  }

  byId(keypairId: string): ServerKeypair | undefined {
    const all = this.#stored.value
    // `hasOwn` keeps an id such as "constructor" from finding something inherited by the plain
    // object.
    const keypair = Object.hasOwn(all, keypairId) ? all[keypairId] : undefined
    return keypair && keypair.end > clock.now() ? keypair : undefined
  }

  /** From now on the servers refuse every keypair that was handed out so far. */
  revokeAll(): void {
    // Emptied in place, because the store holds this very object; `changed` then reports the edit.
    for (const id of Object.keys(this.#stored.value)) delete this.#stored.value[id]
    this.#stored.changed()
  }

  create(coreId: string, userId: string) {
    const transmit = newBoxKeys()
    const receive = newBoxKeys()
    const now = clock.now()
    const end = now + this.length
    const all = this.#stored.value
    // Expired records are cleared out here, when a new one is made; `byId` refuses them from the
    // moment `end` is reached.
    for (const [id, keypair] of Object.entries(all)) if (keypair.end < now) delete all[id]
    const keypairId = random.uuid()
    all[keypairId] = {
      coreId,
      userId,
      transmit: {
        publicKey: transmit.publicKey.toString('hex'),
        privateKey: transmit.secretKey.toString('hex'),
      },
      receiveKey: receive.publicKey.toString('hex'),
      end,
    }
    this.#stored.changed()
    const recipient = Buffer.from(this.#keys.keypairRecipient.publicKey, 'hex')
    const sender = Buffer.from(this.#keys.keypairSender.privateKey, 'hex')
    // Notes the key in hex, then seals its raw bytes with the recipient's public and the sender's
    // private key. The phone gets the public half of `transmit` and both halves of `receive`,
    // while the private half of `receive` is left out of the stored record.
    const sealed = (key: Buffer) => {
      this.#secrets.note(key.toString('hex'))
      return closeBox(key, recipient, sender).toString('hex')
    }
    // Drops dashes and colons but keeps the milliseconds: 2026-01-02T03:04:05.000Z becomes
    // 20260102T030405.000Z.
    const timeText = (time: number) => new Date(time).toISOString().replace(/[-:]/g, '')
    const validity = { validFrom: timeText(now), validTo: timeText(end) }
    return {
      keypairId,
      transmitKey: { publicKey: sealed(transmit.publicKey), ...validity },
      receiveKey: {
        publicKey: sealed(receive.publicKey),
        privateKey: sealed(receive.secretKey),
        ...validity,
      },
    }
  }

  flush(): void {
    this.#stored.flush()
  }
}

export const keypairRoutes = [
  openTo.sessions.get('/2/lumo/:coreId/keypair', ({ home, params: { coreId = '' }, userId = '' }) => {
    // Checked first, so that an unknown server leaves no keypair behind.
    if (!home.musicServers.some(server => server.coreId === coreId)) throw missing('server of this id')
    return json(home.keypairs.create(coreId, userId))
  }),
]

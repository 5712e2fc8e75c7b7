/*
 * Plays the phone's side of the protocol against a running `DevServer`. `signIn` must come first:
 * it trades a login token for an entitlement, which later cloud calls carry, and then fetches the
 * keypair that music server calls need. Cloud calls are signed but travel readable, whereas bodies
 * to the music server are sealed with the transmit key and its answers opened with the receive
 * key. `ask` expects one JSON answer, and `page` also takes answers that come in several parts.
 */
import { createHash } from 'node:crypto'
import { gunzipSync } from 'node:zlib'
import { authenticate, newBoxKeys, openBox, openSealed, seal } from '#common/boxes.ts'
import { clock } from '#common/clock.ts'
import type { DevServer } from '../start.ts'

interface OpenedKeypair {
  keypairId: string
  transmitKey: Buffer
  receiveKey: { publicKey: Buffer; privateKey: Buffer }
}

/**
 * `json` is undefined for a part whose content type isn't JSON; its type and id are still
 * reported.
 */
export interface OpenedFragment {
  type: string
  id?: string
  json: unknown
}

/**
 * Speaks to the development server as a phone does, with nothing of the application's own: what the application's
 * clients are tested against is tested with this one.
 */
export class TestPhone {
  readonly #server: DevServer
  /**
   * Empty until `signIn` has its grant, so the request for that grant goes out with nothing
   * between the two colons of its authorization header.
   */
  #entitlement = ''
  #keypair: OpenedKeypair | undefined

  constructor(server: DevServer) {
    this.#server = server
  }

  /** A signed call of the cloud. */
  async cloud(method: string, path: string, value?: unknown): Promise<Response> {
    const { CLOUD_CLIENT_ID, CLOUD_SIGNING_KEY } = this.#server.environment
    const body = value === undefined ? undefined : JSON.stringify(value)
    const type = body === undefined ? '' : 'application/json'
    const date = new Date(clock.now()).toUTCString()
    // Five lines in fixed order. A GET without a value still has all five: the SHA-1 of empty
    // text, and an empty line for the type. Body, date and path must be exactly what is sent,
    // query included, or the signature doesn't match.
    const text = [
      method,
      createHash('sha1')
        .update(body ?? '')
        .digest('hex'),
      type,
      date,
      path,
    ].join('\n')
    const signature = authenticate(text, Buffer.from(CLOUD_SIGNING_KEY, 'hex')).toString('base64')
    // Uses the http address even where the settings give the phone https, so no certificate has to
    // be accepted here.
    return fetch(this.#server.cloud.addresses.http + path, {
      method,
      body,
      headers: {
        ...(type && { 'content-type': type }),
        authorization: `TARNv1 ${CLOUD_CLIENT_ID}:${this.#entitlement}:${signature}`,
        'tarn-date': date,
      },
    })
  }

  /** Logs in without the sign-in page, takes a session and a keypair of the first music server. */
  async signIn(userId = this.#server.cloud.accounts.all[0]?.userId ?? ''): Promise<void> {
    const { token } = this.#server.cloud.accounts.logIn(userId)
    // Made anew for each sign-in: the cloud gets the public half, and the secret half opens the
    // entitlement below.
    const oneTime = newBoxKeys()
    const granted = await this.cloud('POST', '/1/auth/lumov2?format=json', {
      product: 'TarnLumo',
      mobileId: 'test-phone',
      token,
      userId,
      publicKey: oneTime.publicKey.toString('base64'),
    })
    const grant = (await granted.json()) as { mobileAppEntitlement: string; servicesEntitlement: string }
    const { ENTITLEMENT_SENDER_PUBLIC_KEY } = this.#server.environment
    const entitlement = openBox(
      Buffer.from(grant.mobileAppEntitlement, 'base64'),
      Buffer.from(ENTITLEMENT_SENDER_PUBLIC_KEY, 'hex'),
      oneTime.secretKey,
    )
    const { end } = JSON.parse(entitlement.toString()) as { end: number }
    // `end` is in seconds and the clock in milliseconds: 1800000000 becomes 1800000000000. Written
    // as a negated comparison, it also rejects an answer without `end`, since NaN is greater than
    // nothing.
    if (!(end * 1000 > clock.now())) throw new Error('The session has already ended')
    // Has to be set before `takeKeypair`, whose cloud call already carries it. The other
    // entitlement is only opened and checked.
    this.#entitlement = grant.servicesEntitlement
    await this.takeKeypair()
  }

  async takeKeypair(): Promise<void> {
    const answer = await this.cloud('GET', `/2/lumo/${this.#server.musicServer.coreId}/keypair`)
    const { keypairId, transmitKey, receiveKey } = (await answer.json()) as {
      keypairId: string
      transmitKey: { publicKey: string }
      receiveKey: { publicKey: string; privateKey: string }
    }
    const { KEYPAIR_SENDER_PUBLIC_KEY, KEYPAIR_RECIPIENT_SECRET_KEY } = this.#server.environment
    const sender = Buffer.from(KEYPAIR_SENDER_PUBLIC_KEY, 'hex')
    const recipient = Buffer.from(KEYPAIR_RECIPIENT_SECRET_KEY, 'hex')
    // Each key arrives as hex of a box of its own, from the cloud's sender key to the recipient
    // key in the phone's environment.
    const keyOf = (sealed: string) => openBox(Buffer.from(sealed, 'hex'), sender, recipient)
    this.#keypair = {
      keypairId,
      transmitKey: keyOf(transmitKey.publicKey),
      receiveKey: { publicKey: keyOf(receiveKey.publicKey), privateKey: keyOf(receiveKey.privateKey) },
    }
  }

  /** A sealed call of the music server. */
  async server(method: string, path: string, value?: unknown): Promise<Response> {
    const keypair = this.#keypair
    if (!keypair) throw new Error('Sign in first')
    const body = value === undefined ? undefined : Buffer.from(JSON.stringify(value))
    const [endpoint = ''] = this.#server.cloud.addresses.endpoints
    return fetch(endpoint + path.slice(1), {
      method,
      body: body && Buffer.from(seal(body, keypair.transmitKey)),
      headers: {
        ...(body && { 'content-type': 'application/json' }),
        'X-TarnMobile-Keypair-Id': keypair.keypairId,
      },
    })
  }

  /** Posts to the music server and opens its JSON answer. */
  async ask<T = unknown>(path: string, value: unknown): Promise<T> {
    return this.open<T>(await this.server('POST', path, value))
  }

  async open<T = unknown>(answer: Response): Promise<T> {
    return JSON.parse(Buffer.from(this.#unseal(await answer.bytes())).toString()) as T
  }

  /** Posts to the music server and opens every part of its answer. */
  async page(path: string, value: unknown): Promise<OpenedFragment[]> {
    const answer = await this.server('POST', path, value)
    const type = answer.headers.get('X-Tarnhaus-Fragment-Type')
    // A fragment type on the answer itself means that the whole body is one fragment. It is opened
    // as plain JSON, without the unzipping that parts need.
    if (type) {
      const id = answer.headers.get('X-Tarnhaus-Fragment-Id') ?? undefined
      return [{ type, id, json: await this.open(answer) }]
    }
    // Takes everything up to the end of the header, so the boundary has to be its last parameter
    // and unquoted.
    const boundary = /boundary=(.+)$/.exec(answer.headers.get('content-type') ?? '')?.[1]
    if (!answer.ok || !boundary) throw new Error(`${path} gave no page but ${answer.status}`)
    const body = Buffer.from(await answer.bytes())
    const fragments: OpenedFragment[] = []
    let start = body.indexOf(`--${boundary}`)
    while (true) {
      // The 4 covers the two dashes before the boundary and the two characters after it. With
      // boundary `abc` and `start` 0, headers begin at 7; characters 5 and 6 are a line break
      // before another part, or `--` after the last.
      const headersAt = start + boundary.length + 4
      if (body.subarray(headersAt - 2, headersAt).toString() === '--') return fragments
      const bodyAt = body.indexOf('\r\n\r\n', headersAt) + 4
      const next = body.indexOf(`\r\n--${boundary}`, bodyAt)
      // Without a further boundary the part may be incomplete, so the page fails as a whole and no
      // shortened list is returned.
      if (next < 0) throw new Error(`${path} broke off`)
      const headers = new Headers(
        body
          .subarray(headersAt, bodyAt - 4)
          .toString()
          .split('\r\n')
          .map(line => line.split(': ') as [string, string]),
      )
      const isJson = headers.get('content-type')?.startsWith('application/json')
      fragments.push({
        type: headers.get('X-Tarnhaus-Fragment-Type') ?? '',
        id: headers.get('X-Tarnhaus-Fragment-Id') ?? undefined,
        json: isJson
          ? JSON.parse(gunzipSync(this.#unseal(body.subarray(bodyAt, next))).toString())
          : undefined,
      })
      // Skips the line break, so that `start` again points at the dashes of a boundary, as in the
      // first round.
      start = next + 2
    }
  }

  #unseal(content: Uint8Array): Uint8Array {
    if (!this.#keypair) throw new Error('Sign in first')
    const { publicKey, privateKey } = this.#keypair.receiveKey
    return openSealed(content, publicKey, privateKey)
  }
}

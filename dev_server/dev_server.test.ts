/*
 * Runs the development server for real and talks to it over the network as a phone, a browser or a
 * control program would. Most tests share one server and one signed-in phone, so whatever they
 * change there has to be undone. Tests about restarts and wrong clocks start servers of their own
 * on a temporary folder, closing each before the next one opens it.
 */
import { createHash } from 'node:crypto'
import { mkdtemp, rm } from 'node:fs/promises'
import { Agent, request as httpsRequest } from 'node:https'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { idOf } from './library/library.ts'
import { type DevServer, startDevServer } from './start.ts'
import { TestPhone } from './testing/test_phone.ts'

let server: DevServer
let phone: TestPhone

beforeAll(async () => {
  server = await startDevServer()
  phone = new TestPhone(server)
  await phone.signIn()
})
// A fault left over from one test would otherwise spoil the answers in the next.
afterEach(() => server.clearSwitches())
afterAll(() => server.close())

/** What the cloud answers to whoever trusts no other authority than its own. */
function secureStatus({ environment }: DevServer): Promise<number | undefined> {
  const der = Buffer.from(environment.TRUSTED_AUTHORITY, 'base64')
  // Node expects the authority as PEM text, so the DER bytes are wrapped accordingly. A given `ca`
  // replaces the built-in authorities, so a certificate signed by another one makes the promise
  // reject instead of giving a status.
  const ca = `-----BEGIN CERTIFICATE-----\n${der.toString('base64')}\n-----END CERTIFICATE-----`
  return new Promise((resolve, reject) => {
    const call = httpsRequest(
      `${environment.BUG_REPORTING_SERVICE_BASE_URL}/api/bugs`,
      { agent: new Agent({ ca }), method: 'POST' },
      answer => resolve(answer.resume().statusCode),
    )
    call.on('error', reject).end('{}')
  })
}

describe('the sealed road', () => {
  test('a person signs in on the page and the phone exchanges the code once', async () => {
    const { SSO_LOGIN_URL, SSO_CLIENT_ID } = server.environment
    const verifier = 'a-verifier-of-the-phone'
    // The page sees just this hash; the verifier itself is first sent when the code is exchanged,
    // which ties the code to the phone that began.
    const challenge = createHash('sha256').update(verifier).digest('base64url')
    const page = await (await fetch(`${SSO_LOGIN_URL}?id=${SSO_CLIENT_ID}&challenge=${challenge}`)).text()
    expect(page).toContain(`value="${challenge}"`)
    const [account] = server.cloud.accounts.all
    // The redirect leads to the application's own scheme, which `fetch` cannot follow, so it is
    // left alone and its `location` read.
    const signIn = (password = '') =>
      fetch(SSO_LOGIN_URL, {
        method: 'POST',
        redirect: 'manual',
        body: new URLSearchParams({ email: account?.email ?? '', password, challenge }),
      })
    expect((await signIn('wrong')).status).toBe(403)
    const address = new URL((await signIn(account?.password)).headers.get('location') ?? '')
    expect(address.protocol).toBe('tarnlumo:')
    const exchange = () =>
      fetch(
        `${server.cloud.addresses.http}/api/token?code=${address.searchParams.get('code')}&verifier=${verifier}`,
      )
    expect(await (await exchange()).json()).toMatchObject({ userid: account?.userId })
    // The same code and verifier as before: the first exchange has used the code up.
    expect((await exchange()).status).toBe(403)
  })

  test('a hello is answered for the right keypair and server only', async () => {
    const { coreId } = server.musicServer
    const hello = await phone.server('POST', '/hello', { coreId })
    expect(hello.status).toBe(200)
    expect(hello.headers.get('x-tarnmobile-keypair-id')).toBeTruthy()
    expect(await phone.open(hello)).toMatchObject({ coreId })
    expect((await phone.server('POST', '/hello', { coreId: 'another' })).status).toBe(404)
    const [endpoint] = server.cloud.addresses.endpoints
    // Sent without the phone's keypair, to the same path.
    expect((await fetch(`${endpoint}hello`, { method: 'POST', body: '{}' })).status).toBe(401)
  })

  test('an unsigned cloud call is refused, and the authority vouches for the https address', async () => {
    const unsigned = await fetch(`${server.cloud.addresses.http}/2/lumo/discover`)
    expect(unsigned.status).toBe(401)
    // The 401 comes from the cloud itself, which shows that the TLS connection was accepted; the
    // call is refused merely for lacking a signature.
    expect(await secureStatus(server)).toBe(401)
  })
})

describe('switches', () => {
  const discover = () => phone.cloud('GET', '/2/lumo/discover?refresh=true')

  test('change one answer, as often as they say', async () => {
    const put = (headers: Record<string, string> = {}) =>
      fetch(`${server.cloud.addresses.http}/control/switches`, {
        method: 'POST',
        headers,
        body: JSON.stringify({ path: '/2/lumo/*rest', times: 1, fault: { kind: 'status', status: 503 } }),
      })
    // Any page in a browser can send this.
    expect((await put({ origin: 'https://elsewhere.example' })).status).toBe(403)
    // Shows that the refused request set no switch.
    expect((await discover()).status).toBe(200)
    expect((await put()).status).toBe(204)
    // The switch holds for one answer: the first call gets 503, and the one after it is answered
    // normally again.
    expect((await discover()).status).toBe(503)
    expect(await (await discover()).json()).toMatchObject({ cores: [{ name: 'Living Room' }] })
  })

  test.each([
    ['cut', { kind: 'cut' }],
    ['cut halfway', { kind: 'cut', halfway: true }],
    ['malformed', { kind: 'malformed' }],
  ] as const)('%s', async (_, fault) => {
    server.switch({ path: '/2/lumo/discover', fault })
    // Some faults may break the request and others the reading of the body, so both are joined in
    // one promise and either may reject.
    await expect(discover().then(answer => answer.json())).rejects.toThrow()
  })

  test('a stalled answer begins and does not end', async () => {
    server.switch({ path: '/2/lumo/discover', fault: { kind: 'stall' } })
    const answer = await discover()
    expect(answer.status).toBe(200)
    const whole = answer.text().then(() => 'whole')
    const wait = new Promise(resolve => setTimeout(resolve, 50, 'waiting'))
    // The body gets 50 milliseconds to end. "whole" would mean that it was completed and "broken"
    // that the connection was lost; the test wants neither. The `catch` also handles a rejection
    // that arrives after the race is over.
    expect(await Promise.race([whole.catch(() => 'broken'), wait])).toBe('waiting')
  })
})

test('what clients change outlives a restart, an album with the time when it was added', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'dev-server-'))
  // A fixed time in the past, so that it cannot be confused with the moment of the import.
  const timestamp = '2026-01-02T03:04:05.000Z'
  const album = { objectType: 'album', objectId: idOf.album('net-loft') }
  // One whole life of a server on the shared folder: start, sign in, send the mutations, read
  // back, close. The null token asks for everything, not just for recent changes.
  const sync = async (mutations: object[]) => {
    const own = await startDevServer({ folder })
    try {
      const other = new TestPhone(own)
      await other.signIn()
      const { tags, metadataObjects } = await other.ask<{
        tags: { added: { name: string }[] }
        metadataObjects: { updated: object[] }
      }>('/sync', { syncApiVersion: 5, token: null, mutations })
      const { importDate } = await other.ask<{ importDate: string }>(`/albums/${album.objectId}`, {})
      return {
        names: tags.added.map(({ name }) => name),
        renewed: metadataObjects.updated,
        importDate,
        key: own.environment.CLOUD_SIGNING_KEY,
      }
    } finally {
      await own.close()
    }
  }
  try {
    const profileId = 'somebody'
    const before = await sync([
      { mutationType: 'createTag', timestamp, tagId: 'tag', name: 'Kept', items: [], profileId },
      { mutationType: 'addMarker', timestamp, ...album, marker: 'library', profileId },
    ])
    expect(before.names).toContain('Kept')
    expect(before).toMatchObject({ renewed: [album], importDate: timestamp.replace('.', ',') })
    // The second run sends no mutations, so the tag, the album, its import date and the signing
    // key must all come from the folder.
    expect(await sync([])).toEqual(before)
  } finally {
    await rm(folder, { recursive: true })
  }
})

// About twenty years behind (7300 days) and three days ahead.
test.each([-20 * 365, 3])(
  'the cloud can be reached once a clock is right that was off by %i days at the first start',
  async days => {
    const folder = await mkdtemp(join(tmpdir(), 'dev-server-'))
    const day = 24 * 60 * 60 * 1000
    // Just `Date` is faked, so real timers keep running while the server starts. The true time
    // returns even if the start fails.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + days * day })
    const first = await startDevServer({ folder }).finally(() => vi.useRealTimers())
    await first.close()
    const second = await startDevServer({ folder })
    try {
      // The second start finds what the first wrote under the wrong date, yet its certificate must
      // be valid now.
      expect(await secureStatus(second)).toBe(401)
    } finally {
      await second.close()
      await rm(folder, { recursive: true })
    }
  },
)

test('a server that installs its update is away and comes back', async () => {
  const time = new VirtualClock(Date.now()).install()
  try {
    const { entry, updateLength } = server.musicServer
    // Starts from version 4, so that the 5 expected at the end can be credited to the update.
    entry.clientData = { ...entry.clientData, updateStatus: 'Available', currentSyncApiVersion: 4 }
    const hello = () => phone.server('POST', '/hello', { coreId: server.musicServer.coreId })
    expect((await phone.server('GET', '/coreupdate')).status).toBe(204)
    await time.advance(1000)
    // One virtual second after the request the server is away, and the call fails without an
    // answer.
    await expect(hello()).rejects.toThrow()
    await time.advance(updateLength)
    expect((await hello()).status).toBe(200)
    expect(entry.clientData).toMatchObject({ updateStatus: 'UpToDate', currentSyncApiVersion: 5 })
  } finally {
    // The server is shared, so the real clock has to come back even when an expectation fails.
    time.restore()
  }
})

import { describe, expect, onTestFinished, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import type { Fault } from '#dev_server/http/switches.ts'
import {
  accountAt,
  credentialsOf,
  givenRealCloud,
  signIn,
  startPhone,
} from '#src/connectivity/testing/real_cloud.ts'
import { denied, noAnswer } from '../key_protocol.ts'
import { KeyMaterial } from '../session_records.ts'

const cloud = givenRealCloud()
const never = new AbortController().signal
const tomorrow = new Date(Date.now() + 86_400_000).toISOString()

describe.each([
  ['the native engine', true],
  ['the ordinary stack', false],
])('on %s', (_, isNative) => {
  test('a sign-in gives keys that work, also after a restart and without asking the cloud', async () => {
    const phone = startPhone(undefined, isNative)
    const key = await signIn(cloud.server, phone)
    await phone.store.write(key)

    const restarted = startPhone(phone.storage, isNative)
    const arrivals = cloud.server.arrivals.cloud.length
    const restored = await restarted.store.read()
    expect(restored).toEqual(key)
    const [endpoint = ''] = cloud.server.cloud.addresses.endpoints
    const hello = await restarted.transport.hello(endpoint, credentialsOf(restored ?? key), never)
    expect(hello).toMatchObject({ status: 200 })
    expect(cloud.server.arrivals.cloud.length).toBe(arrivals)
  })

  test.each<[Fault, typeof denied | typeof noAnswer]>([
    [{ kind: 'status', status: 401 }, denied],
    [{ kind: 'status', status: 403 }, denied],
    [{ kind: 'status', status: 500 }, noAnswer],
    [{ kind: 'cut', halfway: true }, noAnswer],
    [{ kind: 'malformed' }, noAnswer],
    [{ kind: 'json', value: [] }, noAnswer],
    [
      {
        kind: 'json',
        // Closed for another key.
        value: {
          mobileAppEntitlement: Buffer.alloc(90).toString('base64'),
          servicesEntitlement: 'a',
          refreshTime: tomorrow,
        },
      },
      noAnswer,
    ],
  ])('what the auth service does wrong is a refusal or no answer: %o', async (fault, expected) => {
    const { protocol, records } = startPhone(undefined, isNative)
    cloud.server.switch({ path: '/1/auth/lumov2', fault })
    expect(await protocol.signIn(accountAt(cloud.server))).toEqual(expected)
    expect(records.pendingGrant('a')).toBeUndefined()
  })
})

test('the auth service has 5 seconds for an answer', async () => {
  const time = new VirtualClock().install()
  onTestFinished(() => time.restore())
  cloud.server.switch({ path: '/1/auth/lumov2', fault: { kind: 'delay', milliseconds: 60_000 } })
  const answer = startPhone().protocol.signIn(accountAt(cloud.server))
  await expect.poll(() => cloud.server.arrivals.cloud.at(-1)?.path).toBe('/1/auth/lumov2')
  await time.advance(5000)
  expect(await answer).toEqual(noAnswer)
})

test('a keypair that the cloud has not closed itself is not kept', async () => {
  const phone = startPhone()
  const key = await signIn(cloud.server, phone)
  const sealed = '00'.repeat(72)
  const validity = { validFrom: '2026-01-01T00:00:00Z', validTo: tomorrow }
  const value = {
    keypairId: 'false',
    transmitKey: { publicKey: sealed, ...validity },
    receiveKey: { publicKey: sealed, privateKey: sealed, ...validity },
  }
  cloud.server.switch({ path: '/2/lumo/:id/keypair', fault: { kind: 'json', value } })
  expect(await phone.protocol.fetchKeypair(key, cloud.server.musicServer.coreId)).toEqual(noAnswer)
  expect(phone.vault.byId('false')).toBeUndefined()
})

test('the id of a server is one part of the path, whatever it holds', async () => {
  const phone = startPhone()
  const key = await signIn(cloud.server, phone)
  await phone.protocol.fetchKeypair(key, '../discover?x=')
  expect(cloud.server.arrivals.cloud.at(-1)?.path).toBe('/2/lumo/..%2Fdiscover%3Fx%3D/keypair')
})

describe('a renewal', () => {
  const renewable = async () => {
    const phone = startPhone()
    const account = accountAt(cloud.server, { requiresTokenRefresh: true, firstName: 'Old' })
    await phone.store.writeAccount(account)
    const key = await phone.store.read()
    if (!key) throw new Error('Nobody is stored')
    return { ...phone, key }
  }

  test('first has the login token checked, and takes over what the account is called now', async () => {
    const { key, protocol } = await renewable()
    expect(key.token).toBe('')
    const renewed = await protocol.renew(key)
    expect(renewed).toMatchObject({ kind: 'granted', value: { account: { firstName: 'Ada' } } })
  })

  test('of a login that was ended elsewhere is denied, and the account services agree', async () => {
    const { key, protocol, records } = await renewable()
    cloud.server.cloud.accounts.logOut(records.account?.token ?? '')
    expect(await protocol.renew(key)).toEqual(denied)
    expect(await protocol.checkRevocation()).toBe('revoked')
  })

  test('that a sign-out overtakes leaves nothing behind', async () => {
    const { key, protocol, store, storage } = await renewable()
    const renewal = protocol.renew(key)
    await store.clear()
    expect(await renewal).toEqual(noAnswer)
    expect([...storage.texts]).toEqual([])
  })

  test('for somebody else is denied without asking', async () => {
    const { key, protocol } = await renewable()
    const arrivals = cloud.server.arrivals.cloud.length
    const other = new KeyMaterial({ ...key, account: { ...key.account, userId: 'other' } })
    expect(await protocol.renew(other)).toEqual(denied)
    expect(cloud.server.arrivals.cloud.length).toBe(arrivals)
  })
})

test.each([
  ['of the single sign-on', {}],
  ['without one', { logoutToken: undefined }],
])('a sign-out ends a login %s at the cloud', async (_, fields) => {
  const { protocol } = startPhone()
  const account = accountAt(cloud.server, fields)
  await protocol.signIn(account)
  expect(cloud.server.cloud.accounts.accountOf(account.token)).toBeDefined()
  await protocol.signOut()
  expect(cloud.server.cloud.accounts.accountOf(account.token)).toBeUndefined()
})

describe('the key store', () => {
  const signedIn = async () => {
    const phone = startPhone()
    const key = await signIn(cloud.server, phone)
    await phone.store.write(key)
    return { ...phone, key }
  }
  const storedKeys = {
    authData: 'TarnCoreConnection_authData',
    olderSecret: 'TarnCoreConnection_authsk',
    olderAnswer: 'TarnCoreConnection_auth',
    keypair: 'Connectivity_serverKeypair',
  }
  /** As an older version has stored it. */
  const inOlderForm = (texts: Map<string, string>) => {
    const [secret = '', answer = ''] = texts.get(storedKeys.authData)?.split(/<.*?>/) ?? []
    texts.delete(storedKeys.authData)
    texts.set(storedKeys.olderSecret, secret).set(storedKeys.olderAnswer, answer)
  }

  test('takes over the form of older versions', async () => {
    const { storage, key } = await signedIn()
    inOlderForm(storage.texts)
    expect(await startPhone(storage).store.read()).toEqual(key)
    expect([...storage.texts.keys()]).toContain(storedKeys.authData)
    expect([...storage.texts.keys()]).not.toContain(storedKeys.olderSecret)
  })

  test('leaves no secret behind when it is cleared, also none of older versions', async () => {
    const { storage, store } = await signedIn()
    inOlderForm(storage.texts)
    await store.clear()
    expect([...storage.texts]).toEqual([])
  })

  test.each<[string, string, (text: string) => string]>([
    ['a damaged grant', storedKeys.authData, text => `${text}<omuo-uijq-dfksxp-lgw-ydxemmert>`],
    ['a grant that does not open', storedKeys.authData, text => text.replace(/^.{8}/, 'AAAAAAAA')],
    ['a grant with half a key', storedKeys.authData, text => text.slice(20)],
    ['a damaged keypair', storedKeys.keypair, text => text.slice(0, -5)],
    ['the keypair of another account', storedKeys.keypair, text => text.replace('"userId":"', '$&x')],
  ])('goes on without %s', async (_, name, damage) => {
    const { storage, key } = await signedIn()
    storage.texts.set(name, damage(storage.texts.get(name) ?? ''))
    const { account, token } = key
    const restored = await startPhone(storage).store.read()
    const isGrantLeft = name === storedKeys.keypair
    expect(restored).toMatchObject({ account, token: isGrantLeft ? token : '', keypair: undefined })
    expect(storage.texts.has(storedKeys.keypair)).toBe(false)
  })

  test('takes only keys that the signed-in account was granted', async () => {
    const { store, key } = await signedIn()
    const account = { ...key.account, userId: 'other' }
    await expect(store.write(new KeyMaterial({ ...key, account }))).rejects.toThrow('signed-in account')
    await expect(store.write(new KeyMaterial({ ...key, token: 'made up' }))).rejects.toThrow('not a grant')
  })
})

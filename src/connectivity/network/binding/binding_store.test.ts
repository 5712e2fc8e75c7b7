/*
 * Runs TarnBindingStore against a map in place of the secure storage and preferences in memory,
 * and checks what survives a write, a read and a clear. The cases follow a record through its
 * life: fresh from the cloud, unreadable, damaged in storage, left by an older version, or with a
 * wrong remote link. The last test covers the order of endpoints in EndpointBook.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { Preferences } from '#platform/preferences/preferences.ts'
import { Logger, type LogRecord } from '#src/logging/logger.ts'
import { TarnBindingStore } from './binding_store.ts'
import { EndpointBook } from './endpoint_book.ts'
import type { ServerBinding } from './server_binding.ts'

const serverKey = 'TarnCoreConnection_discoveredCore'
const olderKey = 'TarnCoreConnection_core'
const link = { endpointId: 'a1'.repeat(32), relayUrl: 'https://relay.example/', protocol: 1 }

/** As the cloud sends it. */
const entry = {
  coreId: 'core',
  machineId: 'm',
  name: 'Attic',
  platform: 'linux',
  osVersion: '6',
  machineVersion: '210000100',
  displayVersion: '2.1',
  product: 'TarnServer',
  deviceType: 'core',
  deviceClass: 'generic',
  isDev: false,
  endpoints: [],
  localEndpoints: ['http://[[fe80::1]]:9330/api'],
  publicEndpoints: ['https://away:9331/'],
  sameNetworkAsDevice: true,
  clientData: { accountStatus: 'PendingLogin', updateStatus: 'Meditating', currentSyncApiVersion: 5 },
  tarnLumoLink: link,
  somethingNew: { of: 'later' },
}

/**
 * The endpoints stand beside the record, not in it: the entry from the cloud has no
 * connectivityEndpoints, and the store adds them when it writes.
 */
const binding: ServerBinding = {
  coreId: 'core',
  name: 'Attic',
  connectivityEndpoints: ['https://away:9331/', 'http://home/'],
  profileId: undefined,
  record: JSON.stringify(entry),
}

let secure: Map<string, string>
let preferences: Preferences
let store: TarnBindingStore
beforeEach(() => {
  secure = new Map()
  preferences = new Preferences(':memory:')
  store = new TarnBindingStore(
    {
      read: async key => secure.get(key),
      write: async (key, text) => void secure.set(key, text),
      delete: async key => void secure.delete(key),
    },
    preferences,
  )
})

/**
 * Gives null when nothing is stored, so a missing record fails the expectation instead of the
 * parsing.
 */
const stored = () => JSON.parse(secure.get(serverKey) ?? 'null')

describe('a binding', () => {
  test('comes back with its endpoints, its profile and states that this version does not know', async () => {
    await store.writeBinding(binding)
    await store.writeProfile('ada')
    const read = await store.read()
    // The record that comes back is the stored text itself, not the text that was passed in.
    expect(read).toMatchObject({ ...binding, profileId: 'ada', record: secure.get(serverKey) })
    // The doubled brackets around the IPv6 address are gone, while states unknown here are kept as
    // they came.
    expect(stored()).toMatchObject({
      localEndpoints: ['http://[fe80::1]:9330/api'],
      clientData: { accountStatus: 'PendingLogin', updateStatus: 'Meditating' },
      tarnLumoLink: link,
    })
    expect(stored()).not.toHaveProperty('somethingNew')
    // What was read can be written again.
    await store.writeBinding({ ...binding, record: read?.record, connectivityEndpoints: ['http://home/'] })
    // The record passed in still lists both old endpoints; the list of the binding wins over it.
    expect(stored()).toMatchObject({ connectivityEndpoints: ['http://home/'], tarnLumoLink: link })
    await store.clearBinding()
    expect(secure.size).toBe(0)
    expect(await store.read()).toBeUndefined()
  })

  test('without a readable record keeps the one that is stored, but never that of another server', async () => {
    await store.writeBinding(binding)
    // The broken record can't be used, so the stored one of the same server is kept and takes the
    // new name.
    await store.writeBinding({ ...binding, name: 'Cellar', record: '{broken' })
    expect(stored()).toMatchObject({ name: 'Cellar', machineId: 'm', tarnLumoLink: link })
    const before = secure.get(serverKey)
    // The stored record belongs to 'core', so there is nothing to fall back on for 'other'. The
    // failure comes before the write, which leaves the stored text as it was.
    await expect(store.writeBinding({ ...binding, coreId: 'other', record: '{broken' })).rejects.toThrow(
      'has no record',
    )
    expect(secure.get(serverKey)).toBe(before)
  })

  test('takes the place of one that is damaged', async () => {
    let isDamaged = true
    const storage = {
      // Reading fails until something has been written, so the write has to get past a failed read
      // first.
      read: async () => {
        if (isDamaged) throw new Error('damaged')
        return secure.get(serverKey)
      },
      write: async (key: string, text: string) => {
        secure.set(key, text)
        isDamaged = false
      },
      delete: async () => {},
    }
    const store = new TarnBindingStore(storage, preferences)
    await store.writeBinding(binding)
    expect(await store.read()).toMatchObject({ coreId: 'core' })
  })

  test('without endpoints, or of an older version, waits for the cloud', async () => {
    // An id and a name are enough for a legacy binding, but read doesn't build a binding from the
    // older key.
    secure.set(olderKey, JSON.stringify({ coreId: 'old', name: 'Old' }))
    expect(await store.read()).toBeUndefined()
    expect(await store.legacyBinding()).toMatchObject({ coreId: 'old', record: undefined })
    // An empty list that is present counts as the chosen one; the addresses elsewhere in the entry
    // are not used in its place.
    secure.set(serverKey, JSON.stringify({ ...entry, connectivityEndpoints: [] }))
    expect(await store.read()).toBeUndefined()
    expect(await store.legacyBinding()).toMatchObject({ coreId: 'core', connectivityEndpoints: [] })
    // With no list at all, the endpoints come from the entry, local ones before public ones.
    secure.set(serverKey, JSON.stringify(entry))
    expect((await store.read())?.connectivityEndpoints).toEqual([
      'http://[fe80::1]:9330/api',
      'https://away:9331/',
    ])
    expect(await store.legacyBinding()).toBeUndefined()
  })

  test('tells once of a remote link in a wrong form', async () => {
    const lines: LogRecord[] = []
    const listener = (line: LogRecord) => lines.push(line)
    const logger = Logger.named('Connectivity.bindingStore')
    logger.addListener(listener)
    const wrong = { ...binding, record: JSON.stringify({ ...entry, tarnLumoLink: { ...link, protocol: 0 } }) }
    // The first wrong link is told, its repetition is not; the good one resets the memory, so the
    // last is told again. That makes two lines.
    for (const next of [wrong, wrong, binding, wrong]) await store.writeBinding(next)
    logger.removeListener(listener)
    expect(lines).toHaveLength(2)
    expect(stored()).not.toHaveProperty('tarnLumoLink')
  })
})

test('the endpoint that answered last leads; the cloud decides about the rest', () => {
  // The first two addresses are the same once the slash is added, so two endpoints are left.
  const book = new EndpointBook(['https://a', 'https://a/', 'http://a'])
  expect(book.endpoints).toEqual(['https://a/', 'http://a/'])
  expect(book.succeeded('http://a/').endpoints).toEqual(['http://a/', 'https://a/'])
  const [a, b, c, d] = ['http://a/', 'http://b/', 'http://c/', 'http://d/'] as const
  // The first endpoint stays although the cloud doesn't list it, b is dropped, c keeps its place
  // before the new d.
  expect(new EndpointBook([a, b, c]).afterDiscover([d, c]).endpoints).toEqual([a, c, d])
  expect(() => new EndpointBook([])).toThrow('is empty')
})

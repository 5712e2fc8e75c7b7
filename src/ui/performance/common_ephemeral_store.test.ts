/*
 * Checks that a value which is read every few minutes stays in the store, while one that nobody
 * reads is dropped and listeners hear of it.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { CommonEphemeralStore } from './common_ephemeral_store.ts'

const app = givenTestApp()

test('values for developers are forgotten when nobody uses them', async () => {
  CommonEphemeralStore.initialize()
  const store = CommonEphemeralStore.instance!
  store.put(1, 'used')
  store.put(2, 'left alone')
  let changes = 0
  store.addListener(() => changes++)
  // Reads after 4, 8 and 12 minutes keep 'used' alive.
  for (let minutes = 0; minutes < 12; minutes += 4) {
    await app.time.advance(4 * 60_000)
    store.value('used')
  }
  // The listener came after both puts, so the one change is the forgetting itself.
  expect([store.value('used'), store.value('left alone'), changes]).toEqual([1, undefined, 1])
})

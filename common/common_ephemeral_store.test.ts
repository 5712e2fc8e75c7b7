/*
 * Plays twelve minutes of virtual time to show that reading a value keeps it and that an unread
 * one goes.
 */
import { expect, onTestFinished, test } from 'vitest'
import { CommonEphemeralStore } from './common_ephemeral_store.ts'
import { VirtualClock } from './testing/virtual_clock.ts'

test('values for developers are forgotten when nobody uses them', async () => {
  const time = new VirtualClock().install()
  onTestFinished(() => time.restore())
  CommonEphemeralStore.initialize()
  const store = CommonEphemeralStore.instance!
  store.put(1, 'used')
  store.put(2, 'left alone')
  let changes = 0
  store.addListener(() => changes++)
  // Reads fall at 4, 8 and 12 minutes, sweeps at 5 and 10. At 5, 'left alone' is exactly as old as
  // allowed and stays; at 10 it goes, the one change heard.
  for (let minutes = 0; minutes < 12; minutes += 4) {
    await time.advance(4 * 60_000)
    store.value('used')
  }
  expect([store.value('used'), store.value('left alone'), changes]).toEqual([1, undefined, 1])
})

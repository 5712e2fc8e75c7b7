/*
 * Checks that the answer about play services is kept after the first initialisation, and that
 * reading it earlier throws.
 */
import { expect, test } from 'vitest'
import { phoneControl } from '#platform/phone.ts'
import { GooglePlayServicesAvailability } from './google_play_services_availability.ts'

test('play services are asked for once', async () => {
  const availability = new GooglePlayServicesAvailability()
  expect(() => availability.isAvailable).toThrow('GooglePlayServicesAvailability not initialized')
  await availability.initialize()
  // A second question would now get false, so the final true shows that none was asked.
  phoneControl.device.playServicesAnswer.give(false)
  await availability.initialize()
  phoneControl.device.playServicesAnswer.reset()
  expect(availability.isAvailable).toBe(true)
})

/*
 * Checks how sample rates are ordered and limited, with device settings and without.
 */
import { expect, test } from 'vitest'
import { DeviceSettings } from '#src/database/device_settings.ts'
import { arrangedSampleRates, isSampleRateAllowed, type SampleRateItemInfo } from './sample_rates.tsx'

test('sample rates come once each, those that the device may have first; each type has its own limit', () => {
  const pcm = (sampleRate: number): SampleRateItemInfo => ({ sampleRate, sampleType: 'pcm' })
  const dsd = (sampleRate: number): SampleRateItemInfo => ({ sampleRate, sampleType: 'dsd' })
  const items = [pcm(384_000), pcm(96_000), dsd(2_822_400), pcm(44_100), pcm(96_000)]
  const settings = new DeviceSettings({
    audioOutputDeviceId: 'dac',
    profileId: 'me',
    maxPCMSampleRate: 192_000,
    maxDSDSampleRate: 5_644_800,
  })
  // The PCM rate of 384,000 is over its limit of 192,000, so it comes last, even behind the higher
  // DSD rate, which is within its own limit.
  expect(arrangedSampleRates(items, settings)).toEqual([
    pcm(44_100),
    pcm(96_000),
    dsd(2_822_400),
    pcm(384_000),
  ])
  expect(isSampleRateAllowed(pcm(384_000), settings)).toBe(false)
  // Without settings no rate is allowed, so all rank alike and the number alone decides.
  expect(arrangedSampleRates(items, undefined).map(({ sampleRate }) => sampleRate)).toEqual([
    44_100, 96_000, 384_000, 2_822_400,
  ])
})

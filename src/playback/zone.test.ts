import { expect, test } from 'vitest'
import { type ZoneFacts, zoneProperties } from '#src/transport/analytics/zone_properties.ts'
import { StreamingQualityManager } from '#src/transport/streaming_quality_manager.ts'

test('automatic quality follows the network; chosen ones hold for theirs', () => {
  const qualities = (mode: 'auto' | 'manual') =>
    ['wifi', 'mobile', 'none'].map(networkType =>
      new StreamingQualityManager(
        { networkType },
        { mode, wifiQuality: 'cd', mobileQuality: 'lossy' },
      ).getQuality(),
    )
  expect(qualities('auto')).toEqual(['original', 'lossyHigh', 'lossyHigh'])
  expect(qualities('manual')).toEqual(['cd', 'lossy', 'lossy'])
})

const zone: ZoneFacts = {
  zoneId: 'lumo',
  isPlaybackActive: true,
  streamingQuality: 'cd',
  isUsbDriverEnabled: false,
  outputDevice: { type: 'headphones', name: 'Ear' },
  mqa: { mqaCapabilities: 'fullDecoder', enableMqaDecoder: true },
  headphoneEqualizer: undefined,
}

test('a private repository of equalisers is told without the name, password and key in its address', () => {
  const chosen = { presetId: '1', author: 'a', productName: 'p', vendorName: 'v' }
  const customRepositoryUrl = 'https://ada:secret@presets.example/list?key=secret'
  expect(zoneProperties({ ...zone, headphoneEqualizer: { ...chosen, customRepositoryUrl } })).toMatchObject({
    headphone_eq_preset_custom_repository_url: 'https://presets.example/list',
  })
})

test('a zone tells of a signal path only when there is one', () => {
  expect(zoneProperties(zone)).toMatchObject({ endpoint_id: 'lumo', dsp_types_enabled: [] })
  expect(Object.keys(zoneProperties(zone)).filter(key => key.includes('mqa'))).toEqual([])
  const authenticated = { type: 'mqa', sub_type: 'authentication', light_state: 'green' }
  const path = [{ type: 'source' }, { type: 'headroom_gain' }, authenticated, { type: 'crossfeed' }]
  expect(zoneProperties(zone, path)).toMatchObject({
    dsp_types_enabled: ['headroomadjustment', 'bs2b'],
    is_mqa_auth_in_tarn: true,
    is_mqa_core_decode_in_tarn: false,
    mqa_tarn_light_state: 'green',
    mqa_configured_capabilities: 'core_decoder_and_renderer',
    mqa_effective_capabilities: 'core_decoder_and_renderer',
    is_mqa_core_decoder_disabled: undefined,
    is_mqa_combined_with_dsp: undefined,
  })
  expect(zoneProperties(zone, [authenticated, { type: 'mqa' }])).toMatchObject({
    mqa_effective_capabilities: 'renderer',
    mqa_tarn_light_state: undefined,
  })
})

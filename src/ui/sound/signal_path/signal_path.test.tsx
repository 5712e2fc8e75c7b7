/*
 * Tests the signal path on three levels: the quality worked out from a path, the light that
 * follows it over time, and the drawer with its explanations. A fake player stands in for the
 * transport; tests change its queue, then either call `follow` directly or notify listeners
 * through `change`. Time is a virtual clock, put in place before each test and taken away after
 * it, so waits of seconds pass at once. The texts for single elements are checked from a table at
 * the end.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { JsonObject } from '#common/json_records.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import type { Core } from '#src/core/core.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import type { SignalPath } from '#src/transport/playback_services.ts'
import type { PlayQueueState } from '#src/transport/queue/play_queue_state.ts'
import { QueueListenerLists, QueueSubscriptions } from '#src/transport/queue/queue_subscriptions.ts'
import type { Transport } from '#src/transport/transport.ts'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { elementDescription, elementSubtitle, elementTitle, pathQuality } from './signal_path_elements.ts'
import { SignalPathQuality } from './signal_path_quality.ts'
import { SignalPathQualityIndicator } from './signal_path_quality_indicator.tsx'

/**
 * Holds just the parts of a transport these tests read: the listener lists, the clipping flag and
 * a play queue that can be overwritten.
 */
class PlayerOfTest extends QueueSubscriptions {
  readonly listeners = new QueueListenerLists()
  isClipping = false
  readonly playQueue = {
    state: 'stopped' as PlayQueueState,
    currentlyPlaying: undefined,
    isPlayingRadioStream: false,
    currentSignalPath: undefined as SignalPath | undefined,
    queue: { length: 0 },
  }

  /**
   * Sets state and path together, so leaving out the path clears it. Listeners are told after both
   * are in place, and the wait lets the resulting updates finish before the test looks.
   */
  async change(state: string, currentSignalPath?: SignalPath): Promise<void> {
    Object.assign(this.playQueue, { state, currentSignalPath })
    this.listeners.change.notify(this as unknown as Transport)
    await settle()
  }
}

/**
 * Builds a path in which each element has the same type, so that only the qualities differ.
 */
const pathOf = (...qualities: string[]): SignalPath => qualities.map(quality => ({ type: 'source', quality }))

let time: VirtualClock
let player: PlayerOfTest
let core: Core
beforeEach(() => {
  // Installed before the player and any view exist, so timers they start run on this clock.
  time = new VirtualClock().install()
  player = new PlayerOfTest()
  const headphoneEq = {
    isEnabled: true,
    vendor: { name: 'Aurel' },
    product: { name: 'Duna 2' },
    equalizer: { author: 'Mira' },
  }
  // The cast lets the fixture leave out the rest of the core. Device, headphone curve and network
  // type are here because the element texts below draw on them.
  core = {
    transport: player,
    connectivity: { networkType: 'wifi' },
    dspPresetsManager: {
      // Does nothing, as the presets in this fixture do not change during a test.
      addListener: () => {},
      removeListener: () => {},
      currentDevice: { name: 'USB 1', alias: 'Desk' },
      selectedPreset: { icon: 'headphones', dspSettings: { headphoneEq } },
    },
  } as unknown as Core
})
afterEach(() => time.restore())

test('the worst element makes the quality of the path, and what is not known counts as clipping', () => {
  // 'none' is passed over when other elements have a quality: the worst of the rest is 'enhanced'.
  // The next line shows that 'high' ranks below 'enhanced'.
  expect(pathQuality(pathOf('lossless', 'lossless', 'enhanced', 'none'), false)).toBe('enhanced')
  expect(pathQuality(pathOf('lossless', 'high', 'enhanced'), false)).toBe('high')
  // No path, an empty one, 'none' alone, a missing quality and an unknown word all end in
  // 'clipping'.
  for (const path of [undefined, [], pathOf('none'), [{ type: 'source' }], pathOf('lossless', 'superb')])
    expect(pathQuality(path, false)).toBe('clipping')
  // The clipping flag of the player outweighs even a lossless path.
  expect(pathQuality(pathOf('lossless'), true)).toBe('clipping')
})

test('a moment of clipping is not shown, a lasting one is, and a pause ends the light after a while', async () => {
  const heard: unknown[] = []
  // Two followers see the same events, one told to outlast pauses and one not, so their difference
  // shows in the assertions after a pause.
  const light = new SignalPathQuality(player, { outlastsPauses: true })
  const header = new SignalPathQuality(player)
  light.addListener(() => heard.push(light.quality))
  const follow = (state: string, path?: SignalPath, isClipping = false) => {
    Object.assign(player, { isClipping })
    Object.assign(player.playQueue, { state, currentSignalPath: path })
    light.follow()
    header.follow()
  }
  follow('playing', pathOf('lossless'))
  follow('playing', pathOf('lossless'), true)
  // Half a second of clipping is too short to be shown. Neither it nor the two seconds without a
  // path later on adds to `heard`, which still has its first entry alone.
  await time.advance(500)
  follow('playing', pathOf('lossless'))
  await time.advance(2000)
  // The next track, before its path is known.
  follow('playing')
  await time.advance(2000)
  expect(heard).toEqual(['lossless'])
  follow('playing', pathOf('lossless'), true)
  await time.advance(1000)
  // One second of clipping is long enough. `splice(0)` returns the entries and empties the list,
  // so later assertions start from nothing.
  expect(heard.splice(0)).toEqual(['lossless', 'clipping'])

  follow('playing', pathOf('high'))
  follow('paused', pathOf('high'))
  await time.advance(9000)
  // Nine seconds into the pause the light still shows 'high', while the one that does not outlast
  // pauses has gone out.
  expect([light.quality, header.quality]).toEqual(['high', undefined])
  follow('playing', pathOf('high'))
  // Playing for nine seconds takes the clock past the point where the first pause would have ended
  // the light. That `heard` has 'high' once and then undefined shows that resuming called off that
  // wait, and that the second pause ran its own ten seconds.
  await time.advance(9000)
  follow('paused', pathOf('high'))
  await time.advance(10_000)
  expect(heard).toEqual(['high', undefined])
  // Nothing is shown that could flicker.
  follow('playing', pathOf('clipping'))
  // Read without moving the clock: with nothing shown before, clipping appears at once and does
  // not have to last first.
  expect(light.quality).toBe('clipping')

  player.playQueue.isPlayingRadioStream = true
  // A radio stream without a path puts the light out at once, whereas a track without one kept its
  // quality above.
  follow('playing')
  expect(light.quality).toBeUndefined()
})

/** A screen with the light; `context` is that of its page. */
function mountLight() {
  // Filled in while the page renders during mounting, so it is set by the time the function
  // returns.
  let context!: ViewContext
  const Page = () => {
    context = useViewContext()
    return (
      <View ref={context.ref}>
        <SignalPathQualityIndicator displayType="full" automationId="light" />
      </View>
    )
  }
  const { screen } = mountControl(
    <MainThemeProvider data={new DarkThemeData()}>
      <CoreScope core={core}>
        <NavigatorView home={<Page />} />
      </CoreScope>
    </MainThemeProvider>,
  )
  return { screen, context }
}

test('the drawer follows what plays, with an explanation for as long as it holds, and goes with the music', async () => {
  const { screen, context } = mountLight()
  // Counts from the root navigator: one is the page, two has the drawer on it, and three has an
  // explanation on top.
  const routes = () => context.navigator!.root.routes.length
  await screen.tap('light')
  // Nothing is playing yet, so the tap opens no drawer.
  expect(routes()).toBe(1)

  await player.change('playing', [{ type: 'source', format: 'flac', quality: 'lossless' }])
  await screen.tap('light')
  expect(screen.has('FLAC')).toBe(true)
  await screen.tap('signal_path_row')
  await screen.tap('signal_path_row')
  // The second tap on the row adds neither a route nor another description.
  expect([routes(), screen.allById('signal_path_description').length]).toEqual([3, 1])

  await player.change('playing', [{ type: 'source', format: 'mp3', quality: 'low' }])
  await time.advance(2000)
  // The explained element is no longer in the path, so its explanation goes, while the drawer
  // stays and shows the new format.
  expect([routes(), screen.has('signal_path_description'), screen.has('MP3')]).toEqual([2, false, true])

  await player.change('loading')
  // Loading comes without a path, yet the drawer outlasts it and is there for the next track.
  expect(routes()).toBe(2)
  await player.change('playing', [{ type: 'source', format: 'wav', quality: 'lossless' }])
  await screen.tap(screen.allById('signal_path_row').at(-1)!)
  expect(routes()).toBe(3)
  await player.change('stopped')
  // Stopping takes away both the explanation and the drawer, from three routes down to the page.
  expect(routes()).toBe(1)
})

/**
 * The base for several cases. A rate of 44_100 is shown as '44.1 kHz', and the bit depth appears
 * for this format but not in the MP3 case, which shows the bit rate instead.
 */
const flac = { type: 'source', format: 'flac', sample_rate: 44_100, bits_per_sample: 16, channels: 2 }
// Each case gives an element and its three expected texts, with a pattern where the start or a key
// word is enough. The output case expects the alias of the device and not its name. The last two,
// with an unknown type and a type that is a number, expect empty titles and a fallback description
// instead of an error.
test.each<[JsonObject, title: string, subtitle: string, description: string | RegExp]>([
  [flac, 'Source', 'FLAC 44.1 kHz 16bit 2ch', /^Describes the file/],
  [{ ...flac, format: 'mp3', bit_rate: 320 }, 'Source', 'MP3 44.1 kHz 2ch 320kbps', /^Describes/],
  [
    { ...flac, format: undefined as never, mqa_original_sample_rate: 352_800, is_dts: 'true' },
    'Source',
    '44.1 kHz, MQA 352.8 kHz, DTS',
    /^Describes/,
  ],
  [
    { type: 'lumo', content_source: 'LOCAL' },
    'Streaming to Lumo',
    'Sarno Precision Audio Control',
    'Audio is streaming from your Tarn Server to Lumo over WiFi',
  ],
  [{ type: 'output', model: 'Heron DAC' }, 'Heron DAC', 'Desk', /^Describes the hardware/],
  [{ type: 'balance', left_gain_db: -2 }, 'Balance', 'L: -2dB · R: 0dB', /^Adjusts the position/],
  [
    { type: 'headphone_eq' },
    'Headphone EQ',
    'Aurel Duna 2',
    'An EQ compensation curve by Mira to optimize your Duna 2',
  ],
  [
    { type: 'pcm_sample_rate_conversion', from_sample_rate: 96_000, to_sample_rate: 48_000 },
    'Sample rate conversion',
    '96 kHz to 48 kHz',
    /downsampling/,
  ],
  [
    { type: 'mqa', sub_type: 'renderer', light_state: 'authored', mqa_original_sample_rate: 96_000 },
    'MQA renderer',
    'MQA Studio 96 kHz',
    /final unfold/,
  ],
  [{ type: 'warp' }, '', '', /^Unknown element/],
  [{ type: 7, gain_db: 'loud' }, '', '', /^Unknown element/],
])('%j is explained', (element, title, subtitle, description) => {
  // Mounted for its context alone, which the text functions need; the light itself is not used.
  const { context } = mountLight()
  expect(elementTitle(context, element)).toBe(title)
  expect(elementSubtitle(context, element, core)).toBe(subtitle)
  expect(elementDescription(context, element, core)).toMatch(description)
})

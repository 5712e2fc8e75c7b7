/*
 * Drags the dial, then a band of the graph, and swaps the output device halfway through each drag.
 * Events go straight into the view tree by element id, so a gesture can carry on after the
 * equaliser under it has been replaced. Gains are read from the selected preset, first as the
 * finger drew them, then for the loudspeaker, then for the headphones again.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable } from '#toolkit/views/basic.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { SampleSoundCore, sampleDevice } from '../testing/sample_sound_core.ts'
import type { EqualizerEditorCore } from './equalizer_editor.ts'
import { DspEqualizerSettingsDrawer } from './equalizer_settings_drawer.tsx'

const app = givenTestApp()

function Opener({ core }: { core: SampleSoundCore }) {
  const context = useViewContext()
  const drawer = () => new DspEqualizerSettingsDrawer(core as unknown as EqualizerEditorCore)
  return <Pressable ref={context.ref} testID="open" onPress={() => void drawer().show(context)} />
}

test('what a finger moves while headphones are unplugged stays theirs, and the loudspeaker keeps its sound', async () => {
  using core = new SampleSoundCore()
  const { dspPresetsManager: manager } = core
  const gains = () => manager.selectedPreset.dspSettings.parametricEq.bands!.map(({ gainDb }) => gainDb)
  const { screen } = mountControl(
    <MainThemeProvider data={new DarkThemeData()}>
      <SampleCoreScope core={core}>
        <NavigatorView home={<Opener core={core} />} />
      </SampleCoreScope>
    </MainThemeProvider>,
  )
  await screen.tap('open')
  const speaker = { device: new AudioOutputDevice({ deviceId: 'box', type: 'speaker', name: 'Box' }) }
  // The id is fixed by the caller, so later events reach the element that the drag began on,
  // whatever is shown by then.
  const tell = (id: number, name: string, x: number, y: number) =>
    screen.tree.receive({
      type: 'events',
      events: [{ id, name, payload: { x, y, width: 200, height: 200, vx: 0, vy: 0 } }],
    })
  for (const held of ['dsp_eq_dial', 'dsp_eq_band']) {
    core.plugIn()
    await app.time.advance(600)
    let element = screen.allById(held)[0]!
    // The element with the test id needn't be the one that takes drags, so this climbs to the
    // nearest ancestor that has a handler.
    while (!element.props.onDrag) element = element.parent!
    const { id } = element
    tell(id, 'onDragStart', 100, 0)
    tell(id, 'onDrag', 150, 20)
    const drawn = gains()
    expect(drawn[0]).toBeGreaterThan(5)
    core.plugIn({ ...sampleDevice, ...speaker })
    tell(id, 'onDrag', 160, 30)
    await app.time.advance(600)
    tell(id, 'onDrag', 170, 30)
    tell(id, 'onDragEnd', 170, 30)
    // One late drag event that got through would leave a gain other than 0 here.
    expect(gains()).toEqual([0, 0, 0, 0, 0])
    core.plugIn()
    expect(gains()).toEqual(drawn)
  }
  screen.unmount()
})

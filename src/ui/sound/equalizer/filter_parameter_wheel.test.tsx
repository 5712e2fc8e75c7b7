/*
 * Feeds the dial a whole drag in one batch of events and checks that the editor and the readout
 * both end at the turned value.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { SampleSoundCore } from '../testing/sample_sound_core.ts'
import { EqualizerEditor, type EqualizerEditorCore } from './equalizer_editor.ts'
import { DspFilterParameterWheel } from './filter_parameter_wheel.tsx'

givenTestApp()

test('a quick turn of the dial holds, although it was over before anything was drawn', () => {
  using core = new SampleSoundCore()
  const editor = new EqualizerEditor(core as unknown as EqualizerEditorCore)
  const { screen } = mountControl(<DspFilterParameterWheel editor={editor} isWideScreen={false} />)
  const { id } = screen.byId('dsp_eq_dial')
  // The dial's middle is at (100, 100), so going from the top to the right edge is a quarter turn
  // clockwise.
  const at = (x: number, y: number) => ({ x, y, width: 200, height: 200, vx: 0, vy: 0 })
  screen.tree.receive({
    type: 'events',
    events: [
      { id, name: 'onDragStart', payload: at(100, 0) },
      { id, name: 'onDrag', payload: at(200, 100) },
      { id, name: 'onDragEnd', payload: at(200, 100) },
    ],
  })
  // 90 of the 288.36 degrees that stand for 48 dB give about 14.98 dB, which the readout rounds to
  // 15.
  expect(editor.parameterValue('gain')).toBeCloseTo((90 / (0.801 * 360)) * 48)
  expect(screen.byId('dsp_eq_parameter_value').text).toBe('+15dB')
  editor.dispose()
})

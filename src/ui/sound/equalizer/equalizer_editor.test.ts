/*
 * Tries the editor of the equaliser against a sample core with a real store of presets, together
 * with the dial and the two ways of typing a value. Each test sets a live value and compares it
 * with what is read again from the store, because the two differ while a finger is still moving.
 * Several tests change the output device or the preset in the middle of an edit, to see that
 * nothing lands in another curve. Time is virtual, so the coasting of the dial moves on just when
 * a test advances the clock.
 */
import { beforeEach, expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { accessorKey, S } from '#src/l10n/s.ts'
import type { TouchPlace } from '#toolkit/views/touch_area.ts'
import { SampleSoundCore, sampleDevice } from '../testing/sample_sound_core.ts'
import { defaultNewEqBand, parameterBounds } from './band_rules.ts'
import { EqualizerEditor, type EqualizerEditorCore } from './equalizer_editor.ts'
import { KeyEntry } from './filter_parameter_key_entry.tsx'
import { type DialOwner, DialTurning } from './magnitude_dial.ts'
import { TypingInPlace } from './typing_in_place.ts'

givenTestApp()
const time = new VirtualClock()

let core: SampleSoundCore
let editor: EqualizerEditor
beforeEach(() => {
  time.install()
  core = new SampleSoundCore()
  core.plugIn()
  editor = new EqualizerEditor(core as unknown as EqualizerEditorCore)
  // Vitest runs the returned function after each test. The editor goes first, while the core that
  // it was given still exists, and real time comes back last.
  return () => {
    editor.dispose()
    core[Symbol.dispose]()
    time.restore()
  }
})

/**
 * Answers a single key, that of the messages, which is all that the typing helpers are given here.
 */
const texts = { read: (key: unknown) => (key === accessorKey ? S.current : undefined) } as never
/**
 * Asked anew on each call, because another device brings another preset.
 */
const selected = () => core.dspPresetsManager.selectedPreset
const bands = () => selected().dspSettings.parametricEq.bands!
/** As it would be after a restart. */
const stored = () => core.dspPresetsManager.getPreset(selected().dspPresetId)!.dspSettings.parametricEq

/** What the dial of the editor's drawer does. */
function dial(): DialTurning {
  // Asked as a function, so that the limits and the scale are those of whichever parameter is
  // active at the time.
  const owner = (): DialOwner => {
    const type = editor.activeParameterType!
    const { min, max } = parameterBounds[type]
    return {
      currentValue: () => editor.parameterValue(type),
      minValue: min,
      maxValue: max,
      useLogarithmicScale: type === 'frequency',
      rangeTurnFraction: 0.801,
      // False means that the turning goes on; true, below, is the end of it, when the value is
      // stored.
      onChanged: value => editor.turnDial(value, false),
      onChangeEnd: value => editor.turnDial(value, true),
      onLimit: () => {},
    }
  }
  // Uses the editor's own rotation, so the editor can tell that the dial is coasting and end it
  // when another band is selected.
  return new DialTurning(owner, editor.dialRotation)
}

/** On the rim of a dial that is 200 wide; the angle is clockwise from its top. */
const at = (degrees: number): TouchPlace => {
  const angle = (degrees * Math.PI) / 180
  // y grows downwards, hence the minus: 0 degrees is (100, 0), and 90 degrees is (200, 100).
  const [x, y] = [100 + 100 * Math.sin(angle), 100 - 100 * Math.cos(angle)]
  return { pointer: 1, x, y, width: 200, height: 200, pageX: x, pageY: y, dx: 0, dy: 0 }
}

test('a band follows the finger and is stored when that is lifted; the equaliser is heard from then on', () => {
  expect([editor.selectedBandId, editor.activeParameterType]).toEqual(['0', 'gain'])
  editor.selectBand('2')
  // Beyond the range and between whole numbers on purpose: 440.4 becomes 440 and 30 becomes 24.
  editor.dragBand('2', 440.4, 30, false)
  expect(bands()[2]).toMatchObject({ frequency: 440, gainDb: 24 })
  expect([selected().isParametricEqEnabled, editor.isFollowingFinger]).toEqual([true, true])
  // The finger is still down, so the store has neither the gain nor the switched-on equaliser yet.
  expect(stored()).toMatchObject({ isEnabled: false, bands: [{}, {}, { gainDb: 0 }, {}, {}] })
  editor.dragBand('2', 5, -3, true)
  expect(stored()).toMatchObject({ isEnabled: true, bands: [{}, {}, { frequency: 20, gainDb: -3 }, {}, {}] })
})

test('a pass has no gain: it keeps its own under a finger, and the dial sets its frequency', () => {
  editor.setBandType('lowPass')
  // The active parameter was the gain, which a low pass does not have, so the editor moves on to
  // one that it has.
  expect(editor.activeParameterType).toBe('frequency')
  editor.dragBand('0', 300, 12, true)
  expect(stored().bands![0]).toMatchObject({ type: 'lowPass', frequency: 300, gainDb: 0 })
  // Order 4 is kept as a slope of 24, that is 6 for each order.
  editor.enterValues({ order: 4 })
  expect(stored().bands![0]!.slope).toBe(24)
})

test('bands come and go, up to twenty', () => {
  // `addBand` returns false once the list is full, which ends the loop; until then each new band
  // is last and selected.
  while (editor.addBand()) expect(editor.selectedBandId).toBe(String(bands().length - 1))
  expect(stored().bands).toHaveLength(20)
  editor.toggleBand('19')
  expect(stored().bands![19]!.isEnabled).toBe(false)
  editor.removeBand('19')
  // No band has this id any more, so the selection stays on the last one that exists.
  editor.selectBand('19')
  expect(editor.selectedBandId).toBe('18')
  // The remaining bands move up after each removal, so '0' always names the next one.
  while (bands().length > 0) editor.removeBand('0')
  expect([editor.selectedBandId, editor.selectedBand, editor.parameterValue('gain')]).toEqual([
    undefined,
    undefined,
    0,
  ])
  expect(editor.addBand()).toBe(true)
  expect([editor.selectedBandId, editor.activeParameterType]).toEqual(['0', 'gain'])
})

test('an edit of a shared equaliser is stored there, and another equaliser begins with its first band', () => {
  const { dspPresetsManager, equalizerPresetsManager } = core
  // Away from the first band, so that the return to '0' below can be seen.
  editor.selectBand('3')
  const shared = equalizerPresetsManager.createPreset('Late evenings')
  shared.equalizerSettings = { isEnabled: true, bands: [defaultNewEqBand()] }
  selected().equalizerPreset.target = shared
  dspPresetsManager.updatePreset(selected())
  expect(editor.selectedBandId).toBe('0')
  editor.dragBand('0', 50, 6, true)
  const [again] = equalizerPresetsManager.listEqualizerPresets()
  expect(again!.equalizerSettings.bands![0]).toMatchObject({ frequency: 50, gainDb: 6 })
  editor.setEnabled(false)
  // The edit of a shared equaliser also has to be queued for the cloud; the newest entry carries
  // the whole of its settings.
  const told = core.store.box(PendingCloudMutation).getAll()
  expect(told.at(-1)!.equalizerPresetData).toMatchObject({ equalizerSettings: { is_enabled: false } })
})

/**
 * Plugs in a second device, which brings a preset of its own with five untouched bands.
 */
const unplug = () => {
  const device = new AudioOutputDevice({ deviceId: 'buds', type: 'bluetooth', name: 'Buds' })
  core.plugIn({ ...sampleDevice, device })
}

test('what is typed or chosen from a menu while headphones are unplugged changes nothing elsewhere', () => {
  // Makes the first curve differ from that of the other device, so a change that strays would
  // show.
  editor.dragBand('0', 100, 7, true)
  const entry = new KeyEntry(texts, editor, 'gain')
  const typing = new TypingInPlace(texts, editor)
  typing.begin()
  typing.field.text = '9'
  // Has to be wrapped before the device changes, as a menu does when it opens; it is tied to the
  // curve of that moment.
  const remove = editor.forThisCurve(() => editor.removeBand('0'))
  unplug()
  remove()
  entry.apply()
  expect([entry.isWanted, typing.isActive]).toEqual([false, false])
  typing.dispose()
  expect(bands().map(({ gainDb }) => gainDb)).toEqual([0, 0, 0, 0, 0])
})

test('a preset that was deleted on another phone stays away, although a finger is changing it', () => {
  const { dspPresetsManager: manager } = core
  const { dspPresetId } = manager.createPreset('phone', 'Gone')
  const waiting = core.store.box(PendingCloudMutation)
  // Clears what creating the preset queued, so that anything found at the end comes from the edit.
  for (const { id } of waiting.getAll()) waiting.remove(id)
  editor.dragBand('0', 100, 7, false)
  // Removes it from the store behind the manager's back, as a deletion arriving from elsewhere
  // would; the notice follows separately. Storing the unfinished drag now would bring the preset
  // back and queue it for the cloud again.
  core.store.box(DSPPreset).remove(selected().id)
  manager.notifyPresetsChange()
  expect([manager.getPreset(dspPresetId), waiting.getAll()]).toEqual([undefined, []])
})

test('the dial turns about its middle, and no further than its range', () => {
  const turning = dial()
  turning.start(at(10))
  turning.move(at(40))
  // Only the 30 degrees between the two touches count, not where the first one was. The 48 dB of
  // the range take 0.801 * 360 = 288.36 degrees, so this is about 5 dB.
  expect(editor.parameterValue('gain')).toBeCloseTo((30 / (0.801 * 360)) * 48)
  // Taken as 200 degrees anticlockwise, about 33 dB down from 5, which is past the lower end.
  turning.move(at(-160))
  expect(editor.parameterValue('gain')).toBe(-24)
  turning.cancel()
  expect(stored().bands![0]!.gainDb).toBe(-24)
})

test('what a dial has come to is stored, whatever ends its coasting, and never gets into another band', async () => {
  const push = async () => {
    const turning = dial()
    turning.start(at(0))
    turning.move(at(5))
    // Lifted in motion: at the top of the dial, moving to the right is clockwise, so the value
    // goes on rising.
    turning.end({ ...at(5), vx: 400, vy: 0 })
    await time.advance(200)
    expect(editor.dialRotation.isRotating).toBe(true)
    return turning
  }
  const turning = await push()
  const held = editor.parameterValue('gain')
  // The 5 degrees under the finger are worth about 0.8 dB; the rest came from coasting.
  expect(held).toBeGreaterThan(5)
  // A new touch stops the dial, and what it had reached is stored at once.
  turning.touch()
  expect([stored().bands![0]!.gainDb, editor.dialRotation.isRotating]).toEqual([held, false])

  await push()
  const first = editor.parameterValue('gain')
  // Selecting another band ends the coasting as well. The first band keeps its value, and five
  // more seconds must add nothing to the second.
  editor.selectBand('1')
  await time.advance(5000)
  expect(stored().bands!.map(({ gainDb }) => gainDb)).toEqual([first, 0, 0, 0, 0])

  await push()
  // Kept because `selected()` gives the other device's preset after the change.
  const before = selected()
  unplug()
  await time.advance(5000)
  const kept = core.dspPresetsManager.getPreset(before.dspPresetId)!
  expect(kept.dspSettings.parametricEq.bands![1]!.gainDb).toBeGreaterThan(1)
  expect(bands().map(({ gainDb }) => gainDb)).toEqual([0, 0, 0, 0, 0])
})

test('a value typed on a page of its own holds however one leaves the field, unless nobody has touched it', () => {
  // Set directly on the band, so the equaliser is still off and a needless write by the entry
  // would show.
  bands()[0]!.q = 0.77
  const entry = new KeyEntry(texts, editor, 'gain')
  entry.switchTo('quality')
  entry.switchTo('gain')
  expect([selected().isParametricEqEnabled, bands()[0]!.q]).toEqual([false, 0.77])
  // The whole text is selected, so the first key typed replaces it.
  expect([entry.field.text, entry.field.selection]).toEqual(['0', { start: 0, end: 1 }])
  entry.field.text = '6.5'
  entry.switchTo('frequency')
  // Leaving the field applied 6.5, and the field now shows the frequency that the sample band has.
  expect([editor.parameterValue('gain'), entry.field.text]).toEqual([6.5, '100'])
  entry.field.text = '30000'
  entry.switchTo('quality')
  expect(editor.parameterValue('frequency')).toBe(22_000)
  // Nothing, and what is no number, is 0.
  entry.field.text = '1k'
  // '1k' is for the quality and counts as 0, which the range raises to 0.01; the emptied frequency
  // ends at 20 in the same way.
  entry.switchTo('frequency')
  entry.field.text = ''
  entry.apply()
  expect(stored().bands![0]).toMatchObject({ gainDb: 6.5, frequency: 20, q: 0.01 })
})

test('a value typed in place changes nothing unless it is a new number, and is for the band that was selected', () => {
  const typing = new TypingInPlace(texts, editor)
  const type = (text: string) => {
    typing.begin()
    typing.field.text = text
    typing.end()
    return editor.parameterValue('gain')
  }
  // The four run one after another on the same band: '+6' sets 6, the next two leave it, and 40 is
  // clamped to 24.
  expect(['+6', 'loud', '', '40'].map(type)).toEqual([6, 6, 6, 24])
  typing.begin()
  typing.field.text = '3'
  // Selecting another band gives the 3 to the band it was typed for; the field stays open and goes
  // on with the value of the new one.
  editor.selectBand('1')
  expect([typing.isActive, typing.field.text]).toEqual([true, '0'])
  expect(bands().map(({ gainDb }) => gainDb)).toEqual([3, 0, 0, 0, 0])
  typing.field.text = '-2'
  // Closing the field this way keeps the typed value too, as the curve is still the same.
  typing.dispose()
  expect(stored().bands![1]!.gainDb).toBe(-2)
})

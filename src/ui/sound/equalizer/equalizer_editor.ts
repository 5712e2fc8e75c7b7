import { ChangeNotifier } from '#common/change_notifier.ts'
import type { Core } from '#src/core/core.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import type { DspFilterParameterType } from '#src/dsp/filter_parameter_text.ts'
import { StoredPresets } from '#src/dsp/stored_presets.ts'
import type { DspSettingsChangePriority } from '#src/events/events.ts'
import {
  orderOf,
  type ParametricEqBand,
  type ParametricEqBandType,
  slopeOfOrder,
} from '#src/records/sound/parametric_eq.ts'
import { WheelPhysicalModel } from '#src/ui/sound/pieces/wheel_physical_model.ts'
import {
  bandByIdFromSelectedPresetEqParameters,
  clampedParameter,
  defaultNewEqBand,
  isValidParameterForBandType,
  mostBands,
} from './band_rules.ts'

export type EqualizerEditorCore = Pick<Core, 'dspPresetsManager' | 'equalizerPresetsManager'> &
  Parameters<typeof StoredPresets.persist>[0]

/** Typed values of a band; those that aren't there stay as they are. */
export type DspFilterParameterKeyEntryParams = Readonly<Partial<Record<DspFilterParameterType, number>>>

/** A finger still moves, it has been lifted, or a choice was made. Only the first isn't stored. */
type Step = 'moving' | 'moved' | 'chosen'

const priorities: Readonly<Record<Step, DspSettingsChangePriority>> = {
  moving: 'interactive',
  moved: 'interactive',
  chosen: 'immediate',
}

/** What happens in the drawer of the parametric equaliser. All of it is done to the selected preset at once. */
export class EqualizerEditor extends ChangeNotifier {
  /** The dial may go on by itself, as long as the same value of the same band is to be set. */
  readonly dialRotation = new WheelPhysicalModel(0.9)
  /** Called before anything else is selected: what is being typed is for what is selected now. */
  commitTyped = (): void => {}
  readonly #core: EqualizerEditorCore
  #selectedBandId: string | undefined
  #activeParameterType: DspFilterParameterType | undefined
  #preset: DSPPreset | undefined
  #equalizerPresetId: string | undefined
  #curve = 0
  #isStored = true
  #isFollowingFinger = false
  #isChanging = false

  constructor(core: EqualizerEditorCore) {
    super()
    this.#core = core
    this.#rememberPreset()
    this.#ensureSelection()
    core.dspPresetsManager?.addListener(this.#onPresetsChange)
  }

  override dispose(): void {
    this.settle()
    this.#core.dspPresetsManager?.removeListener(this.#onPresetsChange)
    super.dispose()
  }

  // — What is edited —

  /**
   * Another number whenever another equaliser is shown, which may happen at any moment: headphones are unplugged. A finger
   * that moves something and a value that is typed are for the one that they began with.
   */
  get curve(): number {
    return this.#curve
  }

  /** For menus and dials: does nothing once another equaliser is shown. */
  forThisCurve<A extends unknown[]>(act: (...args: A) => void): (...args: A) => void {
    const curve = this.#curve
    return (...args) => {
      if (this.#curve === curve) act(...args)
    }
  }

  /** None only while there are no bands. */
  get selectedBandId(): string | undefined {
    return this.#selectedBandId
  }

  /** The preset's own one, looked up afresh. */
  get selectedBand(): ParametricEqBand | undefined {
    return this.#bandOf(this.#selectedBandId)
  }

  /** The one that the dial sets. */
  get activeParameterType(): DspFilterParameterType | undefined {
    return this.#activeParameterType
  }

  /** Whether the curve is being drawn by hand, so that nothing may hold it up. */
  get isFollowingFinger(): boolean {
    return this.#isFollowingFinger
  }

  /** Of the selected band; 0 for what it hasn't. */
  parameterValue(type: DspFilterParameterType): number {
    const band = this.selectedBand
    if (!band) return 0
    const values = { gain: band.gainDb, frequency: band.frequency, quality: band.q, order: orderOf(band) }
    return values[type] ?? 0
  }

  // — Choosing what to edit —

  selectBand(id: string): void {
    this.settle()
    // Another phone may just have removed it.
    if (!this.#bandOf(id)) return
    this.#activeParameterType = 'gain'
    this.#select(id)
  }

  chooseParameter(type: DspFilterParameterType): void {
    this.settle()
    this.#activeParameterType = type
    this.notifyListeners()
  }

  /** Ends what still goes on by itself, and stores what came of it. */
  settle(): void {
    this.commitTyped()
    this.dialRotation.stopRotation()
    if (!this.#isStored) this.#change('moved', () => {})
  }

  // — Edits —

  /** A band whose type has no gain keeps to its frequency. */
  dragBand(id: string, frequency: number, gainDb: number, isLast: boolean): void {
    const band = this.#bandOf(id)
    if (!band) return
    this.dialRotation.stopRotation()
    this.#change(isLast ? 'moved' : 'moving', () => {
      set(band, 'frequency', clampedParameter('frequency', frequency))
      if (isValidParameterForBandType(band.type, 'gain')) set(band, 'gain', clampedParameter('gain', gainDb))
    })
  }

  turnDial(value: number, isLast: boolean): void {
    const [band, type] = [this.selectedBand, this.#activeParameterType]
    if (!band || !type) return
    this.#change(isLast ? 'chosen' : 'moving', () => set(band, type, clampedParameter(type, value)), true)
  }

  enterValues(values: DspFilterParameterKeyEntryParams): void {
    const band = this.selectedBand
    if (!band) return
    this.#change('chosen', () => {
      for (const [type, value] of Object.entries(values)) {
        if (value !== undefined) set(band, type as DspFilterParameterType, value)
      }
    })
  }

  setBandType(type: ParametricEqBandType): void {
    const band = this.selectedBand
    if (!band) return
    this.#change('chosen', () => {
      band.type = type
    })
    this.#select(this.#selectedBandId)
  }

  toggleBand(id: string): void {
    this.#edit(id, band => {
      band.isEnabled = !band.isEnabled
    })
  }

  resetBand(id: string): void {
    this.#edit(id, band => Object.assign(band, defaultNewEqBand()))
  }

  /** Those behind it have other ids then. The selection stays at its place, or goes to the last band. */
  removeBand(id: string): void {
    const bands = this.#bands
    if (!this.#bandOf(id)) return
    this.#change('chosen', () => bands.splice(Number(id), 1))
    const index = Math.min(Number(this.#selectedBandId ?? 0), bands.length - 1)
    this.#select(index < 0 ? undefined : String(index))
  }

  /** And selects it. Says whether there was room for another one. */
  addBand(): boolean {
    this.settle()
    const bands = this.#bands
    if (bands.length >= mostBands) return false
    this.#change('chosen', () => bands.push(defaultNewEqBand()))
    this.selectBand(String(bands.length - 1))
    return true
  }

  setEnabled(isEnabled: boolean): void {
    const { dspPresetsManager: manager, equalizerPresetsManager } = this.#core
    if (!manager) return
    this.settle()
    manager.selectedPreset.setParametricEqEnabledState(isEnabled)
    const tied = manager.selectedPreset.equalizerPreset.target
    if (tied) equalizerPresetsManager?.update(tied)
    manager.updatePreset(manager.selectedPreset)
  }

  // —

  get #bands(): ParametricEqBand[] {
    const equalizer = this.#core.dspPresetsManager?.selectedPreset.dspSettings.parametricEq
    if (!equalizer) return []
    equalizer.bands ??= []
    return equalizer.bands
  }

  #bandOf = (id: string | undefined) => bandByIdFromSelectedPresetEqParameters(this.#core, id)

  #edit(id: string, edit: (band: ParametricEqBand) => void): void {
    this.settle()
    const band = this.#bandOf(id)
    if (!band) return
    this.#change('chosen', () => edit(band))
    // Its type may be another one.
    this.#select(this.#selectedBandId)
  }

  /** An equaliser that is edited is to be heard, so this switches it on. */
  #change(step: Step, edit: () => void, isByHand = step !== 'chosen'): void {
    const { dspPresetsManager: manager, equalizerPresetsManager } = this.#core
    if (!manager) return
    const preset = manager.selectedPreset
    const commitToStore = step !== 'moving'
    this.#isChanging = true
    try {
      edit()
      preset.setParametricEqEnabledState(true)
      this.#isStored = commitToStore
      this.#isFollowingFinger = isByHand
      manager.updatePreset(preset, { commitToStore, priority: priorities[step] })
      const tied = preset.equalizerPreset.target
      if (tied) equalizerPresetsManager?.update(tied, commitToStore)
    } finally {
      this.#isChanging = false
    }
    this.notifyListeners()
  }

  #select(id: string | undefined): void {
    this.#selectedBandId = id
    const bandType = this.selectedBand?.type
    const type = this.#activeParameterType
    if (id !== undefined && !(type && isValidParameterForBandType(bandType, type)))
      this.#activeParameterType = isValidParameterForBandType(bandType, 'gain') ? 'gain' : 'frequency'
    this.notifyListeners()
  }

  #ensureSelection(): void {
    if (this.selectedBand) return
    const id = this.#bandOf('0') && '0'
    if (id !== this.#selectedBandId) this.#select(id)
  }

  #rememberPreset(): void {
    this.#preset = this.#core.dspPresetsManager?.selectedPreset
    this.#equalizerPresetId = this.#preset?.equalizerPreset.target?.equalizerPresetId
  }

  /** Others change presets too: the menu of the header, another output device, a synchronisation. */
  readonly #onPresetsChange = (): void => {
    if (this.#isChanging) return
    const [before, equalizerPresetId] = [this.#preset, this.#equalizerPresetId]
    this.#rememberPreset()
    const isOther = before?.dspPresetId !== this.#preset?.dspPresetId
    if (isOther || equalizerPresetId !== this.#equalizerPresetId) {
      this.dialRotation.stopRotation()
      if (isOther && !this.#isStored) this.#keepShared(before?.equalizerPreset.target)
      this.#isStored = true
      this.#curve++
      this.#selectedBandId = undefined
    }
    this.#isFollowingFinger = false
    this.#ensureSelection()
    this.notifyListeners()
  }

  /** The presets' manager keeps what a finger has set so far in a preset, but not in an equaliser that others share. */
  #keepShared(equalizer: EqualizerPreset | undefined): void {
    if (equalizer && EqualizerPreset.get(equalizer.equalizerPresetId, this.#core.store.box(EqualizerPreset)))
      StoredPresets.persistEqualizer(this.#core, equalizer)
  }
}

/** Bands have whole frequencies and orders. */
function set(band: ParametricEqBand, type: DspFilterParameterType, value: number): void {
  switch (type) {
    case 'gain':
      band.gainDb = value
      return
    case 'frequency':
      band.frequency = Math.round(value)
      return
    case 'quality':
      band.q = value
      return
    case 'order':
      band.slope = slopeOfOrder(Math.round(value))
  }
}

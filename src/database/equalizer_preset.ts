import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { ParametricEqSettings } from '#src/dsp/dsp_settings.ts'
import { entity, fill, type Given, hashIndex, integer, naturalKey, optional, text } from './entity.ts'

/** A named parametric equaliser of a profile, which sound-processing presets can share. */
export class EqualizerPreset {
  id = 0
  /** Also its id in the maker's cloud. */
  equalizerPresetId = ''
  name = ''
  profileId = ''
  version: number | undefined
  equalizerSettings: ParametricEqSettings = {}
  /** As last saved. */
  restorePointSettings: ParametricEqSettings = {}

  constructor(fields?: Given<EqualizerPreset, 'equalizerPresetId' | 'name' | 'profileId'>) {
    fill(this, fields)
  }

  get dbEqualizerSettings(): string {
    return toJsonText(ParametricEqSettings, this.equalizerSettings)
  }
  set dbEqualizerSettings(text: string) {
    this.equalizerSettings = fromJsonText(ParametricEqSettings, text)
  }

  get dbRestorePointSettings(): string {
    return toJsonText(ParametricEqSettings, this.restorePointSettings)
  }
  set dbRestorePointSettings(text: string) {
    this.restorePointSettings = fromJsonText(ParametricEqSettings, text)
  }
}

export const equalizerPresetEntity = entity(import.meta.url, EqualizerPreset, 45, '7511235098270659785', [
  integer('id', 1, '1516788916228370706'),
  text('equalizerPresetId', 2, '4109089231096876291', naturalKey(66, '4703563084643882407')),
  text('name', 3, '1916289945197935139', hashIndex(67, '4160244865779286619')),
  text('dbEqualizerSettings', 4, '4006452451581162117'),
  text('dbRestorePointSettings', 6, '4162868363454918384'),
  text('profileId', 7, '6681365090511801840', hashIndex(74, '8852211476182777408')),
  integer('version', 8, '3714826796520340584', optional),
])

import { fromJsonText, toJsonText } from '#common/json_records.ts'
import { ToOne } from '#platform/object_store/to_one.ts'
import { DSPPresetIcon } from '#src/dsp/dsp_preset_icon.ts'
import { DSPSettings } from '#src/dsp/dsp_settings.ts'
import {
  boolean,
  entity,
  fill,
  type Given,
  hashIndex,
  integer,
  naturalKey,
  optional,
  queried,
  relatedBy,
  relationIndex,
  text,
  toOne,
} from './entity.ts'
import { EqualizerPreset } from './equalizer_preset.ts'

/** A named set of sound-processing settings of a profile. */
export class DSPPreset {
  id = 0
  /** Also its id in the maker's cloud. */
  dspPresetId = ''
  name = ''
  profileId = ''
  icon: DSPPresetIcon = 'phone'
  /** As the cloud reports it. */
  modificationTime: string | undefined
  /** Its place in the profile's list. */
  order = 0
  version: number | undefined
  /** Made for a device, not by the user: the cloud hears nothing of it. */
  isVirtual = false
  createdForDeviceId: string | undefined
  dspSettingsWithoutEqPreset: DSPSettings = {}
  /** As last saved. */
  restorePointSettingsWithoutEqPreset: DSPSettings = {}
  /** Its equaliser takes the place of the preset's own. */
  readonly equalizerPreset = new ToOne(EqualizerPreset)
  readonly restorePointEqPreset = new ToOne(EqualizerPreset)

  constructor(fields?: Given<DSPPreset, 'dspPresetId' | 'name' | 'profileId' | 'order'>) {
    fill(this, fields)
  }

  get dbIcon(): string {
    return this.icon
  }
  set dbIcon(name: string) {
    this.icon = DSPPresetIcon.parse(name)
  }

  get dbDSPSettingsWithoutEqPreset(): string {
    return toJsonText(DSPSettings, this.dspSettingsWithoutEqPreset)
  }
  set dbDSPSettingsWithoutEqPreset(text: string) {
    this.dspSettingsWithoutEqPreset = fromJsonText(DSPSettings, text)
  }

  get dbRestorePointSettingsWithoutEqPreset(): string {
    return toJsonText(DSPSettings, this.restorePointSettingsWithoutEqPreset)
  }
  set dbRestorePointSettingsWithoutEqPreset(text: string) {
    this.restorePointSettingsWithoutEqPreset = fromJsonText(DSPSettings, text)
  }
}

export const dspPresetEntity = entity(import.meta.url, DSPPreset, 44, '270860137085228930', [
  integer('id', 1, '3145074008924615717'),
  text('dspPresetId', 2, '6317067554699859615', naturalKey(64, '4276728275565972042')),
  text('name', 3, '5300614704817539718', hashIndex(65, '96476432725811110')),
  text('modificationTime', 4, '7912872292541856696', optional),
  text('dbIcon', 5, '3294868228857460866'),
  integer('order', 8, '9109190280585320112', queried),
  boolean('isVirtual', 9, '4579962142057353509', queried),
  toOne(
    'equalizerPresetId',
    10,
    '2863482046172830281',
    relatedBy('equalizerPreset', 'EqualizerPreset'),
    relationIndex(68, '8550736283320578131'),
  ),
  toOne(
    'restorePointEqPresetId',
    11,
    '5197652426442777637',
    relatedBy('restorePointEqPreset', 'EqualizerPreset'),
    relationIndex(69, '4755584742973881344'),
  ),
  text('dbDSPSettingsWithoutEqPreset', 12, '4847391495535885306'),
  text('dbRestorePointSettingsWithoutEqPreset', 13, '4657347972369522202'),
  text('createdForDeviceId', 14, '2257516372551869497', optional, queried),
  text('profileId', 15, '7904130182137473653', hashIndex(73, '6108078012301012342')),
  integer('version', 16, '7683546821699561379', optional),
])

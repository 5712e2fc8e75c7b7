/*
 * Combines a preset's own sound settings with those of an equaliser preset it may point to, once
 * for the settings in force and once for the last saved ones. Own settings and relations are
 * stored apart; the getters `dspSettings` and `restorePointSettings` merge them on each read, and
 * `isSaved` compares the two results. Code that wants only the preset's own values, such as
 * `makeCopy` and the `db` accessors, has to use the `WithoutEqPreset` fields.
 */
import * as z from 'zod'
import { isEqual } from '#common/equality.ts'
import {
  fromJsonText,
  type JsonObject,
  orElse,
  orNone,
  toJson,
  toJsonText,
  wholeNumber,
} from '#common/json_records.ts'
import { random } from '#common/random.ts'
import type { Box } from '#platform/object_store/box.ts'
import { ToOne } from '#platform/object_store/to_one.ts'
import { DSPPresetIcon, SentDSPPresetIcon } from '#src/records/sound/dsp_preset_icon.ts'
import { DSPSettings, newDSPSettings, setEnabledStateByInteraction } from '#src/records/sound/dsp_settings.ts'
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

/** Its relations are not in it: they need the store. */
const SentPreset = z.object({
  dspPresetId: z.string(),
  name: z.string(),
  icon: orElse(SentDSPPresetIcon, (): DSPPresetIcon => 'phone'),
  modificationTime: orNone(z.string()),
  version: orNone(wholeNumber),
  profileId: z.string(),
  dspSettings: orElse(DSPSettings, newDSPSettings),
  restorePointSettings: orElse(DSPSettings, newDSPSettings),
  order: wholeNumber,
  isVirtual: orElse(z.boolean(), () => false),
  createdForDeviceId: orNone(z.string()),
})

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
  /**
   * Each preset calls `newDSPSettings` for itself, and twice, because settings are changed in
   * place and the restore point must not change with them.
   */
  dspSettingsWithoutEqPreset = newDSPSettings()
  /** As last saved. */
  restorePointSettingsWithoutEqPreset = newDSPSettings()
  /** Its equaliser takes the place of the preset's own. */
  readonly equalizerPreset = new ToOne(EqualizerPreset)
  readonly restorePointEqPreset = new ToOne(EqualizerPreset)

  constructor(fields?: Given<DSPPreset, 'dspPresetId' | 'name' | 'profileId' | 'order'>) {
    // `fill` assigns by name, so a given `dspSettings` or `restorePointSettings` goes through its
    // setter into the matching `WithoutEqPreset` field.
    fill(this, fields)
  }

  static get(dspPresetId: string, box: Box<DSPPreset>): DSPPreset | undefined {
    // `dspPresetId` is a natural key, so at most one preset can match.
    return box.query({ dspPresetId }).findUnique()
  }

  /** What is in force, to be read and changed in place. What is set is the preset's own. */
  get dspSettings(): DSPSettings {
    const own = this.dspSettingsWithoutEqPreset
    const equalizer = this.equalizerPreset.target
    // The spread is shallow. A change inside a nested object reaches the preset's own settings or,
    // for `parametricEq`, the equaliser preset. With an equaliser linked, replacing a top-level
    // member changes only this temporary object.
    return equalizer ? { ...own, parametricEq: equalizer.equalizerSettings } : own
  }
  set dspSettings(settings: DSPSettings) {
    this.dspSettingsWithoutEqPreset = settings
  }

  get restorePointSettings(): DSPSettings {
    const own = this.restorePointSettingsWithoutEqPreset
    const equalizer = this.restorePointEqPreset.target
    // Unlike in `dspSettings`, the preset's own part is a deep copy when an equaliser is linked.
    // `parametricEq` is still the equaliser preset's object.
    return equalizer ? { ...structuredClone(own), parametricEq: equalizer.equalizerSettings } : own
  }
  set restorePointSettings(settings: DSPSettings) {
    this.restorePointSettingsWithoutEqPreset = settings
  }

  get isSaved(): boolean {
    // Equal settings are not enough: two equaliser presets may hold the same values, and switching
    // from one to the other is still a change. With none on either side both ids are undefined,
    // which counts as equal.
    return (
      isEqual(this.dspSettings, this.restorePointSettings) &&
      this.equalizerPreset.target?.equalizerPresetId === this.restorePointEqPreset.target?.equalizerPresetId
    )
  }

  get isParametricEqEnabled(): boolean {
    return this.dspSettings.parametricEq.isEnabled
  }

  setParametricEqEnabledState(enabled: boolean): void {
    // Both places are set. While an equaliser is linked, `dspSettings` shows its state and hides
    // the own one; once it is unlinked, the own one shows again. Two objects may thus have
    // changed, and this method puts neither into its box.
    setEnabledStateByInteraction(this.dspSettingsWithoutEqPreset.parametricEq, enabled, { forceState: true })
    const equalizer = this.equalizerPreset.target
    if (equalizer) equalizer.equalizerSettings.isEnabled = enabled
  }

  /** A preset of the user's own with the same settings, first in the list. */
  makeCopy(name: string, profileId: string): DSPPreset {
    // `isVirtual` and `createdForDeviceId` are not passed on, so the copy of a device's preset is
    // an ordinary one. Cloning the `WithoutEqPreset` fields keeps the equaliser's values out of
    // the copy's own settings, and later edits of either preset don't reach the other.
    const copy = new DSPPreset({
      dspPresetId: random.uuid(),
      name,
      profileId,
      order: 1,
      version: this.version,
      icon: this.icon,
      dspSettings: structuredClone(this.dspSettingsWithoutEqPreset),
      restorePointSettings: structuredClone(this.restorePointSettingsWithoutEqPreset),
    })
    // The equaliser presets themselves are shared, not copied: a change to one shows in both
    // presets.
    copy.equalizerPreset.target = this.equalizerPreset.target
    copy.restorePointEqPreset.target = this.restorePointEqPreset.target
    return copy
  }

  /** Fails for what is no preset. Which equaliser presets it uses is for the caller to see to. */
  static fromJson(json: unknown): DSPPreset {
    // The schema drops keys it doesn't know. That matters for the equaliser ids that `toJson`
    // adds: `fill` would otherwise put a plain string in place of the `ToOne` objects.
    return new DSPPreset(SentPreset.parse(json))
  }

  toJson(): JsonObject {
    // The settings are read through the getters, so a linked equaliser's values are already in
    // them. The ids are added by hand, null for none.
    return {
      ...toJson(SentPreset, this),
      equalizerPreset: this.equalizerPreset.target?.equalizerPresetId ?? null,
      restorePointEqPreset: this.restorePointEqPreset.target?.equalizerPresetId ?? null,
    }
  }

  toString(): string {
    const { name, icon, dspPresetId, isSaved, isVirtual } = this
    return `[DSPPreset - name: ${name}, icon: ${icon}, id: ${dspPresetId}, isSaved: ${isSaved}, isVirtual: ${isVirtual}]`
  }

  get dbIcon(): string {
    return this.icon
  }
  set dbIcon(name: string) {
    // Throws for an unknown name, whereas `SentPreset` has "phone" to fall back on.
    this.icon = DSPPresetIcon.parse(name)
  }

  get dbDSPSettingsWithoutEqPreset(): string {
    // Only the own settings are stored; the merged ones would overwrite the preset's own equaliser
    // with that of the linked one.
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

/**
 * Ids 6 and 7 are not in the list and must not be given out again: the next property takes 17 and
 * goes last. The names given to `relatedBy` must match the `ToOne` fields of the class.
 */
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

/*
 * Keeps parametric equalisers as records that pass between two outer forms: the JSON object
 * exchanged through `fromJson` and `toJson`, and the store's record, where both settings are
 * texts. One schema, `SentPreset`, serves both JSON directions, so a field added there is read and
 * written alike. The store never sees the settings objects themselves: the entity names the `db`
 * accessors, which convert on the way in and out.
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
import type { Box } from '#platform/object_store/box.ts'
import { ParametricEqSettings } from '#src/records/sound/parametric_eq.ts'
import { entity, fill, type Given, hashIndex, integer, naturalKey, optional, text } from './entity.ts'

/**
 * The record's own `id` is left out, so it neither leaves with `toJson` nor comes in with
 * `fromJson`. The fallbacks are functions that build a new object at each call, so two presets
 * don't end up sharing one settings object.
 */
const SentPreset = z.object({
  equalizerPresetId: z.string(),
  name: z.string(),
  profileId: z.string(),
  version: orNone(wholeNumber),
  equalizerSettings: orElse(ParametricEqSettings, () => ({ isEnabled: false })),
  restorePointSettings: orElse(ParametricEqSettings, () => ({ isEnabled: false })),
})

/** A named parametric equaliser of a profile, which sound-processing presets can share. */
export class EqualizerPreset {
  id = 0
  /** Also its id in the maker's cloud. */
  equalizerPresetId = ''
  name = ''
  profileId = ''
  version: number | undefined
  equalizerSettings: ParametricEqSettings = { isEnabled: false }
  /** As last saved. */
  restorePointSettings: ParametricEqSettings = { isEnabled: false }

  constructor(fields?: Given<EqualizerPreset, 'equalizerPresetId' | 'name' | 'profileId'>) {
    fill(this, fields)
  }

  /**
   * Absence is answered with undefined instead of an error, so the caller has to handle it.
   */
  static get(equalizerPresetId: string, box: Box<EqualizerPreset>): EqualizerPreset | undefined {
    return box.query({ equalizerPresetId }).findUnique()
  }

  /**
   * Worked out at each read, so there is no flag to keep in step. A preset becomes saved when its
   * restore point is made equal to its current settings.
   */
  get isSaved(): boolean {
    return isEqual(this.equalizerSettings, this.restorePointSettings)
  }

  /** Fails for what is no preset. */
  static fromJson(json: unknown): EqualizerPreset {
    // Parsing comes first, so input that the schema refuses throws before a preset exists.
    return new EqualizerPreset(SentPreset.parse(json))
  }

  toJson(): JsonObject {
    return toJson(SentPreset, this)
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

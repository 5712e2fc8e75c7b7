import * as z from 'zod'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { defaultHeadphonePresetRepositoryUrl } from '#src/records/sound/headphone_preset_repository.ts'
import { bool, json, text, texts } from './preference_field.ts'
import { named, preferences } from './preferences_namespace.ts'

const byDeviceId = <Schema extends z.ZodType>(schema: Schema) =>
  json(z.record(z.string(), schema), () => ({}) as Record<string, z.output<Schema>>)

/** What the sound-processing screens remember. */
export class DSPPreferences extends preferences('DSPPreferences', {
  /** The id of the preset that was selected last, by profile and then by output device. */
  dspPresetByProfileAudioOutputId: named(
    'dspPresetByProfileAndAudioOutputId',
    byDeviceId(z.record(z.string(), z.string())),
  ),
  /** What the playback engine reported about each output device. */
  audioDeviceExtraDataByDeviceId: byDeviceId(z.unknown()),
  audioDeviceExtraDataIsFullData: byDeviceId(z.boolean()),
  /** Whether the equaliser shows the selected band larger. */
  equalizerInterfaceBandAutoZoom: bool(),
  virtualPresetNoSavePromptDeviceIds: texts(),
  showEqualizerPresetAutoSaveHint: bool(true),
  headphoneEqCustomRepositoryUrl: named('headphoneEqCustomRepositoryUrlField', {
    ...text(),
    absent: defaultHeadphonePresetRepositoryUrl,
  }),
}) {
  selectPreset(
    { profileId, dspPresetId }: Pick<DSPPreset, 'profileId' | 'dspPresetId'>,
    { deviceId }: { readonly deviceId: string },
    extraData?: Readonly<Record<string, unknown>>,
    isFullData = false,
  ): void {
    const presets = this.dspPresetByProfileAudioOutputId
    this.dspPresetByProfileAudioOutputId = {
      ...presets,
      [profileId]: { ...presets[profileId], [deviceId]: dspPresetId },
    }
    if (!isFullData) return
    this.audioDeviceExtraDataByDeviceId = {
      ...this.audioDeviceExtraDataByDeviceId,
      [deviceId]: extraData ?? null,
    }
    this.audioDeviceExtraDataIsFullData = { ...this.audioDeviceExtraDataIsFullData, [deviceId]: true }
  }
}

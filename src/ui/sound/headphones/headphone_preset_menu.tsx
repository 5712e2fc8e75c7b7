/*
 * Turns the headphone equaliser of the selected DSP preset into a named equaliser preset, or takes
 * it out of that DSP preset again. Saving reads the settings first, then asks for a name in a
 * dialog whose validator settles clashes, and only afterwards creates, fills and saves the new
 * preset. Clearing asks nothing: it puts bare settings in place and hands the same DSP preset back
 * to its manager.
 */
import type { Core } from '#src/core/core.ts'
import type { EqualizerPresetsManager } from '#src/dsp/equalizer_presets_manager.ts'
import { S } from '#src/l10n/s.ts'
import { headphoneParametricEq } from '#src/records/sound/dsp_settings.ts'
import { defaultHeadphonePresetRepositoryUrl } from '#src/records/sound/headphone_preset_repository.ts'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { validateNameAsUnique } from '#src/ui/prompts/unique_name_prompt.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

type PresetsCore = Pick<Core, 'dspPresetsManager' | 'equalizerPresetsManager'>

/** Asks about a name that is taken: whoever saves nevertheless gets it with a number. None: another name is wanted. */
export async function newPresetNameValidator(
  context: ViewContext,
  manager: Pick<EqualizerPresetsManager, 'isPresetNameUnique' | 'getUniquePresetName'>,
  name: string,
): Promise<string | undefined> {
  const { duplicateEqPresetName: title, theresAlreadyAnEqPresetNamed: message } = S.of(context)
  const texts = { title, message: message(name) }
  const isUnique = await validateNameAsUnique(context, manager.isPresetNameUnique(name), texts)
  // The three answers must stay apart: a plain test for falsiness would turn a refusal into a
  // numbered name.
  if (isUnique === undefined) return undefined
  return isUnique ? name : manager.getUniquePresetName(name)
}

/** What can be done with the equaliser that was chosen for the headphones. */
export const HeadphonePresetMenu = {
  /** As one of the user's own, under a name that is asked for. */
  async saveAsEqualizerPreset(context: ViewContext, core: PresetsCore): Promise<void> {
    const { dspPresetsManager, equalizerPresetsManager: manager } = core
    const headphoneEq = dspPresetsManager?.selectedPreset.dspSettings.headphoneEq
    // Checked before the dialog, so nobody types a name for a choice that is incomplete.
    if (!manager || !headphoneEq?.vendor || !headphoneEq.product || !headphoneEq.equalizer) return
    const s = S.of(context)
    const name = await new StringInputModal(s.saveAsEqualizerPreset, {
      hintText: s.presetName,
      initialText: `${headphoneEq.equalizer.author} - ${headphoneEq.product.name}`,
      inputValidator: text => newPresetNameValidator(context, manager, text),
      constrainHeight: false,
    }).show(context)
    // Nothing has been created up to here, so leaving without a name needs no clearing up.
    if (!name) return
    const preset = manager.createPreset(name)
    preset.equalizerSettings = headphoneParametricEq(headphoneEq)
    manager.saveChanges(preset)
    // The view may have gone while the dialog was awaited. The preset is saved by now either way;
    // only the toast needs the view.
    if (context.mounted) ToastBar.showInfoToast(context, s.savedToEqPresets, 'info')
  },

  clearSelectedHeadphonePreset({ dspPresetsManager: manager }: PresetsCore): void {
    if (!manager) return
    const { selectedPreset } = manager
    // The object is replaced as a whole, so vendor, product and equaliser vanish together and none
    // of them can be left over without the others.
    selectedPreset.dspSettingsWithoutEqPreset.headphoneEq = {
      isEnabled: false,
      repositoryUrl: defaultHeadphonePresetRepositoryUrl(),
    }
    manager.updatePreset(selectedPreset)
  },
}

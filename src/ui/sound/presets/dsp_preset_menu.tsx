/*
 * Opens a menu for one preset, headed by its row, with entries to copy, edit or delete it. Each
 * entry starts its own dialog without the menu waiting for it, and the manager is changed only
 * once that dialog has an answer or, for editing, by the drawer it opens.
 */
import { unawaited } from '#common/failures.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import type { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { S } from '#src/l10n/s.ts'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { divider, header, leadingRow } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListMenu } from '#src/ui/menus/list_menu.tsx'
import { deleteWithPrompt } from '#src/ui/prompts/rename_and_delete.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { SoundCore } from '../drawers/dsp_preset_change_builder.tsx'
import { DspPresetModificationDrawer } from './dsp_preset_modification_drawer.tsx'
import { DSPPresetRow } from './dsp_preset_row.tsx'

/** What can be done with a preset. */
export const DspPresetMenu = {
  show(context: ViewContext, core: SoundCore, preset: DSPPreset): Promise<string | undefined> {
    const { dspPresetsManager: manager } = core
    // Without a manager no menu appears, and the caller gets the same kind of promise, already
    // settled.
    if (!manager) return Promise.resolve(undefined)
    // Settled when the menu opens; it affects just the look of the row at the top, which can't be
    // pressed.
    const isSelected = preset.dspPresetId === manager.selectedPreset.dspPresetId
    const edit = () => new DspPresetModificationDrawer(core, preset).show(context)
    return ListMenu.show(context, [
      header(
        <DSPPresetRow preset={preset} isSelected={isSelected} isInteractive={false} useContextMenu={false} />,
      ),
      divider,
      leadingRow(context, 'makeACopy', () => unawaited(copy(context, manager, preset), 'copying a preset')),
      leadingRow(context, 'editPreset', () => unawaited(edit(), 'editing a preset')),
      leadingRow(context, 'deletePreset', () => {
        const { deletePreset: title } = S.of(context)
        // Handed to the prompt as a function, so choosing the entry doesn't delete anything yet.
        const remove = () => manager.deletePreset(preset)
        const question = { title, name: preset.name, remove, isBold: true }
        unawaited(deleteWithPrompt(context, question), 'deleting a preset')
      }),
    ])
  },
}

async function copy(context: ViewContext, manager: DSPPresetsManager, preset: DSPPreset): Promise<void> {
  const s = S.of(context)
  // The field starts with a name derived from that of the original, which can be accepted as it
  // is.
  const name = await new StringInputModal(s.newPreset, { initialText: s.xCopy(preset.name) }).show(context)
  // An empty name counts like no answer: nothing is copied.
  if (name) manager.copyPreset(name, preset)
}

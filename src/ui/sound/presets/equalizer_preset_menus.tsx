/*
 * Lets the user see, choose, save, copy, rename, delete and reset equaliser presets for the
 * selected sound preset. A button shows the current name and opens a menu of all presets, from
 * which each row leads to a second menu for that one preset. The shared state is the
 * `equalizerPreset.target` of the selected preset: it says which equaliser preset is in use, and
 * is undefined when the curve belongs to the sound preset alone. Changes to it are followed by
 * `updatePreset` on the sound presets' manager, while the equaliser presets themselves go through
 * their own manager.
 */
import type { ReactNode } from 'react'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import type { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { DropDownIcon } from '#src/design_system/controls/menus/drop_down_icon.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { parametricEqWithDefaults } from '#src/records/sound/parametric_eq.ts'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { divider, header, heading, leadingRow, rowForId } from '#src/ui/menus/common_list_menu_items.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { ListMenu, type ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { deleteWithPrompt } from '#src/ui/prompts/rename_and_delete.tsx'
import { newPresetNameValidator } from '#src/ui/sound/headphones/headphone_preset_menu.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/**
 * Either manager may be missing, so code that can run without a profile has to check, while the
 * menus go through `managersOf`.
 */
export type EqualizerPresetsCore = Pick<Core, 'dspPresetsManager' | 'equalizerPresetsManager'>

/** Both are there whenever a profile is. */
const managersOf = ({ dspPresetsManager, equalizerPresetsManager }: EqualizerPresetsCore) => ({
  presets: dspPresetsManager!,
  equalizers: equalizerPresetsManager!,
})

/** Has the selected preset use this equaliser, or one of its own. */
function tie(
  { dspPresetsManager: manager }: EqualizerPresetsCore,
  equalizer: EqualizerPreset | undefined,
): void {
  // Without a manager there is no selected preset to change, so the call does nothing.
  if (!manager) return
  manager.selectedPreset.equalizerPreset.target = equalizer
  manager.updatePreset(manager.selectedPreset)
}

/**
 * Compares ids and not objects, so a second object for the same equaliser preset still counts as
 * in use. With no manager or no target the left side is undefined, which matches no real id.
 */
const isInUse = ({ dspPresetsManager }: EqualizerPresetsCore, { equalizerPresetId }: EqualizerPreset) =>
  dspPresetsManager?.selectedPreset.equalizerPreset.target?.equalizerPresetId === equalizerPresetId

export interface DspEqualizerPresetPopupProps {
  core: EqualizerPresetsCore
  /** Stands above the name of the preset. */
  title: ReactNode
  automationId?: string
}

/** Shows which equaliser preset is in use, and leads to all of them. */
export function DspEqualizerPresetPopup({
  core,
  title,
  automationId = 'dsp_eq_preset_popup',
}: DspEqualizerPresetPopupProps) {
  const context = useViewContext()
  const s = useS()
  const isLight = useColorTheme().brightness === 'light'
  // The name shown hangs on both managers: choosing and resetting go through this one, renaming
  // through the other.
  useListenable(core.dspPresetsManager)
  useListenable(core.equalizerPresetsManager)
  // With no equaliser preset tied, the button shows the text about saving one. The name is also
  // the key of the text below, so a changed name is a new child for the swapper and not new text
  // in the old one.
  const name = core.dspPresetsManager?.selectedPreset.equalizerPreset.target?.name ?? s.saveEqPreset
  const open = () => unawaited(DspEqualizerPresetListMenu.show(context, core), 'the equaliser presets')
  return (
    <View ref={context.ref} style={{ alignItems: 'flex-start' }}>
      <InteractionScaler onTap={open} automationId={automationId} style={{ maxWidth: '100%' }}>
        {title}
        <View style={{ flexDirection: 'row', alignItems: 'center' }}>
          <AnimatedContentSwapper alignment="centerStart" style={{ flexShrink: 1 }}>
            <BodyText
              key={name}
              bodyTextType="bodyText2"
              maxTextLines={1}
              overflowType="ellipsis"
              automationId={derivedAutomationId(automationId, 'name')}
            >
              {name}
            </BodyText>
          </AnimatedContentSwapper>
          <DropDownIcon size={22} width={22} color={isLight ? '#2c2c2c99' : '#ffffff99'} />
        </View>
      </InteractionScaler>
    </View>
  )
}

/**
 * Makes a header item in a secondary colour, used for the caption above the saved presets and for
 * the line that stands in when there are none.
 */
const note = (text: string, bodyTextType: 'bodyText2' | 'bodyText3' = 'bodyText2') =>
  header(
    <BodyText bodyTextType={bodyTextType} colorId={colorIds.secondaryText}>
      {text}
    </BodyText>,
  )

/** All equaliser presets of the profile, and what can be done with the present curve. */
const DspEqualizerPresetListMenu = {
  show(context: ViewContext, core: EqualizerPresetsCore): Promise<string | undefined> {
    const { presets, equalizers } = managersOf(core)
    const s = S.of(context)
    // A function and not a finished list, so that each building reads the selected preset and the
    // saved ones afresh.
    const items = (): ListMenuItem[] => {
      const { dspSettings, equalizerPreset } = presets.selectedPreset
      // Defaults are filled in on both sides before comparing, so a setting that was merely left
      // out does not count as a change.
      const isFlat = isEqual(parametricEqWithDefaults(dspSettings.parametricEq), untouched())
      // The rows follow from two facts. An untied, changed curve gives both rows, an untied flat
      // one just the saving, and a tied, changed one just the resetting. A tied flat curve gives
      // neither, and then the second divider is left out too.
      const changes = [
        ...(equalizerPreset.target ? [] : [creatingRow(context, core)]),
        ...(isFlat ? [] : [resettingRow(context, core)]),
      ]
      const saved = equalizers.listEqualizerPresets()
      return [
        heading(s.equalizerPresets),
        divider,
        ...changes,
        ...(changes.length > 0 ? [divider] : []),
        note(inCapitals(s.savedEqPresets), 'bodyText3'),
        ...saved.map(preset => DspEqualizerPresetListMenu.rowForPreset(core, context, preset)),
        ...(saved.length === 0 ? [note(s.youHaveNoSavedEqPresets)] : []),
      ]
    }
    // Given as the listenable because the second menu can copy, rename or delete presets while
    // this list is still up.
    return ListMenu.showWithListMenuItemsBuilder(context, items, { listenable: equalizers })
  },

  rowForPreset(core: EqualizerPresetsCore, context: ViewContext, preset: EqualizerPreset): ListMenuItem {
    const isActive = isInUse(core, preset)
    // Opens from the button inside the row, apart from the row's own `onSelected`, so looking at
    // what can be done with a preset does not choose it.
    const openMenu = () =>
      unawaited(DspEqualizerPresetMenu.show(context, core, preset), 'an equaliser preset')
    return {
      type: 'row',
      content: (
        <View style={{ flexDirection: 'row', alignItems: 'center', marginVertical: -10 }}>
          <BodyText
            bodyTextType="bodyText1"
            highlightValue={isActive}
            colorId={isActive ? colorIds.primaryText : colorIds.secondaryLink}
            maxTextLines={1}
            overflowType="ellipsis"
            style={{ flex: 1 }}
          >
            {preset.name}
          </BodyText>
          <ContextMenuButton iconSize={24} width={44} onTap={openMenu} automationId="dsp_eq_preset_more" />
        </View>
      ),
      automationId: 'dsp_eq_preset_row',
      // Choosing a preset also turns the equaliser on, so a choice made while it was off takes
      // effect. Both changes are made before the one `updatePreset` that passes them on.
      onSelected: () => {
        const { presets, equalizers } = managersOf(core)
        presets.selectedPreset.equalizerPreset.target = preset
        presets.selectedPreset.setParametricEqEnabledState(true)
        equalizers.update(preset)
        presets.updatePreset(presets.selectedPreset)
        return true
      },
    }
  },
}

/**
 * Builds a new value on each call, since resetting stores the result in a preset and the
 * comparison for flatness needs an unchanged one.
 */
const untouched = () => parametricEqWithDefaults({ isEnabled: false })

/**
 * Returns false because the name is still to be asked for over this menu; `create` closes the menu
 * itself once it is done.
 */
const creatingRow = (context: ViewContext, core: EqualizerPresetsCore) =>
  rowForId(
    context,
    'newEqualizerPreset',
    drawer => {
      unawaited(create(drawer, core), 'a new equaliser preset')
      return false
    },
    { highlightValue: true },
  )

async function create(drawer: ViewContext, core: EqualizerPresetsCore): Promise<void> {
  const { presets, equalizers } = managersOf(core)
  const s = S.of(drawer)
  const name = await new StringInputModal(s.saveAsEqualizerPreset, {
    hintText: s.presetName,
    // The names already taken are those of the equaliser presets, hence their manager and not the
    // one for sound presets.
    inputValidator: text => newPresetNameValidator(drawer, equalizers, text),
    constrainHeight: false,
  }).show(drawer)
  // No name, or an empty one, ends here with nothing created and the menu still open.
  if (!name) return
  // Read after the name was given, so the curve saved is the one in force at that moment.
  const { parametricEq } = presets.selectedPreset.dspSettings
  const preset = equalizers.createPreset(name)
  // The deep copy keeps the new preset from sharing nested objects with the selected preset;
  // otherwise a change made in place to one would show up in the other.
  preset.equalizerSettings = structuredClone(parametricEqWithDefaults(parametricEq))
  equalizers.saveChanges(preset)
  // Tied after the curve is stored, so the selected preset points to an equaliser preset that
  // already holds it.
  tie(core, preset)
  const { dspPreferences } = di.get(PreferencesManager)
  // The hint is shown for the first preset saved while the flag is set. The flag is then cleared,
  // so later ones close the menu without a toast.
  if (dspPreferences.showEqualizerPresetAutoSaveHint) {
    ToastBar.showInfoToast(drawer, s.changesToEqPresetsAreSavedAutomatically)
    dspPreferences.showEqualizerPresetAutoSaveHint = false
  }
  drawer.route?.close()
}

function resettingRow(context: ViewContext, core: EqualizerPresetsCore): ListMenuItem {
  const { presets } = managersOf(core)
  // Drops the tie and puts a flat curve into the sound preset, with one update for both. The
  // selected preset is looked up on each call, so it is the one selected when the reset happens.
  const reset = () => {
    const { selectedPreset } = presets
    selectedPreset.equalizerPreset.target = undefined
    selectedPreset.dspSettings.parametricEq = untouched()
    presets.updatePreset(selectedPreset)
  }
  return rowForId(context, 'resetEqualizerPresetChanges', drawer => {
    // With a tie the curve can be had again by choosing the equaliser preset, so no question is
    // asked. Without one it exists just in the sound preset and would be lost, hence the warning
    // below.
    if (presets.selectedPreset.equalizerPreset.target) {
      // The equaliser preset keeps its curve.
      reset()
      return true
    }
    const s = S.of(drawer)
    const question = showWarningPrompt(drawer, {
      type: 'alert',
      title: s.resetEqualizer,
      body: <BodyText bodyTextType="bodyText2">{s.thisWillResetTheEqualizerToDefaultSettings}</BodyText>,
      confirmText: s.reset,
      // The row has returned false by now, so the menu has to be closed here. If the user
      // declines, this does not run and the curve stays as it was.
      onConfirm: () => {
        reset()
        drawer.route?.close()
      },
    })
    unawaited(question, 'resetting the equaliser')
    return false
  })
}

/** What can be done with an equaliser preset. */
const DspEqualizerPresetMenu = {
  show(
    context: ViewContext,
    core: EqualizerPresetsCore,
    preset: EqualizerPreset,
  ): Promise<string | undefined> {
    const { equalizers } = managersOf(core)
    const s = S.of(context)
    const copy = async () => {
      const options = { initialText: s.xCopy(preset.name) }
      const name = await new StringInputModal(s.copyEqualizerPreset, options).show(context)
      // The copy is put to use at once, whether or not the preset it was made from was in use.
      if (name) tie(core, equalizers.copyPreset(name, preset))
    }
    const rename = async () => {
      const options = { initialText: preset.name }
      const name = await new StringInputModal(s.renameEqualizerPreset, options).show(context)
      if (!name) return
      // Asked before the rename, so the answer does not depend on what renaming does to the
      // preset. If it was in use, the selected preset is then tied to the one the rename returns.
      const isActive = isInUse(core, preset)
      const renamed = equalizers.renamePreset(name, preset)
      if (isActive) tie(core, renamed)
    }
    // Moves the selected preset to another equaliser preset before deleting, so it is not left
    // pointing to a deleted one. With A, B and C listed in that order and A in use, B takes over.
    // If A is the last one, `find` gives undefined and the tie is dropped. A preset that is not in
    // use is deleted without touching the selection.
    const remove = () => {
      const isOther = ({ equalizerPresetId }: EqualizerPreset) =>
        equalizerPresetId !== preset.equalizerPresetId
      if (isInUse(core, preset)) tie(core, equalizers.listEqualizerPresets().find(isOther))
      equalizers.deletePreset(preset)
    }
    const title = s.deleteEqualizerPreset
    return ListMenu.show(context, [
      heading(preset.name),
      divider,
      leadingRow(context, 'makeACopy', () => unawaited(copy(), 'copying an equaliser preset')),
      leadingRow(context, 'renameEqPreset', () => unawaited(rename(), 'renaming an equaliser preset')),
      leadingRow(context, 'deleteEqPreset', () =>
        unawaited(
          deleteWithPrompt(context, { title, name: preset.name, remove, isBold: true }),
          'deleting an equaliser preset',
        ),
      ),
    ])
  },
}

/*
 * Shows a drawer with a text field for the name of a preset and a choice of icons, and writes both
 * through `dspPresetsManager` when the user confirms. The drawer object owns the state: the text
 * controller, the focus controller and the icon picked last. It hands these to `Body` together
 * with callbacks for picking and saving, so the view itself stores nothing. Saving checks the
 * text, settles a clash of names, then edits or creates the preset and closes the route last, so
 * each earlier way out leaves the drawer open with what was entered.
 */
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { PrimaryButton, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { StandardTextField } from '#src/design_system/controls/inputs/text_fields.tsx'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import type { DSPPresetIcon } from '#src/records/sound/dsp_preset_icon.ts'
import { validateNameAsUnique } from '#src/ui/prompts/unique_name_prompt.tsx'
import { BaseDspSettingsDrawer } from '#src/ui/sound/pieces/base_dsp_settings_drawer.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import { FocusController } from '#toolkit/tree/focus.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { TextController } from '#toolkit/views/text_input.tsx'
import { DspSettingsDrawerSection } from '../drawers/dsp_settings_drawer_parts.tsx'
import { DspPresetIconSelectionRadioGroup } from './dsp_preset_icons.tsx'

/** Names a new preset and gives it its icon, or does so anew for one that is there. One made for a device is then the user's own. */
export class DspPresetModificationDrawer extends BaseDspSettingsDrawer {
  readonly diagnosticName = 'DSP Preset Modification Drawer'
  protected override readonly avoidsKeyboard = true
  readonly #preset: DSPPreset | undefined
  readonly #name: TextController
  readonly #focus = new FocusController()
  /**
   * A plain field that nothing listens to: picks are kept here until they are saved.
   */
  #icon: DSPPresetIcon

  /** Without a preset it makes a new one. */
  constructor(core: Pick<Core, 'dspPresetsManager'>, preset?: DSPPreset) {
    super(core)
    this.#preset = preset
    this.#name = new TextController(preset?.name)
    // A new preset saved without a pick gets the 'headphones' icon.
    this.#icon = preset?.icon ?? 'headphones'
  }

  protected override get appBarHeight() {
    return 64
  }

  header() {
    return <Header preset={this.#preset} />
  }

  override body() {
    return (
      <Body
        name={this.#name}
        focus={this.#focus}
        initialIcon={this.#icon}
        onIconSelected={icon => {
          this.#icon = icon
          // The focus controller belongs to the name field, so picking an icon ends the typing
          // there.
          this.#focus.blur()
        }}
        save={context => this.#save(context)}
      />
    )
  }

  async #save(context: ViewContext): Promise<void> {
    const s = S.of(context)
    const manager = this.core.dspPresetsManager
    const preset = this.#preset
    // The text is read before the first wait, so the name that was checked is the name that is
    // saved. The icon is read after the wait.
    const { text } = this.#name
    if (!manager) return
    // The save button is enabled for any non-empty text, so a name of nothing but spaces gets this
    // far and is refused here.
    if (!text.trim()) {
      ToastBar.showErrorToast(context, s.pleaseEnterAPresetName)
      return
    }
    // A new preset gets its name without outer spaces, so ' Bass ' becomes 'Bass'. An existing one
    // takes the text as typed.
    const wanted = preset ? text : text.trim()
    // A preset that keeps its name counts as unique without asking the manager, so that changing
    // just the icon is not taken for a clash with itself.
    const isUnique = await validateNameAsUnique(
      context,
      wanted === preset?.name || manager.isPresetNameUnique(wanted),
      { title: s.duplicatePresetName, message: s.theresAlreadyAPresetNamed(wanted) },
    )
    // There are three answers: undefined stops with nothing written, true takes the name as it is,
    // and false lets the manager derive a free name from it.
    if (isUnique === undefined) return
    const name = isUnique ? wanted : manager.getUniquePresetName(wanted)
    if (preset) manager.editPreset(this.#icon, name, preset)
    else manager.createPreset(this.#icon, name)
    context.route?.close()
  }
}

/**
 * The title depends on two facts: no preset means a new one, a virtual preset is to be saved, and
 * one that is not virtual is to be edited.
 */
function Header({ preset }: { preset: DSPPreset | undefined }) {
  const { newPreset, savePreset, editPreset } = useS()
  return (
    <SerifHeadingText headingType="heading2">
      {preset ? (preset.isVirtual ? savePreset : editPreset) : newPreset}
    </SerifHeadingText>
  )
}

interface BodyProps {
  name: TextController
  focus: FocusController
  initialIcon: DSPPresetIcon
  onIconSelected: (icon: DSPPresetIcon) => void
  /**
   * Needs the context of the mounted body, since the toast, the prompt and the closing of the
   * route all go through it.
   */
  save: (context: ViewContext) => Promise<void>
}

function Body({ name, focus, initialIcon, onIconSelected, save }: BodyProps) {
  const context = useViewContext()
  const s = useS()
  // Typing changes the controller but not the props. Without this the save button would keep the
  // state it had when first drawn.
  useListenable(name)
  // Serves both the button and submitting from the field. Submitting does not look at the state of
  // the button, so an empty text can reach the save, which checks for it.
  const confirm = () => unawaited(save(context), 'saving a preset')
  return (
    <View ref={context.ref} style={{ paddingTop: 36 }}>
      <DspSettingsDrawerSection
        title={s.presetName}
        titleColorId={colorIds.tertiaryText}
        logSectionName="Preset Name"
      >
        <StandardTextField
          editingController={name}
          focusNode={focus}
          hintText={s.presetNameHintDots}
          accessibilityLabel={s.presetName}
          displayClearSuffixWidget
          selectTextOnFocus
          onSubmitted={confirm}
          automationId="dsp_preset_name"
          clearButtonAutomationId="dsp_preset_name_clear"
        />
      </DspSettingsDrawerSection>
      <DspSettingsDrawerSection
        title={s.selectYourIcon}
        titleColorId={colorIds.tertiaryText}
        logSectionName="Preset Icon"
      >
        <DspPresetIconSelectionRadioGroup initialIcon={initialIcon} onSelected={onIconSelected} />
      </DspSettingsDrawerSection>
      <View style={{ flexDirection: 'row', justifyContent: 'center', gap: 16, paddingBottom: 16 }}>
        <SecondaryButton automationId="dsp_preset_cancel" onTap={() => context.route?.close()}>
          {s.cancel}
        </SecondaryButton>
        <PrimaryButton
          automationId="dsp_preset_save"
          enabledState={name.text ? 'enabled' : 'disabled'}
          onTap={confirm}
        >
          {s.save}
        </PrimaryButton>
      </View>
    </View>
  )
}

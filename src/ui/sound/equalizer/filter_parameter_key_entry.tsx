/*
 * Lets the values of one band be typed in a dialog with a single field. A KeyEntry joins the field
 * to the band that was selected when the dialog opened, and outlives the dialog's content.
 * Switching to another parameter applies the text first; closing the dialog applies the last one.
 * If the band stops being the one shown, the content closes the dialog and the text is dropped.
 */
import { useEffect, useState } from 'react'
import { SerifHeadingTextField } from '#src/design_system/controls/inputs/text_fields.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { themeKey } from '#src/design_system/themes/theme.tsx'
import type { DspFilterParameterType } from '#src/dsp/filter_parameter_text.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'
import type { Route } from '#toolkit/views/navigator.tsx'
import type { EqualizerEditor } from './equalizer_editor.ts'
import {
  DspFilterParameterTypeRadioGroup,
  DspFilterParameterTypeSectionTitle,
  parameterName,
} from './filter_parameter_views.tsx'
import { ParameterField } from './parameter_field.ts'

/**
 * Gain may be negative, and the decimal pad has no minus sign. Frequencies are rounded to whole
 * numbers when set, so they need no decimal point.
 */
const keyboards = {
  gain: 'numbers-and-punctuation',
  frequency: 'numeric',
  quality: 'decimal-pad',
  order: 'decimal-pad',
} as const

/** One field for the parameters of the selected band, one after the other. */
export class KeyEntry {
  readonly field: ParameterField
  readonly #editor: EqualizerEditor
  /**
   * Needed along with the id, because ids are places in the list: band 1 of the headphones' preset
   * and band 1 of the loudspeaker's are both '1', and only the curve number tells them apart.
   */
  readonly #curve: number
  readonly #bandId: string | undefined
  #type: DspFilterParameterType

  constructor(context: Pick<ViewContext, 'read'>, editor: EqualizerEditor, type: DspFilterParameterType) {
    this.field = new ParameterField(context, editor, 0)
    this.#editor = editor
    this.#curve = editor.curve
    this.#bandId = editor.selectedBandId
    this.#type = type
    this.field.fill(type)
  }

  get type(): DspFilterParameterType {
    return this.#type
  }

  /** False once the band has gone, or isn't the one that is shown. */
  get isWanted(): boolean {
    return this.#editor.curve === this.#curve && this.#editor.selectedBandId === this.#bandId
  }

  /**
   * What was typed for a band that is no longer shown is dropped without a word, rather than given
   * to the band selected now.
   */
  apply(): void {
    if (this.isWanted) this.field.apply()
  }

  /**
   * The order matters: the text belongs to the old type and has to be applied before the field is
   * filled for the new one.
   */
  switchTo(type: DspFilterParameterType): void {
    this.apply()
    this.#type = type
    this.field.fill(type)
  }
}

/** Lets a person type the values of the selected band. However they leave, what is in the field holds. */
export async function showDspFilterParameterKeyEntry(
  context: ViewContext,
  editor: EqualizerEditor,
  type: DspFilterParameterType,
): Promise<void> {
  const entry = new KeyEntry(context, editor, type)
  const theme = context.read(themeKey)
  await showDialog(context, route => <Content entry={entry} editor={editor} route={route as Route} />, {
    barrier: { color: theme?.themeColorsMap.get(colorIds.scrim) },
    transition: { away: { opacity: 0 }, duration: theme?.durationForAnimationType('generalWidgetSwap') ?? 0 },
    label: parameterName(S.of(context), type),
  })
  // Reached however the dialog was closed, which is why submitting only closes the route and
  // applies nothing itself.
  entry.apply()
}

function Content({ entry, editor, route }: { entry: KeyEntry; editor: EqualizerEditor; route: Route }) {
  // A copy of the entry's type: the entry notifies nobody, so without this state a switch wouldn't
  // be drawn.
  const [type, setType] = useState(entry.type)
  useListenable(editor)
  const { isWanted } = entry
  // Closing changes the navigator, which mustn't happen while this renders, so it waits for the
  // effect.
  useEffect(() => {
    if (!isWanted) route.close()
  }, [isWanted, route])
  const switchTo = (next: DspFilterParameterType) => {
    entry.switchTo(next)
    setType(next)
  }
  return (
    <View keepsFocus style={{ alignItems: 'center' }}>
      <DspFilterParameterTypeSectionTitle type={type} colorId={colorIds.headingFieldText} />
      <SerifHeadingTextField
        // The keyboard is that of the value.
        key={type}
        accessibilityLabel={parameterName(useS(), type)}
        editingController={entry.field}
        textInputType={keyboards[type]}
        onSubmitted={() => route.close()}
        style={{ width: 200, marginBottom: 100 }}
      />
      <DspFilterParameterTypeRadioGroup
        type="equalizerScreenKeyEntryParams"
        selectedParameterType={type}
        bandType={editor.selectedBand?.type}
        onChanged={switchTo}
      />
    </View>
  )
}

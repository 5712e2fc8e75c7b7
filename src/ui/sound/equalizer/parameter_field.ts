import {
  type DspFilterParameterType,
  dspFilterParameterEditableText,
} from '#src/dsp/filter_parameter_text.ts'
import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { TextController } from '#toolkit/views/text_input.tsx'
import { clampedParameter } from './band_rules.ts'
import type { EqualizerEditor } from './equalizer_editor.ts'

/** Where a value of the selected band is typed. A text that nobody has touched changes nothing. */
export class ParameterField extends TextController {
  readonly #context: Pick<ViewContext, 'read'>
  readonly #editor: EqualizerEditor
  readonly #otherwise: number | undefined
  #type: DspFilterParameterType = 'gain'
  /** It may be rounded. */
  #knownText = ''

  /** `otherwise` is meant by what is no number, such as nothing; without it that changes nothing either. */
  constructor(context: Pick<ViewContext, 'read'>, editor: EqualizerEditor, otherwise?: number) {
    super()
    this.#otherwise = otherwise
    this.#context = context
    this.#editor = editor
  }

  /** Typing takes the place of the old value. */
  fill(type: DspFilterParameterType): void {
    this.#type = type
    this.text = dspFilterParameterEditableText(this.#context, type, this.#editor.parameterValue(type))
    this.#knownText = this.text
    this.selectAll()
  }

  apply(): void {
    if (this.text === this.#knownText) return
    this.#knownText = this.text
    const value = SystemLocaleNumberFormat.readNumber(this.text) ?? this.#otherwise
    if (value !== undefined) this.#editor.enterValues({ [this.#type]: clampedParameter(this.#type, value) })
  }
}

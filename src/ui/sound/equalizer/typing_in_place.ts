import { ChangeNotifier } from '#common/change_notifier.ts'
import {
  type DspFilterParameterType,
  dspFilterParameterEditableText,
} from '#src/dsp/filter_parameter_text.ts'
import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'
import { FocusController } from '#toolkit/tree/focus.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { TextController } from '#toolkit/views/text_input.tsx'
import { clampedParameter } from './band_rules.ts'
import type { EqualizerEditor } from './equalizer_editor.ts'

/** A value that is typed where it stands. What is no number, and a text that nobody has touched, change nothing. */
export class TypingInPlace extends ChangeNotifier {
  readonly field = new TextController()
  readonly focus = new FocusController()
  readonly #context: Pick<ViewContext, 'read'>
  readonly #editor: EqualizerEditor
  /** What is typed, and what the field began with; none while nobody types. */
  #typed:
    | { type: DspFilterParameterType; bandId: string | undefined; curve: number; startText: string }
    | undefined

  constructor(context: Pick<ViewContext, 'read'>, editor: EqualizerEditor) {
    super()
    this.#context = context
    this.#editor = editor
    editor.addListener(this.#follow)
    editor.commitTyped = this.#commit
  }

  /** What was typed so far holds. */
  override dispose(): void {
    this.#editor.removeListener(this.#follow)
    this.#editor.commitTyped = () => {}
    this.#commit()
    this.#typed = undefined
    super.dispose()
  }

  get isActive(): boolean {
    return this.#typed !== undefined
  }

  begin(): void {
    if (!this.#editor.selectedBand || !this.#editor.activeParameterType) return
    this.#editor.settle()
    this.#fill()
    this.notifyListeners()
  }

  end(): void {
    if (!this.#typed) return
    this.#commit()
    this.#typed = undefined
    this.notifyListeners()
  }

  readonly #commit = (): void => {
    const typed = this.#typed
    if (!typed || this.field.text === typed.startText) return
    const value = SystemLocaleNumberFormat.readNumber(this.field.text)
    typed.startText = this.field.text
    if (value !== undefined) this.#editor.enterValues({ [typed.type]: clampedParameter(typed.type, value) })
  }

  #fill(): void {
    const { activeParameterType: type, selectedBandId: bandId, curve } = this.#editor
    if (!type) return
    const startText = dspFilterParameterEditableText(this.#context, type, this.#editor.parameterValue(type))
    this.#typed = { type, bandId, curve, startText }
    this.field.text = startText
    this.field.selectAll()
  }

  /** The field goes over to what is selected now. */
  readonly #follow = (): void => {
    const { activeParameterType, selectedBandId, selectedBand, curve } = this.#editor
    if (!this.#typed) return
    if (this.#typed.curve !== curve) {
      this.#typed = undefined
      this.notifyListeners()
    } else if (!selectedBand) this.end()
    else if (this.#typed.type !== activeParameterType || this.#typed.bandId !== selectedBandId) this.#fill()
  }
}

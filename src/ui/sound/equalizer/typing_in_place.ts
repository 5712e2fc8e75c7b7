/*
 * Lets a value of the selected band be typed over where it is shown, and keeps the field in step
 * with the editor's selection. While something is typed, #typed records the parameter, band and
 * curve the text belongs to, and each notice from the editor is compared with that record. The
 * text reaches the editor through the field's apply, when typing ends, on disposal, or when the
 * editor calls commitTyped.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import type { DspFilterParameterType } from '#src/dsp/filter_parameter_text.ts'
import { FocusController } from '#toolkit/tree/focus.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { EqualizerEditor } from './equalizer_editor.ts'
import { ParameterField } from './parameter_field.ts'

/** A value that is typed where it stands. */
export class TypingInPlace extends ChangeNotifier {
  readonly field: ParameterField
  readonly focus = new FocusController()
  readonly #editor: EqualizerEditor
  /** What is typed; none while nobody types. */
  #typed: { type: DspFilterParameterType; bandId: string | undefined; curve: number } | undefined

  constructor(context: Pick<ViewContext, 'read'>, editor: EqualizerEditor) {
    super()
    this.field = new ParameterField(context, editor)
    this.#editor = editor
    editor.addListener(this.#follow)
    editor.commitTyped = this.#commit
  }

  /** What was typed so far holds. */
  override dispose(): void {
    // The listener goes first, so that a notice set off by the last commit doesn't refill the
    // field. #typed is cleared after the commit, which does nothing without it.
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
    // The field is filled after settle, so it starts from the value that stands then.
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
    if (this.#typed) this.field.apply()
  }

  #fill(): void {
    const { activeParameterType: type, selectedBandId: bandId, curve } = this.#editor
    if (!type) return
    this.#typed = { type, bandId, curve }
    this.field.fill(type)
  }

  /** The field goes over to what is selected now. */
  readonly #follow = (): void => {
    const { activeParameterType, selectedBandId, selectedBand, curve } = this.#editor
    if (!this.#typed) return
    // On another curve the text is dropped unapplied, since it was meant for a band of the old
    // one.
    if (this.#typed.curve !== curve) {
      this.#typed = undefined
      this.notifyListeners()
    } else if (!selectedBand) this.end()
    else if (this.#typed.type !== activeParameterType || this.#typed.bandId !== selectedBandId) this.#fill()
  }
}

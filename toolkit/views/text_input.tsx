import { useLayoutEffect, useRef } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import type { EditRules } from '../edit_rules.ts'
import { FocusController } from '../tree/focus.ts'
import type { TreeElement } from '../tree/tree_element.ts'
import { type ElementProps, element } from './basic.ts'
import type { StyleProp } from './style.ts'

export interface TextSelection {
  start: number
  end: number
}

interface Edit extends TextSelection {
  text: string
  edition: number
}

/**
 * The text of a field and what is selected of it. Both belong to the page, which tells of every change; what is set
 * here always holds, whatever a person typed meanwhile. It tells its listeners of either.
 */
export class TextController extends ChangeNotifier {
  #text: string
  #selection: TextSelection
  /** Counts the changes made here. What the page typed before it knew of the last one is void. */
  #edition = 0
  readonly #fields = new Set<TreeElement>()

  constructor(text = '') {
    super()
    this.#text = text
    this.#selection = { start: text.length, end: text.length }
  }

  get text(): string {
    return this.#text
  }

  /** The cursor goes behind the new text. */
  set text(text: string) {
    this.#set(text, { start: text.length, end: text.length })
  }

  get selection(): TextSelection {
    return this.#selection
  }

  set selection(selection: TextSelection) {
    this.#set(this.#text, selection)
  }

  clear(): void {
    this.text = ''
  }

  selectAll(): void {
    this.selection = { start: 0, end: this.#text.length }
  }

  #set(text: string, selection: TextSelection): void {
    const isSame =
      text === this.#text &&
      selection.start === this.#selection.start &&
      selection.end === this.#selection.end
    this.#text = text
    this.#selection = selection
    this.#edition++
    for (const field of this.#fields) field.command('set', this.toJSON())
    if (!isSame) this.notifyListeners()
  }

  // — The field's side —

  attach(field: TreeElement): () => void {
    this.#fields.add(field)
    return () => this.#fields.delete(field)
  }

  /** Says whether the text has changed. */
  edited({ text, start, end, edition }: Edit, field: TreeElement | null): boolean {
    if (edition < this.#edition) return false
    const isChanged = text !== this.#text
    this.#text = text
    this.#selection = { start, end }
    for (const other of this.#fields) if (other !== field) other.command('set', this.toJSON())
    this.notifyListeners()
    return isChanged
  }

  /** What the page gets, also one that connects later. */
  toJSON() {
    return { text: this.#text, ...this.#selection, edition: this.#edition }
  }
}

export interface TextInputProps extends ElementProps {
  /** Without one the field has its own, which starts with `defaultValue`. */
  controller?: TextController
  defaultValue?: string
  focusController?: FocusController
  /** A person has changed the text. The controller tells of all changes. */
  onChangeText?: (text: string) => void
  /** The keyboard's action key; the field then gives up the focus unless `blurOnSubmit` is false. */
  onSubmitEditing?: (text: string) => void
  blurOnSubmit?: boolean
  onFocus?: () => void
  onBlur?: () => void
  autoFocus?: boolean
  /** Takes several lines, and grows with them up to five; its action key begins a new one. Not to be changed. */
  multiline?: boolean
  selectTextOnFocus?: boolean
  placeholder?: string
  placeholderStyle?: StyleProp
  editable?: boolean
  disabled?: boolean
  /** Shows every character as "•". */
  secureTextEntry?: boolean
  /** What the page doesn't let in. */
  editRules?: EditRules
  autoCorrect?: boolean
  autoCapitalize?: 'none' | 'words' | 'sentences' | 'characters'
  /** "numbers-and-punctuation" has a sign, "decimal-pad" has none. */
  keyboardType?: 'default' | 'url' | 'numeric' | 'decimal-pad' | 'numbers-and-punctuation'
  returnKeyType?: 'done' | 'go' | 'next' | 'search' | 'send'
  keyboardAppearance?: 'light' | 'dark'
  cursorColor?: string
}

interface FieldProps
  extends Omit<TextInputProps, 'controller' | 'defaultValue' | 'focusController' | 'onChangeText'> {
  content: TextController
  onEdit: (edit: Edit) => void
}
const Field = element<FieldProps>('field')

/** A field for text: one line of it, unless it says otherwise. */
export function TextInput({
  controller,
  defaultValue,
  focusController,
  onChangeText,
  onFocus,
  onBlur,
  autoFocus,
  ...props
}: TextInputProps) {
  const field = useRef<TreeElement>(null)
  const own = useRef<{ text: TextController; focus: FocusController }>(undefined)
  own.current ??= { text: new TextController(defaultValue), focus: new FocusController() }
  const text = controller ?? own.current.text
  const focus = focusController ?? own.current.focus
  const takesFocus = autoFocus || focus.isWanted
  useLayoutEffect(() => text.attach(field.current!), [text])
  // biome-ignore lint/correctness/useExhaustiveDependencies: it takes the focus only when it appears
  useLayoutEffect(() => {
    field.current!.remember = () => ({ autoFocus: false, isFocused: focus.hasFocus })
    return focus.attach(field.current!, takesFocus)
  }, [focus])
  return (
    <Field
      {...props}
      ref={field}
      content={text}
      autoFocus={takesFocus}
      onEdit={edit => {
        if (text.edited(edit, field.current)) onChangeText?.(text.text)
      }}
      onFocus={() => {
        focus.gained()
        onFocus?.()
      }}
      onBlur={() => {
        focus.lost()
        onBlur?.()
      }}
    />
  )
}

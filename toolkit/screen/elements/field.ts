import { type EditRules, taken } from '../../edit_rules.ts'
import type { Json, WireProps } from '../../protocol.ts'
import { isForInputMethod } from '../focus.ts'
import { claimGestures } from '../gestures.ts'
import { addControl } from '../looks.ts'
import { defineElement, type ScreenNode, setAttribute, setStateClass } from '../nodes.ts'
import { classOf } from '../style_sheet.ts'

/** What a field holds. The edition counts the phone's own changes, so that neither side takes old news for new. */
interface Content {
  text: string
  start: number
  end: number
  edition: number
}

const contents = new WeakMap<ScreenNode, Content>()
const inputOf = (node: ScreenNode) => node.dom as HTMLInputElement

const inputModes: Record<string, string> = {
  url: 'url',
  numeric: 'numeric',
  'decimal-pad': 'decimal',
}

defineElement('field', {
  tag: ({ multiline }) => (multiline ? 'textarea' : 'input'),
  create(node) {
    const input = inputOf(node)
    addControl(node)
    input.autocomplete = 'off'
    input.oninput = event => {
      tell(node)
      // An input method may still make something else of it.
      if (!(event as InputEvent).isComposing) showTaken(node)
    }
    input.addEventListener('compositionend', () => {
      tell(node)
      showTaken(node)
    })
    input.onselectionchange = () => tell(node)
    input.onkeydown = event => {
      if (event.key === 'Enter' && !isForInputMethod(event) && !node.props.multiline) submit(node)
    }
    input.onfocus = () => {
      if (node.props.selectTextOnFocus) input.select()
    }
    // Touches made by the phone come without the browser's own focus.
    claimGestures(input, { selectsText: true, tap: { onTap: () => input.focus(), onLongPress: () => {} } })
  },
  update,
  attached(node) {
    const { autoFocus, isFocused } = node.props
    if (autoFocus || isFocused) inputOf(node).focus()
    // It had the focus on the page before this one: what was selected there stays so.
    if (isFocused) set(node, contents.get(node)!)
  },
  goOn(node, before) {
    const [typed, known] = [contents.get(before)!, contents.get(node)!]
    if (typed.edition !== known.edition || typed.text === known.text) return
    set(node, typed)
    node.emit('onEdit', typed as unknown as Json)
  },
  commands: {
    set: (node, content) => set(node, content as unknown as Content),
    focus: ({ dom }) => dom.focus(),
    blur: ({ dom }) => dom.blur(),
    type,
    submit,
  },
})

function update(node: ScreenNode, changed: WireProps): void {
  const input = inputOf(node)
  const { props } = node
  if ('content' in changed) set(node, props.content as unknown as Content)
  if ('placeholder' in changed) input.placeholder = (props.placeholder as string | undefined) ?? ''
  if ('placeholderStyle' in changed) setStateClass(node, classOf(props.placeholderStyle, 'hint'))
  if ('editable' in changed) input.readOnly = props.editable === false
  if ('disabled' in changed) input.disabled = props.disabled === true
  if ('secureTextEntry' in changed) input.type = props.secureTextEntry ? 'password' : 'text'
  if ('autoCorrect' in changed) {
    input.spellcheck = props.autoCorrect !== false
    setAttribute(input, 'autocorrect', props.autoCorrect === false ? 'off' : 'on')
  }
  if ('autoCapitalize' in changed) input.autocapitalize = String(props.autoCapitalize ?? 'sentences')
  if ('keyboardType' in changed) input.inputMode = inputModes[String(props.keyboardType)] ?? 'text'
  if ('returnKeyType' in changed) input.enterKeyHint = String(props.returnKeyType ?? '')
  if ('keyboardAppearance' in changed) input.style.colorScheme = String(props.keyboardAppearance ?? '')
  if ('cursorColor' in changed) input.style.caretColor = String(props.cursorColor ?? '')
}

/** The phone's word: it always holds, whatever was typed meanwhile. */
function set(node: ScreenNode, content: Content): void {
  const input = inputOf(node)
  contents.set(node, content)
  if (input.value !== content.text) input.value = content.text
  input.setSelectionRange(content.start, content.end)
}

/** Leaves in the field what it takes of the text that was typed. */
function showTaken(node: ScreenNode): void {
  const content = contents.get(node)!
  if (inputOf(node).value !== content.text) set(node, content)
}

/** Says whether the field takes what is in it now. */
function tell(node: ScreenNode): boolean {
  const { value, selectionStart, selectionEnd } = inputOf(node)
  const before = contents.get(node)!
  // What the phone has set holds, whatever the rules say.
  const text = value === before.text ? value : taken(node.props.editRules as EditRules | undefined, value)
  if (text === undefined) return false
  const start = selectionStart ?? text.length
  const end = selectionEnd ?? text.length
  if (text === before.text && start === before.start && end === before.end) return true
  const content = { text, start, end, edition: before.edition }
  contents.set(node, content)
  node.emit('onEdit', content as unknown as Json)
  return true
}

/** Puts this text in place of the field's own, as a person does; says whether the field takes it. */
function type(node: ScreenNode, text: Json): boolean {
  const input = inputOf(node)
  input.focus()
  input.value = String(text)
  // One of a single line takes no line breaks.
  const isTaken = input.value === text && tell(node)
  showTaken(node)
  return isTaken
}

/** A phone's keyboard closes with its action key. */
function submit(node: ScreenNode): void {
  node.emit('onSubmitEditing', inputOf(node).value)
  if (node.props.blurOnSubmit !== false) node.dom.blur()
}

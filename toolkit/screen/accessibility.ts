import type { Json, WireProps } from '../protocol.ts'
import { type ScreenNode, setAttribute } from './nodes.ts'

/** Roles whose name in HTML is another one; "none" and "text" need none at all. */
const htmlRoles: Record<string, string> = {
  image: 'img',
  header: 'heading',
  adjustable: 'slider',
  none: '',
  text: '',
}

const stateAttributes: Record<string, string> = {
  disabled: 'aria-disabled',
  selected: 'aria-selected',
  checked: 'aria-checked',
  expanded: 'aria-expanded',
  busy: 'aria-busy',
}

const relevant = /^accessibility|^disabled$|^pointerEvents$/

export function applyAccessibility(node: ScreenNode, changed: WireProps): void {
  if (!Object.keys(changed).some(name => relevant.test(name))) return
  const { dom, props } = node
  const role = props.accessibilityRole as string | undefined
  if ('accessibilityRole' in changed) setAttribute(dom, 'role', role && (htmlRoles[role] ?? role))
  if ('accessibilityLabel' in changed) setAttribute(dom, 'aria-label', props.accessibilityLabel)
  if ('accessibilityHint' in changed) setAttribute(dom, 'aria-description', props.accessibilityHint)
  if ('accessibilityLanguage' in changed) setAttribute(dom, 'lang', props.accessibilityLanguage)
  if ('accessibilityHidden' in changed)
    setAttribute(dom, 'aria-hidden', props.accessibilityHidden ? 'true' : undefined)
  // What is neither read nor touched takes no focus either.
  if (props.accessibilityHidden !== undefined)
    dom.inert = props.accessibilityHidden === true && props.pointerEvents === 'none'
  const state = { ...(props.accessibilityState as Record<string, Json>) }
  if (props.disabled) state.disabled = true
  for (const [name, attribute] of Object.entries(stateAttributes)) {
    // A pressed button that is "selected" is a pressed one to HTML, which knows selection for tabs and options only.
    const known = name === 'selected' && role === 'button' ? 'aria-pressed' : attribute
    setAttribute(dom, known, state[name] === undefined ? undefined : String(state[name]))
  }
  const value = props.accessibilityValue as Record<string, Json> | undefined
  setAttribute(dom, 'aria-valuetext', value?.text)
  for (const part of ['now', 'min', 'max']) {
    setAttribute(dom, `aria-value${part}`, value?.[part] === undefined ? undefined : String(value[part]))
  }
}

import type { Json, WireProps } from '../protocol.ts'
import { nodeAt, type ScreenNode, setAttribute } from './nodes.ts'

/** Roles whose name in HTML is another one; "none" and "text" need none at all. */
const htmlRoles: Record<string, string> = {
  image: 'img',
  header: 'heading',
  adjustable: 'slider',
  none: '',
  text: '',
}

const relevant = /^accessibility|^disabled$|^focusable$|^pointerEvents$|^on(Long|Double)?Press$/

const valued = ['slider', 'progressbar']
const checked = ['checkbox', 'radio', 'switch']
const expanded = ['button', 'link', 'menuitem', 'tab']

/** What the element is, told by itself or by what can be done with it. */
function roleOf(node: ScreenNode): string | undefined {
  const given = node.props.accessibilityRole as string | undefined
  const role = given ? (htmlRoles[given] ?? given) : node.kind.role?.(node)
  return role === 'button' && node.hasControls ? 'link' : role
}

/** A button can't have other controls in it, a link can: what is around this one becomes that. */
export function openAround({ dom }: ScreenNode): void {
  for (let around = nodeAt(dom.parentNode); around; around = nodeAt(around.dom.parentNode)) {
    if (around.dom.getAttribute('role') !== 'button') continue
    around.hasControls = true
    describe(around)
  }
}

/** Tells who has come to a control in a line by which keys he can do something with that line. */
export function offerKeys({ target }: FocusEvent, ...keys: string[]): void {
  const control = target as HTMLElement
  const known = control.getAttribute('aria-keyshortcuts')?.split(' ') ?? []
  setAttribute(control, 'aria-keyshortcuts', [...new Set([...known, ...keys])].join(' '))
}

export function applyAccessibility(node: ScreenNode, changed: WireProps): void {
  if (!Object.keys(changed).some(name => relevant.test(name))) return
  const { dom, props } = node
  if ('accessibilityLabel' in changed) setAttribute(dom, 'aria-label', props.accessibilityLabel)
  if ('accessibilityLanguage' in changed) setAttribute(dom, 'lang', props.accessibilityLanguage)
  if ('accessibilityHidden' in changed)
    setAttribute(dom, 'aria-hidden', props.accessibilityHidden ? 'true' : undefined)
  // What is neither read nor touched takes no focus either.
  if (props.accessibilityHidden !== undefined)
    dom.inert = props.accessibilityHidden === true && props.pointerEvents === 'none'
  describe(node)
}

/** Each role knows some states and values only; what others are told of them is an error to who reads the screen. */
function describe(node: ScreenNode): void {
  const { dom, props } = node
  const role = roleOf(node) ?? ''
  const state = (props.accessibilityState ?? {}) as Record<string, Json>
  const value = (props.accessibilityValue ?? {}) as Record<string, Json>
  const hasValue = valued.includes(role)
  const attributes: Record<string, Json> = {
    'aria-disabled': props.disabled === true || state.disabled,
    'aria-busy': state.busy,
    'aria-selected': role === 'tab' ? state.selected : undefined,
    'aria-pressed': role === 'button' ? state.selected : undefined,
    'aria-current': role && role !== 'tab' && role !== 'button' && state.selected ? true : undefined,
    'aria-checked': checked.includes(role) ? state.checked : undefined,
    'aria-expanded': expanded.includes(role) ? state.expanded : undefined,
    'aria-level': role === 'heading' ? 2 : undefined,
    'aria-valuenow': hasValue ? value.now : undefined,
    'aria-valuemin': hasValue ? value.min : undefined,
    'aria-valuemax': hasValue ? value.max : undefined,
    'aria-valuetext': hasValue ? value.text : undefined,
    'aria-description': [hasValue ? undefined : value.text, props.accessibilityHint]
      .filter(Boolean)
      .join(', '),
  }
  setAttribute(dom, 'role', role)
  for (const name in attributes) {
    const given = attributes[name]
    setAttribute(dom, name, given === undefined ? undefined : String(given))
  }
}

/*
 * Types text or presses enter in a field, either one found within a target or the one that has the
 * focus. With a target, the offer of input is checked first, and fieldIn then searches from its
 * element downwards; without one, the focused element must itself be a field.
 */
import { focusedElement } from '#toolkit/tree/focus.ts'
import { pressActionKey, typeText } from '#toolkit/tree/injected_input.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { badRequest } from '../server/route.ts'
import type { ActionParams, DrellLumoActionRequest } from './action_request.ts'
import { firstWithin, notSupported, notVisible, requireOffer, type Target } from './targets.ts'

const isField = ({ type }: TreeElement) => type === 'field'

/** What a person can type into. */
function fieldIn({ element }: Target): TreeElement {
  const field = firstWithin(element, isField)
  // A field without an editable prop counts as editable; only an explicit false refuses it.
  if (!field || field.props.editable === false) throw notSupported()
  return field
}

export async function input(target: Target, { params }: DrellLumoActionRequest): Promise<void> {
  requireOffer(target, 'input')
  const { text, ...others } = params
  // Only a missing text is refused here, so an empty one goes on to typeText.
  if (text === undefined || Object.keys(others).length > 0) throw badRequest('input requires a text param')
  if (!(await typeText(fieldIn(target), text))) throw notSupported('the field does not take this text')
}

function requireEnter({ key, ...others }: ActionParams): void {
  if (key === undefined || Object.keys(others).length > 0) throw badRequest('keypress requires a key param')
  // A missing key is a bad request, another key such as 'tab' an unsupported action.
  if (key !== 'enter') throw notSupported()
}

export async function keyPress(target: Target, { params }: DrellLumoActionRequest): Promise<void> {
  requireOffer(target, 'input')
  requireEnter(params)
  pressActionKey(fieldIn(target))
}

export async function keyPressInFocus(
  { tree }: TreeElement,
  { params }: DrellLumoActionRequest,
): Promise<void> {
  requireEnter(params)
  const field = focusedElement(tree)
  if (!field || !isField(field)) throw notVisible('no focused editable')
  pressActionKey(field)
}

/*
 * Makes elements pressable by touch, keys, assistive technology and mouse, and keeps their
 * pressed, focused and hovered states. Fingers go through the gesture claims that claimsOf builds
 * from the props; everything else goes through the window-wide listeners of followControls, which
 * act only on nodes registered as controls. updatePress renews claims and tab order when a
 * relevant prop changes, and is exported for other elements that can be pressed.
 */
import type { WireProps } from '../../protocol.ts'
import { openAround } from '../accessibility.ts'
import { type Claims, claimGestures, type TapClaim } from '../gestures.ts'
import { addControl, changeState, isControl } from '../looks.ts'
import { afterCommit, defineElement, nodeAt, type ScreenNode, setAttribute } from '../nodes.ts'

defineElement('pressable', {
  tag: 'div',
  role: node => (isReached(node) ? 'button' : undefined),
  create(node) {
    addControl(node)
    // Without handlers it claims no taps but still follows the pointer, so that its pressed look
    // works.
    if (!takesTaps(node)) claimGestures(node.dom, () => claimsOf(node))
  },
  update(node, changed) {
    updatePress(node, changed)
    if ('hitSlop' in changed) {
      setAttribute(node.dom, 'data-slop', node.props.hitSlop !== undefined)
      node.dom.style.setProperty('--slop', `${node.props.hitSlop ?? 0}px`)
    }
  },
  attached(node) {
    if (node.props.autoFocus) node.dom.focus()
  },
  commands: {
    focus: ({ dom }) => dom.focus(),
    blur: ({ dom }) => dom.blur(),
  },
})

const handlers = ['onPress', 'onLongPress', 'onDoublePress', 'disabled']
/**
 * A change of these alone calls for new claims; other props leave the present ones, and a press
 * under way, untouched.
 */
const claiming = [...handlers, 'pressLook', 'focusable']

/** Whether taps on it are its own; while disabled it does nothing with them. */
const takesTaps = ({ props }: ScreenNode) => handlers.some(name => props[name])

/** Whether it is a control to everybody. What only fingers find, such as the ground beside a panel, has others for that. */
export const isReached = (node: ScreenNode) => takesTaps(node) && node.props.focusable !== false

let reached: ScreenNode[] = []

function openAroundReached(): void {
  for (const node of reached) openAround(node)
  reached = []
}

/** For every element that can be pressed. */
export function updatePress(node: ScreenNode, changed: WireProps): void {
  if (!claiming.some(name => name in changed)) return
  const { dom, props } = node
  const isPressed = takesTaps(node)
  if (isPressed && !isControl(node)) addControl(node)
  claimGestures(dom, () => claimsOf(node))
  // With -1 the Tab key passes it by, though a script can still focus it.
  const tabIndex = props.disabled || props.focusable === false ? -1 : 0
  setAttribute(dom, 'tabindex', isPressed ? tabIndex : undefined)
  if (!isReached(node)) return
  // Collected during the commit and handled together after it, when the elements around them are
  // in place too.
  reached.push(node)
  afterCommit(openAroundReached)
}

interface PressLook {
  after?: number
  until?: 'moved' | 'released'
}

/**
 * Each call has its own timer, shared by press and release. The pressed look follows the tap
 * unless the look says until when it lasts or there is no tap to follow; then it follows the raw
 * pointer.
 */
function claimsOf(node: ScreenNode): Claims {
  const { disabled, onPress, onLongPress, onDoublePress } = node.props
  const look = node.props.pressLook as (PressLook & Record<string, never>) | undefined
  const isPressed = takesTaps(node)
  let timer: ReturnType<typeof setTimeout> | undefined
  const press = () => {
    clearTimeout(timer)
    // With a delay of 100, a finger lifted after 60 never shows the look, since release clears the
    // timer first.
    if (look?.after) timer = setTimeout(changeState, look.after, node, { pressed: true })
    else changeState(node, { pressed: true })
  }
  const release = () => {
    clearTimeout(timer)
    changeState(node, { pressed: false })
  }
  const followsTap = isPressed && !look?.until
  const tap: TapClaim = {
    onDown() {
      if (followsTap) press()
      if (!disabled) node.emit('onPressIn')
    },
    onUp() {
      if (followsTap) release()
      if (!disabled) node.emit('onPressOut')
    },
  }
  // The tap stays claimed with nothing to do, so a disabled element keeps its pressed look but
  // emits no event.
  if (disabled) tap.onTap = () => {}
  else {
    if (onPress) tap.onTap = () => node.emit('onPress')
    if (onLongPress) tap.onLongPress = () => node.emit('onLongPress')
    if (onDoublePress) tap.onDoubleTap = () => node.emit('onDoublePress')
  }
  // Until 'released' the look outlasts movement; otherwise the first move ends it.
  const onMove = look?.until === 'released' ? undefined : release
  return {
    tap: isPressed ? tap : undefined,
    pointers: followsTap ? undefined : { onDown: press, onMove, onUp: release, onCancel: release },
  }
}

const controlAt = (target: EventTarget | null): ScreenNode | undefined => {
  const node = nodeAt(target)
  return node && isControl(node) ? node : undefined
}

/** What reaches controls other than by touch: keys, assistive technology, a mouse that hovers. */
export function followControls(): void {
  const press = (event: Event, control: ScreenNode | undefined) => {
    // Keys and assistive technology can only cause onPress; a control with just a long or double
    // press ignores them.
    if (!control?.props.onPress || control.props.disabled) return
    // Keeps the space key from scrolling the page.
    event.preventDefault()
    control.emit('onPress')
  }
  addEventListener('keydown', event => {
    // A key held down repeats its event, but presses once.
    if ((event.key === 'Enter' || event.key === ' ') && !event.repeat) press(event, controlAt(event.target))
  })
  // Clicks that come of a pointer are taps and have been told already.
  addEventListener('click', event => {
    // A click without a pointer, as from assistive technology, has a detail of 0.
    if (event.detail === 0) press(event, controlAt(event.target))
  })
  addEventListener('focusin', ({ target }) => {
    const control = controlAt(target)
    if (!control) return
    // The focused look appears only where the browser would show focus, while onFocus is told in
    // either case.
    changeState(control, { focused: control.dom.matches(':focus-visible') })
    control.emit('onFocus')
  })
  addEventListener('focusout', ({ target }) => {
    const control = controlAt(target)
    if (!control) return
    changeState(control, { focused: false })
    control.emit('onBlur')
  })
  addEventListener('pointerover', event => {
    if (event.pointerType !== 'touch') hoverOver(event.target as Node)
  })
  document.documentElement.addEventListener('pointerleave', () => hoverOver(null))
}

let hovered = new Set<ScreenNode>()

/**
 * Hover covers the control under the pointer and those around it. When the pointer goes from a
 * button to the card that holds it, the set shrinks from both to the card: only the button hears
 * onHoverOut, and the card isn't told again.
 */
function hoverOver(target: Node | null): void {
  const now = new Set<ScreenNode>()
  for (let node = nodeAt(target); node; node = nodeAt(node.dom.parentNode)) {
    if (isControl(node)) now.add(node)
  }
  const before = hovered
  hovered = now
  for (const node of before) if (!now.has(node)) tellHover(node, false)
  for (const node of now) if (!before.has(node)) tellHover(node, true)
}

function tellHover(node: ScreenNode, isOver: boolean): void {
  changeState(node, { hovered: isOver })
  node.emit(isOver ? 'onHoverIn' : 'onHoverOut')
}

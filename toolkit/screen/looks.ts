import type { Motion } from '../motion.ts'
import type { Json, WireProps } from '../protocol.ts'
import { easingOf } from './moves.ts'
import { afterCommit, nodeAt, type ScreenNode, setLookClass } from './nodes.ts'
import { classOf, type Layer } from './style_sheet.ts'

/**
 * How controls look while they are pressed, hovered over or focused. The page lays these looks over the elements' own
 * style by itself: over the control's, and over those of all views inside it that have a look of their own.
 */
export interface ControlState {
  pressed: boolean
  hovered: boolean
  focused: boolean
}

type Change = 'press' | 'release' | 'hover'

const atRest: Readonly<ControlState> = { pressed: false, hovered: false, focused: false }
/** What each element shows now, so that the next change knows what it leaves. */
const shown = new WeakMap<ScreenNode, ControlState>()

export function addControl(node: ScreenNode): void {
  node.control = { ...atRest }
}

export const isControl = (node: ScreenNode) => node.control !== undefined

/** The state that `dom` shows: that of the nearest control, or of the one that it mirrors. */
function stateFor(dom: Node | null, isMirrored = false): ControlState | undefined {
  for (let place = dom; place; place = place.parentNode) {
    const { control, props } = place.screenNode ?? {}
    if (!control || (isMirrored && !props?.sharesPress)) continue
    return (props?.mirrorsPress && stateFor(place.parentNode, true)) || control
  }
  return undefined
}

export function changeState(control: ScreenNode, change: Partial<ControlState>): void {
  const state = control.control
  if (!state) return
  Object.assign(state, change)
  show(control)
  for (const dom of control.dom.querySelectorAll('[data-looks]')) show(nodeAt(dom)!)
}

const layersOf = { hoveredStyle: 'hovered', focusedStyle: 'focused', pressedStyle: 'pressed' } as const
const lookProps = new Set(['lookMotions', 'lookScale', 'mirrorsPress', ...Object.keys(layersOf)])
const changed = new Set<ScreenNode>()

/** After a change of properties, the element's own style among them. */
export function updateLooks(node: ScreenNode, props: WireProps): void {
  let isConcerned = node.lookClass !== undefined
  for (const name in props) isConcerned ||= lookProps.has(name)
  if (!isConcerned) return
  const hasLooks = [...lookProps].some(name => node.props[name] !== undefined)
  node.lookClass ??= ''
  if (hasLooks) node.dom.dataset.looks = node.props.lookScale ? 'scales' : 'yes'
  else delete node.dom.dataset.looks
  if ('style' in props) setTransition(node, undefined)
  // Which control it belongs to is known once the whole commit stands in the document.
  afterCommit(showChanged)
  changed.add(node)
}

function showChanged(): void {
  for (const node of changed) show(node)
  changed.clear()
}

function show(node: ScreenNode): void {
  const { props, dom } = node
  const state = stateFor(dom) ?? atRest
  const before = shown.get(node) ?? atRest
  const isChanged = (Object.keys(atRest) as (keyof ControlState)[]).some(name => before[name] !== state[name])
  if (isChanged) {
    shown.set(node, { ...state })
    setTransition(node, changeBetween(before, state))
  }
  const classes = Object.entries(layersOf).map(([name, layer]) =>
    state[layer as keyof ControlState] ? classOf(props[name], layer as Layer) : '',
  )
  setLookClass(node, classes.filter(Boolean).join(' '))
  if (props.lookScale || dom.style.scale) dom.style.scale = scaleOf(node, state)
}

function changeBetween(before: ControlState, after: ControlState): Change | undefined {
  if (before.pressed !== after.pressed) return after.pressed ? 'press' : 'release'
  return before.hovered !== after.hovered ? 'hover' : undefined
}

/** Every other change goes as the element's `motion` says. */
function setTransition({ dom, props }: ScreenNode, change: Change | undefined): void {
  const motions = props.lookMotions as unknown as Partial<Record<Change, Motion>> | undefined
  const motion = change && motions?.[change]
  if (motion) dom.style.transition = `all ${motion.duration}ms ${easingOf(motion.curve)}`
  else if (dom.style.transition) dom.style.transition = ''
}

interface LookScale {
  pressed?: number
  hovered?: number
  /** By how many pixels the longer side grows at most. */
  growth?: number
}

/** One control that scales is enough: those inside it that mirror it scale along with it. */
function scaleOf(node: ScreenNode, state: ControlState): string {
  const scale = node.props.lookScale as (LookScale & Record<string, Json>) | undefined
  if (!scale || (node.props.mirrorsPress && node.dom.parentElement?.closest('[data-looks=scales]'))) return ''
  const factor = (state.pressed && scale.pressed) || (state.hovered && scale.hovered) || 1
  if (factor <= 1 || scale.growth === undefined) return String(factor)
  const growth = ((scale.hovered ?? factor) - 1) * Math.max(node.dom.offsetWidth, node.dom.offsetHeight)
  return String(growth > scale.growth ? 1 + ((factor - 1) * scale.growth) / growth : factor)
}

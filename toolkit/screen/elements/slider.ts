/*
 * Draws a slider from plain elements and keeps a real range input in step with it. Touches, keys
 * and the input's own events all end in a value that snap has put on a step, and change stores it
 * in the props, shows it and tells the phone. A tap or a key tells of start, change and completion
 * in one go, while a pan spreads these over its course. What is drawn follows the --fraction
 * property on the outer element.
 */
import type { WireProps } from '../../protocol.ts'
import { claimGestures, type Touch } from '../gestures.ts'
import { defineElement, type ScreenNode, setAttribute } from '../nodes.ts'
import { classOf } from '../style_sheet.ts'

/** The track, what is filled of it, the thumb, and the real input that keys and assistive technology use. */
interface Parts {
  track: HTMLElement
  filled: HTMLElement
  thumb: HTMLElement
  input: HTMLInputElement
}

const partsOf = new WeakMap<ScreenNode, Parts>()

/** By how many hundredths of its range each key moves a slider without steps. */
const keys: Record<string, number> = {
  ArrowRight: 1,
  ArrowUp: 1,
  ArrowLeft: -1,
  ArrowDown: -1,
  PageUp: 10,
  PageDown: -10,
}

defineElement('slider', {
  tag: 'div',
  create(node) {
    const part = (name: string) => {
      const dom = document.createElement('div')
      dom.className = name
      return dom
    }
    const input = document.createElement('input')
    input.type = 'range'
    const parts = { track: part('track'), filled: part('filled'), thumb: part('thumb'), input }
    node.dom.append(...Object.values(parts))
    partsOf.set(node, parts)
    // The input's number goes through a fraction and back, so that it is clamped to the range and
    // put on a step as a touch is.
    input.oninput = () => changeAtOnce(node, snap(node, fractionOf(node, Number(input.value))))
    input.onkeydown = event => changeByKey(node, event)
    claim(node)
  },
  update(node) {
    const { track, filled, input } = partsOf.get(node)!
    const { props, dom } = node
    track.className = `track ${classOf(props.trackStyle)}`
    filled.className = `filled ${classOf(props.filledStyle)}`
    styleThumb(node)
    const { min, max, steps } = rangeOf(node)
    input.min = String(min)
    input.max = String(max)
    // Without 'any' the browser would round to its default step of 1, which leaves a range from 0
    // to 1 only its two ends.
    input.step = steps ? String((max - min) / steps) : 'any'
    input.disabled = props.disabled === true
    setAttribute(dom, 'data-disabled', props.disabled)
    setAttribute(input, 'aria-label', props.accessibilityLabel)
    setAttribute(input, 'aria-description', props.accessibilityHint)
    setAttribute(input, 'aria-valuetext', (props.accessibilityValue as WireProps | undefined)?.text)
    // The input has the name and value for assistive technology, so the element around it must not
    // say them again. The attributes are copied first, because the live list shrinks while they
    // are removed.
    for (const { name } of [...dom.attributes]) if (name.startsWith('aria-')) dom.removeAttribute(name)
    show(node)
  },
})

function styleThumb(node: ScreenNode): void {
  const { thumbStyle, heldThumbStyle } = node.props
  // Read from the element, so an update in the middle of a drag keeps the held look.
  const isHeld = node.dom.hasAttribute('data-held')
  const held = isHeld ? classOf(heldThumbStyle, 'pressed') : ''
  partsOf.get(node)!.thumb.className = `thumb ${classOf(thumbStyle)} ${held}`
}

function rangeOf({ props }: ScreenNode) {
  return {
    min: (props.minimumValue as number | undefined) ?? 0,
    max: (props.maximumValue as number | undefined) ?? 1,
    steps: props.steps as number | undefined,
  }
}

function fractionOf(node: ScreenNode, value: number): number {
  const { min, max } = rangeOf(node)
  // An empty or reversed range gives 0 instead of a division by zero. From 10 to 20, a value of 15
  // gives 0.5, and 25 is held at 1.
  return max > min ? Math.min(1, Math.max(0, (value - min) / (max - min))) : 0
}

/** The value at this place of the range, on a step if there are steps. */
function snap(node: ScreenNode, fraction: number): number {
  // From 0 to 10 in 4 steps, a fraction of 0.4 makes 1.6 steps, rounded to 2, which is 5.
  const { min, max, steps } = rangeOf(node)
  return min + (steps ? Math.round(fraction * steps) / steps : fraction) * (max - min)
}

function show(node: ScreenNode): void {
  const value = node.props.value as number
  node.dom.style.setProperty('--fraction', String(fractionOf(node, value)))
  partsOf.get(node)!.input.value = String(value)
}

function change(node: ScreenNode, value: number): void {
  // A drag within one step gives the same value again and again; the phone hears of it once.
  if (value === node.props.value) return
  node.props.value = value
  show(node)
  node.emitOwnedLive('onValueChange', value)
}

function changeAtOnce(node: ScreenNode, value: number): void {
  // The start carries the value from before the change. Start and completion are told even if the
  // value stays the same.
  node.emitOwned('onSlidingStart', node.props.value)
  change(node, value)
  node.emitOwned('onSlidingComplete', value)
}

/** Without steps, Firefox would go a whole 1, which may be the end. */
function changeByKey(node: ScreenNode, event: KeyboardEvent): void {
  const { key, altKey, ctrlKey, metaKey } = event
  const hundredths = keys[key]
  // With steps, the browser moves the input by itself, and oninput takes it from there.
  if (!hundredths || rangeOf(node).steps || altKey || ctrlKey || metaKey) return
  event.preventDefault()
  // Where text runs from right to left, the left arrow leads to the higher values. Up, down and
  // the page keys keep their sense.
  const isBack = /Left|Right/.test(key) && getComputedStyle(node.dom).direction === 'rtl'
  const before = fractionOf(node, node.props.value as number)
  const after = Math.min(1, Math.max(0, before + (isBack ? -hundredths : hundredths) / 100))
  if (after !== before) changeAtOnce(node, snap(node, after))
}

function claim(node: ScreenNode): void {
  const valueAt = ({ x }: Touch) => {
    const box = node.dom.getBoundingClientRect()
    const thumb = partsOf.get(node)!.thumb.offsetWidth
    // The middle of the thumb travels only the width less one thumb. In a box of 220 with a thumb
    // of 20, a touch 60 from the left gives (60 - 10) / 200, or 0.25.
    const way = box.width - thumb
    const fraction = way > 0 ? Math.min(1, Math.max(0, (x - box.left - thumb / 2) / way)) : 0
    return snap(node, getComputedStyle(node.dom).direction === 'rtl' ? 1 - fraction : fraction)
  }
  const hold = (isHeld: boolean) => {
    setAttribute(node.dom, 'data-held', isHeld)
    styleThumb(node)
  }
  const end = () => {
    hold(false)
    node.emitOwned('onSlidingComplete', node.props.value)
  }
  claimGestures(node.dom, {
    tap: {
      onTap(touch) {
        if (!node.props.disabled) changeAtOnce(node, valueAt(touch))
      },
    },
    pan: {
      axis: 'horizontal',
      accepts: () => !node.props.disabled,
      onStart(touch) {
        hold(true)
        node.emitOwned('onSlidingStart', node.props.value)
        change(node, valueAt(touch))
      },
      onMove(_, touch) {
        // A slider disabled during a drag stays where it is, but the end of the drag is still
        // told, so each start gets its completion.
        if (!node.props.disabled) change(node, valueAt(touch))
      },
      onEnd: end,
      onCancel: end,
    },
  })
}

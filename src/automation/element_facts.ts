import { focusedElement } from '#toolkit/tree/focus.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'

/** What an element tells a program of itself, beside its names and its place. What doesn't apply is absent. */
export interface ElementFacts {
  text?: string
  /** Said to those who can't see it, instead of a text. */
  meaning?: string
  hasLabel?: boolean
  isPicture?: boolean
  /** Where a picture comes from. */
  source?: string
  slider?: { value: number; min: number; max: number }
  /** A finger scrolls it. */
  isScroller?: boolean
  isField?: boolean
  /** A finger takes it along, or what it belongs to. */
  isDragged?: boolean
  /** It is there to be used, as buttons are, and so always either enabled or not. */
  isControl?: boolean
  /** Something comes of a press on it. */
  isPressed?: boolean
  state: {
    enabled?: boolean
    checked?: boolean
    selected?: boolean
    focused?: boolean
  }
}

interface Props {
  accessibilityLabel?: string
  accessibilityState?: { disabled?: boolean; selected?: boolean; checked?: boolean | 'mixed' }
  accessibilityValue?: { text?: string }
  content?: { text: string }
  disabled?: boolean
  editable?: boolean
  maximumValue?: number
  minimumValue?: number
  onValueChange?: unknown
  secureTextEntry?: boolean
  source?: string
  value?: number
}

const pressHandlers = ['onPress', 'onLongPress', 'onDoublePress', 'onTap', 'onTapDown']
const hasPressHandler = ({ props }: TreeElement) => pressHandlers.some(name => props[name] !== undefined)

/** Whether a finger scrolls it. Others only follow. */
export const isScroller = ({ type, props }: TreeElement): boolean =>
  type === 'scroll' && props.scrollEnabled !== false

type Reader = (props: Props, element: TreeElement) => Omit<ElementFacts, 'state'>

const picture: Reader = ({ source }) => ({
  isPicture: true,
  // One that is written out tells nobody anything.
  source: source?.startsWith('data:') ? undefined : source,
})

/** What the types of elements have beside that which all have. */
const readers: Readonly<Record<string, Reader>> = {
  text(_, element) {
    // A run within a text is part of that, unless it is something by itself.
    const isRun = element.parent?.type === 'text' && !hasPressHandler(element) && !automationIdOf(element)
    const letters = isRun ? '' : element.text
    // Icons are letters that no script has.
    const text = letters.replace(/\p{Co}/gu, '')
    return { text, isPicture: text === '' && letters !== '' }
  },
  image: picture,
  svg: picture,
  vector_animation: picture,
  field: ({ content, secureTextEntry, editable }) => ({
    text: secureTextEntry ? undefined : content?.text,
    isField: true,
    isControl: true,
    isPressed: editable !== false,
  }),
  slider: ({ value = 0, minimumValue: min = 0, maximumValue: max = 1, onValueChange }) => ({
    slider: { value, min, max },
    isControl: true,
    isPressed: onValueChange !== undefined,
  }),
  pressable: ({ disabled }, element) => ({ isControl: disabled || hasPressHandler(element) }),
  touch_area: (_, { props }) => ({ isDragged: props.dragAxis !== undefined }),
  movable: () => ({ isDragged: true }),
  reorder_handle: ({ disabled }) => ({ isDragged: !disabled }),
  scroll: (_, element) => ({ isScroller: isScroller(element) }),
}

export function factsOf(element: TreeElement): ElementFacts {
  const props = element.props as Props
  const state = props.accessibilityState
  const disabled = props.disabled ?? state?.disabled
  const own = readers[element.type]?.(props, element) ?? {}
  const isPressed = !disabled && (own.isPressed ?? hasPressHandler(element))
  return {
    ...own,
    isPressed,
    meaning: props.accessibilityValue?.text,
    hasLabel: Boolean(props.accessibilityLabel),
    state: {
      enabled: own.isControl ? isPressed : disabled === undefined ? undefined : !disabled,
      checked: state?.checked === 'mixed' ? undefined : state?.checked,
      selected: state?.selected,
      focused: own.isField ? focusedElement(element.tree) === element : undefined,
    },
  }
}

const nameFrom = (text: unknown) =>
  typeof text === 'string' && /^[A-Za-z][A-Za-z0-9_]*$/.test(text) ? text : undefined

/** By this programs find an element. */
export const automationIdOf = ({ props }: TreeElement): string | undefined => nameFrom(props.testID)

/** Its key, where that is a name: most only tell rows from each other. */
export const elementNameOf = ({ key }: TreeElement): string | undefined => nameFrom(key)

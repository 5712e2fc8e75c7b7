import type { ComponentType, ReactNode, Ref } from 'react'
import type { Loop, Motion, ScrollProgress } from '../motion.ts'
import type { Rect } from '../protocol.ts'
import type { TreeElement } from '../tree/tree_element.ts'
import type { LookProps } from './looks.ts'
import type { StyleProp } from './style.ts'

export type Role =
  | 'none'
  | 'button'
  | 'link'
  | 'checkbox'
  | 'switch'
  | 'radio'
  | 'tab'
  | 'tablist'
  | 'menu'
  | 'menuitem'
  | 'list'
  | 'listitem'
  | 'image'
  | 'header'
  | 'text'
  | 'adjustable'
  | 'progressbar'
  | 'search'
  | 'alert'
  | 'dialog'
  | 'toolbar'
  | 'grid'

/** True, false, or absent where the state doesn't apply. */
export interface AccessibilityState {
  disabled?: boolean
  selected?: boolean
  checked?: boolean | 'mixed'
  expanded?: boolean
  busy?: boolean
}

/** What every element takes. */
export interface ElementProps extends LookProps {
  ref?: Ref<TreeElement>
  style?: StyleProp
  motion?: Motion
  loop?: Loop
  scrollProgress?: ScrollProgress
  /** The automation id; an empty one is none. */
  testID?: string
  accessibilityRole?: Role
  accessibilityLabel?: string
  accessibilityHint?: string
  /** Of the texts in it, as "pt-BR". By it the screen also chooses among the forms of Chinese characters. */
  accessibilityLanguage?: string
  accessibilityValue?: { text?: string; now?: number; min?: number; max?: number }
  accessibilityState?: AccessibilityState
  /** Leaves the element and all below it out for assistive technology. */
  accessibilityHidden?: boolean
  /** 'none': touches pass through it and all below it; 'box-none': only through itself. */
  pointerEvents?: 'auto' | 'none' | 'box-none'
  /** After each layout that changed its box; the place is that in the window. */
  onLayout?: (layout: Rect) => void
  /** Whether its content is larger than its box, as a row that is too long, or a text in it is cut. */
  onOverflow?: (isCut: boolean) => void
  /** How much of it is seen, from 0 to 1, whenever that passes 0, a quarter, a half, three quarters or 1. */
  onVisible?: (fraction: number) => void
}

/** An element that the page draws; it has no code of its own in the phone. */
function element<P>(type: string): ComponentType<P> {
  return type as unknown as ComponentType<P>
}

export interface ViewProps extends ElementProps {
  children?: ReactNode
  /** A tap on nothing in here leaves the focus with the field that has it. */
  keepsFocus?: boolean
  /** Touch areas inside tell the places of touches within this view. */
  isTouchFrame?: boolean
}
export const View = element<ViewProps>('view')

/** Shows no more of its content than its `maxHeight` allows. What is cut can't be reached by keys or screen readers. */
export const CutOff = element<Pick<ViewProps, 'children' | 'style'>>('cut_off')

/** Stands between two views of a row that wraps, and is seen only while these are in one line. */
export const LineSeparator = element<Pick<ViewProps, 'children'>>('line_separator')

export interface TextProps extends ElementProps {
  children?: ReactNode
  /** Lines beyond these are cut, the last one as `ellipsizeMode` says. */
  numberOfLines?: number
  ellipsizeMode?: 'tail' | 'clip' | 'fade'
  /** It has runs that may each be written their own way; they follow each other as its first letter is written. */
  hasRuns?: boolean
  /** It is turned around where one writes from right to left. */
  turnsWithWriting?: boolean
  onPress?: () => void
}
/** Text, and runs of text within text. Strings stand nowhere else. */
export const Text = element<TextProps>('text')

export interface PictureFailure {
  /** What the phone answered, such as 404; 200 when it sent something that is no picture, and 0 when it said nothing. */
  status: number
  /** What it said about it. */
  reason: string
}

export interface ImageProps extends ElementProps {
  /** An address of the phone's own; see `ScreenServer.serve`. The old picture stays until a new one is there. */
  source: string
  resizeMode?: 'cover' | 'contain' | 'stretch' | 'center' | 'scale-down'
  /** Paints all of the picture in this colour. */
  tintColor?: string
  /** In pixels of the picture. */
  onLoad?: (size: { width: number; height: number }) => void
  /** Bytes so far, and of the whole picture where that is known. */
  onProgress?: (progress: { loaded: number; total?: number }) => void
  onError?: (failure: PictureFailure) => void
}
export const Image = element<ImageProps>('image')

export interface PressableProps extends ElementProps {
  children?: ReactNode
  /** It still takes the taps on it, so that nothing behind it gets them. */
  disabled?: boolean
  /** Without any of these three, taps go to whatever is around it. */
  onPress?: () => void
  /** After half a second; the touch is no press then. The right mouse button and the menu key do the same. */
  onLongPress?: () => void
  /** A single press waits for a moment whether a second one follows. */
  onDoublePress?: () => void
  onPressIn?: () => void
  onPressOut?: () => void
  /** By a mouse or stylus. */
  onHoverIn?: () => void
  onHoverOut?: () => void
  onFocus?: () => void
  onBlur?: () => void
  autoFocus?: boolean
  focusable?: boolean
  /** How far around the element a touch still counts. */
  hitSlop?: number
  /**
   * When it looks pressed. Left out: from the touch on until it ends or turns out to be no press. With `until`, any
   * touch on it counts, also one that a control inside takes: until it moves, or until it is released.
   */
  pressLook?: { after?: number; until?: 'moved' | 'released' }
  /** Looks like the nearest `Pressable` around it that shares its looks, if there is one, whatever happens to itself. */
  mirrorsPress?: boolean
  sharesPress?: boolean
}
export const Pressable = element<PressableProps>('pressable')

export { element }

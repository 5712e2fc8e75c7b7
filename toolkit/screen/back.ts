import { isForInputMethod } from './focus.ts'
import type { ScreenNode } from './nodes.ts'

/** Navigators that listen to the phone's back; there is one. */
const listeners = new Set<ScreenNode>()

export function listenToBack(node: ScreenNode, isListening: boolean): void {
  if (isListening) listeners.add(node)
  else listeners.delete(node)
}

/** Hints that are open, the latest last. */
const hints = new Set<ScreenNode>()

export function listenToEscape(node: ScreenNode, isListening: boolean): void {
  if (isListening) hints.add(node)
  else hints.delete(node)
}

const goBack = () => {
  for (const node of listeners) node.emit('onBack')
}

/**
 * Escape and the browser's back button do what the phone's back does; an open hint is closed by Escape first. The page
 * keeps an entry of its own in the browser's history to step back from, since stepping out of the page would end it.
 */
export function followBack(): void {
  addEventListener('keydown', event => {
    if (event.key !== 'Escape' || isForInputMethod(event) || event.defaultPrevented) return
    // One on a page beneath a dialog stays.
    const hint = [...hints].findLast(({ dom }) => !dom.closest('[inert]'))
    if (hint) hint.emit('onEscape')
    else goBack()
  })
  const stay = () => {
    if (history.state !== 'here') history.pushState('here', '')
  }
  // The browser steps over entries that were made before the page was touched. It drops the step forward from below where
  // the next click on "Back" comes before it. Alt+Left is a touch, too: the next one may come as soon as it is let go.
  addEventListener('pointerup', stay)
  addEventListener('keyup', stay)
  addEventListener('popstate', () => {
    if (history.state === 'here') return
    // A new entry instead would be one more that nobody has touched the page for, and the next step back would leave it.
    history.forward()
    goBack()
  })
}

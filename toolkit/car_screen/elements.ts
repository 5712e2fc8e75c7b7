import { type IconName, iconCodes } from '../text/icon_names.ts'

type Attribute = string | number | boolean | undefined | ((event: Event) => void)

/** Functions are listeners, by the names of their events. */
export function make(
  tag: string,
  attributes: Readonly<Record<string, Attribute>>,
  ...children: (Node | string | undefined)[]
): HTMLElement {
  const element = document.createElement(tag)
  for (const [name, value] of Object.entries(attributes)) {
    if (typeof value === 'function') element.addEventListener(name, value)
    else if (typeof value === 'boolean') element.toggleAttribute(name, value)
    else if (value !== undefined) element.setAttribute(name, String(value))
  }
  element.append(...children.filter(child => child !== undefined))
  return element
}

/** Runs its own way, and is cut where it ends. */
export const words = (tag: 'b' | 'small' | 'h1' | 'h2', text: string): HTMLElement =>
  make(tag, { dir: 'auto' }, text)

export const icon = (name: IconName): HTMLElement =>
  make('i', { 'aria-hidden': 'true' }, String.fromCodePoint(iconCodes[name]))

/**
 * A part of the screen, which is drawn anew only when what it shows has changed. Whatever had the focus keeps it, by its
 * `data-id`.
 */
export function part<Shown>(
  place: HTMLElement,
  draw: (shown: Shown) => readonly Node[],
): (shown: Shown) => void {
  let last: string | undefined
  /** What had the focus when it went, perhaps only for a moment. */
  let lost: string | undefined
  return shown => {
    const text = JSON.stringify(shown) ?? ''
    if (text === last) return
    last = text
    const focused = place.contains(document.activeElement) ? document.activeElement : undefined
    const hadFocus = (focused as HTMLElement | undefined)?.dataset['id']
    const id = document.activeElement === document.body ? lost : hadFocus
    place.replaceChildren(...draw(shown))
    const same = [...place.querySelectorAll<HTMLElement>('[data-id]')].find(each => each.dataset['id'] === id)
    same?.focus({ preventScroll: true })
    lost = document.activeElement === document.body ? id : undefined
  }
}

import type { ReactNode } from 'react'
import { settle } from '#common/testing/virtual_clock.ts'
import { type EditRules, taken } from '../edit_rules.ts'
import type { Json, WindowFacts } from '../protocol.ts'
import type { ScrollTarget } from '../scroll_report.ts'
import { createRoot } from '../tree/renderer.ts'
import { ScreenTree } from '../tree/screen_tree.ts'
import type { TreeElement } from '../tree/tree_element.ts'
import { type Navigator, NavigatorKey, NavigatorView, type NavigatorViewProps } from '../views/navigator.tsx'
import type { Side } from '../views/swipe_row.tsx'
import type { TextController } from '../views/text_input.tsx'
import { scrollReports } from './scroll.ts'

/** A phone's window, as the first page would report it. */
export const phoneWindow: WindowFacts = {
  width: 390,
  height: 844,
  pixelRatio: 3,
  displayWidth: 390,
  displayHeight: 844,
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
  keyboardInset: 0,
  textScale: 1,
  dark: false,
  locales: ['en'],
  visible: true,
}

type Wanted = string | RegExp

const matches = (wanted: Wanted, text: string) =>
  typeof wanted === 'string' ? wanted === text : wanted.test(text)

/** A view on a screen that no browser draws. Finding fails when there is nothing, or more than one. */
export class MountedView {
  readonly tree = new ScreenTree()
  readonly #root = createRoot(this.tree)

  constructor(window: WindowFacts | undefined) {
    this.tree.window.value = window
  }

  show(view: ReactNode): void {
    this.#root.render(view)
  }

  unmount(): void {
    this.#root.unmount()
  }

  get text(): string {
    return this.tree.root.text
  }

  all(test: (element: TreeElement) => boolean): TreeElement[] {
    return [...this.tree.root.descendants()].filter(test)
  }

  allById(testID: Wanted): TreeElement[] {
    return this.all(({ props }) => typeof props.testID === 'string' && matches(testID, props.testID))
  }

  byId(testID: Wanted): TreeElement {
    return only(this.allById(testID), `with the id ${testID}`)
  }

  /** The innermost text element that reads so. */
  byText(text: Wanted): TreeElement {
    const found = this.all(element => element.type === 'text' && matches(text, element.text))
    return only(
      found.filter(element => !found.some(other => other !== element && isWithin(other, element))),
      `that reads ${text}`,
    )
  }

  has(testIDOrText: Wanted): boolean {
    return (
      this.allById(testIDOrText).length > 0 ||
      this.all(({ type, text }) => type === 'text' && matches(testIDOrText, text)).length > 0
    )
  }

  /** Does to the element, or to the nearest one around it that listens, what the page would tell of. */
  async fire(element: TreeElement, name: string, payload?: Json, revision?: number): Promise<void> {
    let target: TreeElement | undefined = element
    while (target && typeof target.props[name] !== 'function') target = target.parent
    if (!target) throw new Error(`Nothing there listens to ${name}`)
    this.tree.receive({ type: 'events', events: [{ id: target.id, name, payload, revision }] })
    await settle()
  }

  tap(where: TreeElement | Wanted): Promise<void> {
    return this.#press(where, 'onPress')
  }

  longPress(where: TreeElement | Wanted): Promise<void> {
    return this.#press(where, 'onLongPress')
  }

  /** A disabled control keeps its taps from what is around it. */
  async #press(where: TreeElement | Wanted, name: 'onPress' | 'onLongPress'): Promise<void> {
    let target: TreeElement | undefined = this.#at(where)
    while (target && !target.props.disabled && typeof target.props[name] !== 'function')
      target = target.parent
    if (!target?.props.disabled) await this.fire(this.#at(where), name)
  }

  /** Types this text in place of what the field holds, key by key; the field's rules may refuse some. */
  async type(where: TreeElement | Wanted, keys: string): Promise<void> {
    const field = this.#at(where)
    await this.fire(field, 'onFocus')
    const content = field.props.content as TextController
    let typed = ''
    for (const key of keys || ['']) {
      const text = taken(field.props.editRules as EditRules | undefined, typed + key)
      if (text === undefined) continue
      typed = text
      const { edition } = content.toJSON()
      await this.fire(field, 'onEdit', { text: typed, start: typed.length, end: typed.length, edition })
    }
  }

  /** The keyboard's action key. */
  async submit(where: TreeElement | Wanted): Promise<void> {
    const field = this.#at(where)
    await this.fire(field, 'onSubmitEditing', (field.props.content as TextController).text)
    if (field.props.blurOnSubmit !== false) await this.fire(field, 'onBlur')
  }

  /** Takes a slider's thumb to this value, by way of those given before it. */
  async slide(where: TreeElement | Wanted, ...values: number[]): Promise<void> {
    const slider = this.#at(where)
    const tell = async (name: string, value: Json) => {
      if (slider.props[name] && !slider.props.disabled) await this.fire(slider, name, value)
    }
    await tell('onSlidingStart', slider.props.value as number)
    for (const value of values) await tell('onValueChange', value)
    await tell('onSlidingComplete', values.at(-1))
  }

  /** Swipes the row away that is there, or around it. */
  swipe(where: TreeElement | Wanted, towards: Side): Promise<void> {
    return this.fire(this.#at(where), 'onSlidAway', towards)
  }

  /**
   * Scrolls the scroller there, or the first one in it, as a person does: to an offset, or a pager to a page. Rows are
   * taken to be as high as their list guesses.
   */
  async scroll(where: TreeElement | Wanted, target: number | ScrollTarget): Promise<void> {
    const scroller = [...this.#at(where).descendants()].find(({ type }) => type === 'scroll')
    if (!scroller) throw new Error('Nothing scrolls there')
    for (const { element, name, payload } of scrollReports(scroller, target)) {
      await this.fire(element, name, payload)
    }
  }

  /** What the phone's back does. */
  back(): Promise<void> {
    return this.fire(
      only(
        this.all(({ props }) => props.onBack !== undefined),
        'that listen to back',
      ),
      'onBack',
    )
  }

  #at(where: TreeElement | Wanted): TreeElement {
    if (typeof where === 'object' && !(where instanceof RegExp)) return where
    return this.allById(where)[0] ?? this.byText(where)
  }
}

const isWithin = (inner: TreeElement, outer: TreeElement) => {
  for (let element = inner.parent; element; element = element.parent) if (element === outer) return true
  return false
}

function only(found: TreeElement[], what: string): TreeElement {
  if (found.length !== 1) throw new Error(`${found.length} elements ${what}`)
  return found[0]!
}

/** Shows a view without a browser. Sizes stay at their first guess. */
export function mount(view: ReactNode, window: WindowFacts | undefined = phoneWindow): MountedView {
  const mounted = new MountedView(window)
  mounted.show(view)
  return mounted
}

/**
 * Shows a view as the first route of a navigator. Transitions take no time, since nobody sees them; give the tree a page
 * (`screen.tree.connect`) to have them last until it tells `onMoved`.
 */
export function mountOnNavigator(
  view: ReactNode,
  options: Omit<NavigatorViewProps, 'home' | 'navigatorKey'> = {},
): { screen: MountedView; navigator: Navigator } {
  const key = new NavigatorKey()
  const screen = mount(<NavigatorView {...options} navigatorKey={key} home={view} />)
  return { screen, navigator: key.current! }
}

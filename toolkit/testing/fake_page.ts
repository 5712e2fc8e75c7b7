import type { Place } from '../place.ts'
import type { Json, Rect, ToPage } from '../protocol.ts'
import type { Page, ScreenTree } from '../tree/screen_tree.ts'
import type { TreeElement } from '../tree/tree_element.ts'

/**
 * Stands in for the browser's page where a test needs places, or hears what the phone says. Connect it to the tree
 * (`screen.tree.connect(page)`); then motions last until the test tells of their end.
 */
export class FakePage implements Page {
  readonly sent: ToPage[] = []
  /** Where elements are, by their `testID`. All others fill what is around them. */
  places: Record<string, Partial<Place>> = {}
  /** What it answers to other questions, by their names. Without an answer it stays silent. */
  answers: Record<string, Json> = { nextFrame: true, touch: true }
  readonly #tree: ScreenTree

  constructor(tree: ScreenTree) {
    this.#tree = tree
  }

  send(message: ToPage): void {
    this.sent.push(message)
    if (message.type === 'layOut') queueMicrotask(() => this.#tree.receive({ type: 'laidOut' }))
    if (message.type !== 'ask') return
    const { name, number, args } = message
    const value = this.#answer(name, args)
    if (value !== undefined) queueMicrotask(() => this.#tree.receive({ type: 'answer', number, value }))
  }

  #answer(name: string, args: Json[]): Json {
    if (name === 'places') return (args[0] as number[]).map(id => this.#placeOf(id) as Json)
    if (name === 'touched') return this.#touchedAt(args[0] as number, args[1] as number)
    return this.answers[name]
  }

  /** What comes later lies above; only what has a place of its own takes touches. */
  #touchedAt(x: number, y: number): Json {
    const under = [...this.#tree.root.descendants()].filter(({ props }) => {
      const box = this.places[props.testID as string]?.box
      return box && x >= box.x && x < box.x + box.width && y >= box.y && y < box.y + box.height
    })
    return under.at(-1)?.id ?? null
  }

  #placeOf(id: number): Place | undefined {
    const element = this.#tree.find(id)
    if (!element) return undefined
    const box = this.#boxOf(element)
    return {
      box,
      seen: box,
      isHidden: false,
      isCovered: false,
      ...this.places[element.props.testID as string],
    }
  }

  #boxOf({ props, parent }: TreeElement): Rect {
    const { width = 0, height = 0 } = this.#tree.window.value ?? {}
    const own = this.places[props.testID as string]?.box
    return own ?? (parent ? this.#boxOf(parent) : { x: 0, y: 0, width, height })
  }
}

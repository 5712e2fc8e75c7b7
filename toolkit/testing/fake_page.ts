import type { BoxReport, FrameReport } from '../frame_report.ts'
import type { Json, Rect, ToPage } from '../protocol.ts'
import type { Page, ScreenTree } from '../tree/screen_tree.ts'
import type { TreeElement } from '../tree/tree_element.ts'

/**
 * Stands in for the browser's page where a test needs frames, or hears what the phone says. Connect it to the tree
 * (`screen.tree.connect(page)`); then motions last until the test tells of their end.
 */
export class FakePage implements Page {
  readonly sent: ToPage[] = []
  /** Where elements stand in the window, by their `testID`. All others fill what is around them. */
  boxes: Record<string, Rect> = {}
  /** What it answers to other questions, by their names. Without an answer it stays silent. */
  answers: Record<string, Json> = { nextFrame: true }
  readonly #tree: ScreenTree

  constructor(tree: ScreenTree) {
    this.#tree = tree
  }

  send(message: ToPage): void {
    this.sent.push(message)
    if (message.type === 'layOut') queueMicrotask(() => this.#tree.receive({ type: 'laidOut' }))
    if (message.type !== 'ask') return
    const { name, number } = message
    const value = name === 'frame' ? (this.#frame() as unknown as Json) : this.answers[name]
    if (value !== undefined) queueMicrotask(() => this.#tree.receive({ type: 'answer', number, value }))
  }

  #frame(): FrameReport {
    const { width = 0, height = 0, pixelRatio = 1 } = this.#tree.window.value ?? {}
    const window = { x: 0, y: 0, width, height }
    const boxes: BoxReport[] = []
    const add = (element: TreeElement, around: Rect) => {
      const { props, id, type } = element
      if (element.isOffstage || type === '#text') return
      const box = this.boxes[props.testID as string] ?? around
      const takesTouches = props.pointerEvents !== 'none' && props.pointerEvents !== 'box-none'
      boxes.push({ id, box, width: box.width, clip: 0, opacity: 1, takesTouches, isVisible: true })
      for (const child of element.children) add(child, box)
    }
    add(this.#tree.root, window)
    return { window: { width, height, pixelRatio }, clips: [window], boxes }
  }
}

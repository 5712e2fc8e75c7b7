import type { BoxReport, FrameReport } from '../frame_report.ts'
import type { Rect } from '../protocol.ts'
import type { ScreenTree } from './screen_tree.ts'
import type { TreeElement } from './tree_element.ts'

interface Point {
  x: number
  y: number
}

const contains = ({ x, y, width, height }: Rect, point: Point) =>
  point.x >= x && point.x < x + width && point.y >= y && point.y < y + height

/**
 * Where everything stood in one frame of the page, to be read at leisure. Elements that came later, that aren't laid out
 * or that a covering route hides have no place in it.
 */
export class Frame {
  readonly window: FrameReport['window']
  readonly #tree: ScreenTree
  readonly #clips: readonly Rect[]
  readonly #boxes: readonly BoxReport[]
  readonly #byId: ReadonlyMap<number, BoxReport>

  constructor(tree: ScreenTree, { window, clips, boxes }: FrameReport) {
    this.#tree = tree
    this.window = window
    this.#clips = clips
    this.#boxes = boxes
    this.#byId = new Map(boxes.map(box => [box.id, box]))
  }

  /** In the window, also where nothing of it is seen. */
  boxOf({ id }: TreeElement): Rect | undefined {
    return this.#byId.get(id)?.box
  }

  /** What scrollers and clips around the element, and the window, leave of its box; none when that is nothing. */
  visiblePartOf({ id }: TreeElement): Rect | undefined {
    const report = this.#byId.get(id)
    if (!report) return undefined
    const { box } = report
    const clip = this.#clips[report.clip]!
    const x = Math.max(box.x, clip.x)
    const y = Math.max(box.y, clip.y)
    const width = Math.min(box.x + box.width, clip.x + clip.width) - x
    const height = Math.min(box.y + box.height, clip.y + clip.height) - y
    return width > 0 && height > 0 ? { x, y, width, height } : undefined
  }

  /** As it is at this moment of a motion; that of the elements around it isn't in it. */
  opacityOf({ id }: TreeElement): number | undefined {
    return this.#byId.get(id)?.opacity
  }

  /** Scrollers only. */
  scrollOf({ id }: TreeElement): BoxReport['scroll'] {
    return this.#byId.get(id)?.scroll
  }

  /** Whether a touch on it is for it or something in it, rather than for what is behind. */
  takesTouches({ id }: TreeElement): boolean {
    return this.#byId.get(id)?.takesTouches ?? false
  }

  /** A point of the window, as the element counts from its own corner. */
  toLocal({ id }: TreeElement, { x, y }: Point): Point | undefined {
    const report = this.#byId.get(id)
    if (!report) return undefined
    const { box, width } = report
    const scale = box.width > 0 && width > 0 ? width / box.width : 1
    return { x: (x - box.x) * scale, y: (y - box.y) * scale }
  }

  /** Who gets a touch there: the innermost element, and those around it, outwards. */
  hitsAt(point: Point): TreeElement[] {
    for (const { id, box, clip, takesTouches, isVisible } of this.#boxes.toReversed()) {
      if (!takesTouches || !isVisible || !contains(this.#clips[clip]!, point)) continue
      const element = this.#tree.find(id)
      if (!element || !contains(withSlop(box, element), point)) continue
      const hits: TreeElement[] = []
      for (let hit: TreeElement | undefined = element; hit; hit = hit.parent) hits.push(hit)
      return hits
    }
    return []
  }
}

function withSlop({ x, y, width, height }: Rect, { props }: TreeElement): Rect {
  const slop = (props.hitSlop as number | undefined) ?? 0
  return { x: x - slop, y: y - slop, width: width + 2 * slop, height: height + 2 * slop }
}

import { ChangeNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { type Curve, easeInOut } from '#toolkit/curves.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import type { BandLocusEntry } from './band_rules.ts'
import { equalizerRange, placeOfFrequency } from './graph_axes.ts'

const zoomed = 2
/** So far labels and handles reach beyond the graph, and the graph's window with them. */
export const graphOverhang = 16

/**
 * Moves an equaliser's graph to a band, and makes it twice as wide as its place or as wide as that. The drawers open it
 * at its usual width.
 */
export class DspEqualizerGraphScrollViewPositionController extends ChangeNotifier {
  readonly scroller = new ScrollHandle()
  /** How it moves, and how its width changes meanwhile. */
  readonly motion: { readonly duration: number; readonly curve: Curve }
  #zoomFactor = 1

  constructor({ duration = 400, curve = easeInOut }: { duration?: number; curve?: Curve } = {}) {
    super()
    this.motion = { duration, curve }
  }

  /** How much wider the graph is than its place. */
  get zoomFactor(): number {
    return this.#zoomFactor
  }

  /**
   * Brings the band into the middle, as far as the graph reaches; without such a band, the middle of a graph that
   * becomes wide, else its start. Nothing happens before the graph is on the screen.
   */
  setPositionByBandId(
    entries: readonly BandLocusEntry[],
    { bandId, useAnimation = true, useZoom = true }: SetPositionOptions = {},
  ): void {
    const window = this.scroller.position?.window
    if (!window) return
    const entry = entries.find(({ id }) => id === bandId)
    if (!useAnimation && !entry) return
    const before = this.#zoomFactor
    if (useAnimation) this.#zoomFactor = useZoom ? zoomed : 1
    const isWidened = this.#zoomFactor > before
    const place = entry ? placeOfFrequency(equalizerRange, entry.frequency) : isWidened ? 0.5 : 0
    const room = window - 2 * graphOverhang
    const width = room * this.#zoomFactor
    const offset = Math.min(Math.max(0, place * width - room / 2), width - room)
    if (useAnimation) unawaited(this.scroller.animateTo(offset, this.motion), 'moving a graph')
    else this.scroller.jumpTo(offset)
    if (before !== this.#zoomFactor) this.notifyListeners()
  }

  /** As wide as its place again. */
  setZoomed(): void {
    this.setPositionByBandId([], { useZoom: false })
  }
}

interface SetPositionOptions {
  bandId?: string | undefined
  useAnimation?: boolean
  useZoom?: boolean
}

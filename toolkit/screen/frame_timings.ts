import type { FrameTiming, FrameTimings } from '../frame_timing.ts'
import { rootId } from '../protocol.ts'
import { afterPainting } from './after_painting.ts'
import { connection, pageCommands } from './screen.ts'

const batchTime = 1000

let frames: FrameTiming[] = []
let isTiming = false
let isAwaited = false
let lastFrame = 0
/** The shortest time between two frames: those of a display come evenly, but some are left out. */
let shortest = Number.POSITIVE_INFINITY

/** Frames in which nothing happens aren't made for the sake of measuring them. */
function awaitFrame(): void {
  if (!isTiming || isAwaited) return
  isAwaited = true
  requestAnimationFrame(begin => {
    const came = performance.now()
    isAwaited = false
    // The browser would do this next anyway.
    document.body.getBoundingClientRect()
    const laidOut = performance.now()
    afterPainting(() => add(begin, came, laidOut, performance.now()))
    if (document.getAnimations().some(isMoving)) awaitFrame()
  })
}

/** What follows a scroll, or is hidden as on a page beneath another one, counts as running, but makes no frames. */
const isMoving = ({ playState, timeline, effect }: Animation) =>
  playState === 'running' &&
  timeline === document.timeline &&
  (effect as KeyframeEffect).target!.checkVisibility()

function add(begin: number, came: number, laidOut: number, painted: number): void {
  if (begin - lastFrame > 2) shortest = Math.min(shortest, begin - lastFrame)
  lastFrame = begin
  if (frames.length === 0) setTimeout(tell, batchTime)
  frames.push({
    start: performance.timeOrigin + begin,
    build: laidOut - begin,
    raster: painted - laidOut,
    total: painted - begin,
    displayWait: Math.max(0, came - begin),
  })
}

function tell(): void {
  const timings: FrameTimings = {
    frames,
    refreshRate: shortest < 100 ? Math.round(1000 / shortest) : 0,
    pictureCache: [...document.images].reduce(
      (sum, { naturalWidth, naturalHeight }) => sum + naturalWidth * naturalHeight * 4,
      0,
    ),
  }
  frames = []
  if (isTiming) connection().emit(rootId, 'onFrameTimings', timings)
}

const changes = new MutationObserver(awaitFrame)

pageCommands.timeFrames = (wanted: boolean) => {
  if (wanted === isTiming) return
  isTiming = wanted
  if (wanted) {
    const everything = { childList: true, attributes: true, characterData: true, subtree: true }
    changes.observe(document.getElementById('screen')!, everything)
    addEventListener('scroll', awaitFrame, { capture: true })
  } else {
    changes.disconnect()
    removeEventListener('scroll', awaitFrame, { capture: true })
  }
}

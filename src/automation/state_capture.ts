import { TimeoutError, withTimeout } from '#common/clock.ts'
import { NoPageError, type ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { takeScreenshot } from '#toolkit/tree/screenshot.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { type InstanceMap, type UiNode, walkElements } from './element_walker.ts'
import { settleRoutes } from './route_transitions.ts'

/** There is no page, or it draws nothing. The message is for the log. */
export class DrellLumoNotRenderingException extends Error {
  override name = 'DrellLumoNotRenderingException'
}

const limit = 10_000

/** What the page is asked for, but doesn't answer in time or at all, counts as not drawn. */
export async function answerOfPage<T>(answer: Promise<T>, what: string): Promise<T> {
  try {
    return await answer
  } catch (error) {
    if (!(error instanceof NoPageError || error instanceof TimeoutError)) throw error
    throw new DrellLumoNotRenderingException(`no frame within ${limit}ms, cannot ${what}`)
  }
}

/** The screen as a PNG, in the pixels of the display. */
export const captureDrellLumoScreenshot = (tree: ScreenTree): Promise<Buffer> =>
  answerOfPage(takeScreenshot(tree), 'capture')

export type State = {
  windows: [UiNode]
  /** In the pixels that all places are told in, of which each has `scale` by `scale` on the display. */
  scene: { width: number; height: number; scale: number }
}

/** Reads what is on the screen. Each server has one, whose numbers never repeat. */
export class StateCapture {
  #instances: InstanceMap = new Map()
  #lastId = 0

  /** Those that the last answer speaks of. */
  get instances(): InstanceMap {
    return this.#instances
  }

  /** Once routes stand still, all that is on the screen after the next frame. `root` is that of the screen's tree. */
  async captureState(root: TreeElement): Promise<State> {
    const { tree } = root
    await settleRoutes(root)
    const read = async () => {
      // Before that comes the phone hears of all that went on in the page, and shows what it makes of it.
      await tree.nextFrame()
      return walkElements(root, () => ++this.#lastId)
    }
    const snapshot = await answerOfPage(withTimeout(read(), limit), 'snapshot')
    this.#instances = snapshot.instances
    const { width = 0, height = 0, pixelRatio = 1 } = tree.window.value ?? {}
    return { windows: [snapshot.root], scene: { width, height, scale: pixelRatio } }
  }
}

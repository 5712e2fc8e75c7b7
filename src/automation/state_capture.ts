import type { Json } from '#toolkit/protocol.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'

/** The elements that the last answer of "/state" speaks of, by the numbers that it gave them. */
export type InstanceMap = ReadonlyMap<number, TreeElement>

/** The page draws no frame. The message is for the log. */
export class DrellLumoNotRenderingException extends Error {
  override name = 'DrellLumoNotRenderingException'
}

/** Reads what is on the screen. Each server has one, whose numbers never repeat. */
export class StateCapture {
  instances: InstanceMap = new Map()

  /**
   * The answer of "/state", once routes stand still: all that is in the next frame. `root` is that of the screen's tree.
   * Rejects with a `DrellLumoNotRenderingException` when there is no frame within 10 seconds.
   */
  captureState(root: TreeElement): Promise<Record<string, Json>> {
    return Promise.reject(new DrellLumoNotRenderingException('no frame'))
  }
}

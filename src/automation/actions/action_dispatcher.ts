import type { Json } from '#toolkit/protocol.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import type { InstanceMap } from '../state_capture.ts'
import { DrellLumoActionException, type DrellLumoActionRequest } from './action_request.ts'

/** Uses the screen as a person does. Each server has one. */
export class ActionDispatcher {
  /**
   * Does what is asked, and gives what the answer has beside "success". `root` is that of the screen's tree. Rejects with
   * a `DrellLumoActionException` when a person couldn't do it, either.
   */
  dispatch(
    instances: InstanceMap,
    request: DrellLumoActionRequest,
    root: TreeElement,
  ): Promise<Record<string, Json>> {
    return Promise.reject(new DrellLumoActionException(422, 'ActionNotSupported'))
  }
}

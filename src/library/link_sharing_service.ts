import { random } from '#common/random.ts'
import { environmentValue } from '#src/environment/env_config.ts'
import type { EventObjectId } from '#src/events/events.ts'

/** Makes links that open a library object on the web. */
export class LinkSharingService {
  /** Another link each time. */
  async getShareableLink({ objectType, objectId }: EventObjectId): Promise<string> {
    const address = environmentValue('LINK_SHARING_BASE_URL')
    if (address === undefined) throw new Error('The environment has no LINK_SHARING_BASE_URL')
    return `${address}${objectType}/${objectId}?linkId=${random.uuid()}`
  }
}

/*
 * Hands a link to the page's actions where the page has them, and otherwise answers that sharing
 * is unavailable.
 */
import { Answer } from '../answer.ts'
import { hasPageActions, pageActions, type SharedLink, type ShareResult } from '../page_actions.ts'

export interface Share {
  share(link: SharedLink): Promise<ShareResult>
}

export class ShareStandIn implements Share {
  readonly answer = new Answer<[link: SharedLink], ShareResult>('share.share', link =>
    hasPageActions() ? pageActions().share(link) : 'unavailable',
  )
  readonly share = this.answer.ask
}

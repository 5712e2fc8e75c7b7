/*
 * Passes both haptic calls, told apart by their kind, through one shared answer to the page;
 * without page actions it does nothing and still succeeds.
 */
import { Answer } from '../answer.ts'
import { type HapticKind, hasPageActions, pageActions } from '../page_actions.ts'

export interface Haptics {
  selectionClick(): Promise<void>
  lightImpact(): Promise<void>
}

export class HapticsStandIn implements Haptics {
  readonly answer = new Answer<[kind: HapticKind], void>('haptics', async kind => {
    if (hasPageActions()) await pageActions().haptic(kind)
  })
  readonly selectionClick = () => this.answer.ask('selectionClick')
  readonly lightImpact = () => this.answer.ask('lightImpact')
}

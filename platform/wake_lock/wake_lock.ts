import { Answer } from '../answer.ts'
import { hasPageActions, pageActions } from '../page_actions.ts'

export interface WakeLock {
  /** Keeps the screen on, or lets it go dark again. */
  toggle(on: boolean): Promise<void>
}

export class WakeLockStandIn implements WakeLock {
  readonly answer = new Answer<[on: boolean], void>(async on => {
    if (hasPageActions()) await pageActions().keepAwake(on)
  })
  /** What was last asked for. A page that connects later should be told. */
  isOn = false

  async toggle(on: boolean): Promise<void> {
    await this.answer.ask(on)
    this.isOn = on
  }
}

import { Answer } from '../answer.ts'
import { hasPageActions, pageActions } from '../page_actions.ts'

export interface WakeLock {
  /** Keeps the screen on, or lets it go dark again. */
  toggle(on: boolean): Promise<void>
}

export class WakeLockStandIn implements WakeLock {
  readonly answer = new Answer('wakeLock.toggle', async (on: boolean) => {
    this.isOn = on
    if (hasPageActions()) await pageActions().keepAwake(on)
  })
  readonly toggle = this.answer.ask
  /** What was last asked for, for a page that connects later. */
  isOn = false
}

import { reportFailure } from '#common/failures.ts'
import { Answer } from '../answer.ts'
import { hasPageActions, pageActions, type ShownNotification } from '../page_actions.ts'

/** Told the payload of the tapped notification, or none when it has none. */
export type NotificationTapHandler = (payload: string | undefined) => void

export interface NotificationSettings {
  channelId: string
  channelName: string
  channelDescription: string
  icon: string
  playSound: boolean
}

export interface Notifications {
  initialize(icon: string, onTap: NotificationTapHandler): Promise<void>
  /** A later one with the same id takes the place of the earlier. */
  show(
    id: number,
    title: string,
    body: string,
    settings: NotificationSettings,
    payload?: string,
  ): Promise<void>
}

export class NotificationsStandIn implements Notifications {
  readonly initializeAnswer = new Answer<[icon: string], void>(() => {})
  readonly showAnswer = new Answer<[notification: ShownNotification], void>(async notification => {
    if (hasPageActions()) await pageActions().showNotification(notification)
  })
  /** By id, as the phone's list of notifications has them now. */
  readonly shown = new Map<number, ShownNotification>()
  #onTap: NotificationTapHandler | undefined

  async initialize(icon: string, onTap: NotificationTapHandler): Promise<void> {
    await this.initializeAnswer.ask(icon)
    this.#onTap = onTap
  }

  async show(
    id: number,
    title: string,
    body: string,
    settings: NotificationSettings,
    payload?: string,
  ): Promise<void> {
    const notification: ShownNotification = { id, title, body, payload, playSound: settings.playSound }
    await this.showAnswer.ask(notification)
    this.shown.set(id, notification)
  }

  /** The user taps a notification, which then goes away. */
  tap(id: number): void {
    const notification = this.shown.get(id)
    if (!notification) return
    this.shown.delete(id)
    try {
      this.#onTap?.(notification.payload)
    } catch (error) {
      reportFailure(error, 'handler of a notification tap')
    }
  }
}

import { reportFailure } from '#common/failures.ts'
import { Answer } from '../answer.ts'
import { hasPageActions, pageActions, type ShownNotification } from '../page_actions.ts'

/** Told the payload of the tapped notification, or none when it has none. */
export type NotificationTapHandler = (payload: string | undefined) => void

type Level = 'min' | 'low' | 'default' | 'high' | 'max'

export interface NotificationSettings {
  channelId: string
  channelName: string
  channelDescription: string
  icon: string
  /** Of its channel: how much all that comes through it may disturb. */
  importance: Level
  /** The same on phones without channels. */
  priority: Level
  /** What it is about, by which the phone decides whether it may disturb at night. */
  category: 'alarm' | 'message' | 'progress' | 'status'
  playSound: boolean
}

export interface Notifications {
  /** `icon` is shown with those that name none. */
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
  readonly initializeAnswer = new Answer('notifications.initialize', (icon: string) => {})
  readonly showAnswer = new Answer('notifications.show', async (notification: ShownNotification) => {
    this.shown.set(notification.id, notification)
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
    await this.showAnswer.ask({ id, title, body, payload, playSound: settings.playSound })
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

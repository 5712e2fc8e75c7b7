/*
 * Shows notices through the platform's notifications, which are set up when first needed. Callers
 * share the promise of a running or successful setup, while a failed one is forgotten so that a
 * later call can try again. Failures of the platform are logged and come back as false, not as
 * exceptions.
 */
import type { NotificationTapHandler } from '#platform/notifications/notifications.ts'
import { phone } from '#platform/phone.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

const icon = 'ic_notification_icon'

export interface SimpleNotification {
  body: string
  title: string
  /**
   * Notices without one share the id 0, so give an id to a notice that must be told apart.
   */
  id?: number
  /** Tells the tap handler which notice was tapped. */
  payload?: string
  playSound?: boolean
}

/** Shows notices on the phone. What fails is logged and tried again with the next notice. */
export class LocalNotificationService {
  static readonly instance = new LocalNotificationService()

  /**
   * Read at the moment of the tap, so it may be set or replaced after the setup. Without a handler
   * a tap does nothing here.
   */
  onTap: NotificationTapHandler | undefined
  readonly #logger = Logger.named('LocalNotificationService')
  #initialization: Promise<boolean> | undefined

  /** One attempt for all who ask while it runs. */
  ensureInitialized(): Promise<boolean> {
    this.#initialization ??= this.#initialize()
    return this.#initialization
  }

  /** Whether it was shown. */
  async showSimpleNotification({
    body,
    title,
    id = 0,
    payload,
    playSound = false,
  }: SimpleNotification): Promise<boolean> {
    if (!(await this.ensureInitialized())) return false
    try {
      await phone.notifications.show(
        id,
        title,
        body,
        {
          channelId: 'default_channel',
          channelName: 'Default Channel',
          channelDescription: 'Default notification channel',
          icon,
          importance: 'max',
          priority: 'max',
          category: 'alarm',
          playSound,
        },
        payload,
      )
      this.#logger.fine(`Notification shown: ${title}: ${body}`)
      return true
    } catch (error) {
      this.#logger.severe('Failed to show notification', error, stackOf(error))
      return false
    }
  }

  async #initialize(): Promise<boolean> {
    try {
      await phone.notifications.initialize(icon, payload => this.onTap?.(payload))
      this.#logger.info('Notification system initialized successfully')
      return true
    } catch (error) {
      this.#logger.severe('Failed to initialize notification system', error, stackOf(error))
      // Were the settled promise kept, every later notice would get its false without a new
      // attempt.
      this.#initialization = undefined
      return false
    }
  }
}

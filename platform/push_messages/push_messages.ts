import { type Observable, Subject } from 'rxjs'
import { Answer } from '../answer.ts'

export interface PushMessage {
  data: Readonly<Record<string, string>>
}

export interface PushMessages {
  /** Whether the user lets the application show messages. */
  requestPermission(): Promise<boolean>
  token(): Promise<string | undefined>
  /** The message whose tap started the application, or none. */
  launchingMessage(): Promise<PushMessage | undefined>
  readonly tokenRefreshes: Observable<string>
  /** Messages that come while the application is in use. */
  readonly foregroundMessages: Observable<PushMessage>
  /** Messages whose notification the user has tapped while the application ran. */
  readonly openedMessages: Observable<PushMessage>
}

export class PushMessagesStandIn implements PushMessages {
  readonly permissionAnswer = new Answer<[], boolean>('pushMessages.permission', () => true)
  readonly tokenAnswer = new Answer<[], string | undefined>('pushMessages.token', () => undefined)
  readonly launchingMessageAnswer = new Answer<[], PushMessage | undefined>(
    'pushMessages.launchingMessage',
    () => undefined,
  )
  readonly requestPermission = this.permissionAnswer.ask
  readonly token = this.tokenAnswer.ask
  readonly launchingMessage = this.launchingMessageAnswer.ask
  readonly tokenRefreshes = new Subject<string>()
  readonly foregroundMessages = new Subject<PushMessage>()
  readonly openedMessages = new Subject<PushMessage>()
}

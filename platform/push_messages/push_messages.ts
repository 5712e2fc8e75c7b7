import { type Observable, Subject } from 'rxjs'
import { unawaited } from '#common/failures.ts'
import { Answer } from '../answer.ts'
import type { Lifecycle } from '../lifecycle/lifecycle.ts'
import { callApart } from '../threads/call_apart.ts'
import type { ThreadFunction } from '../threads/codec.ts'
import { openMailbox } from './mailbox.ts'

export interface PushMessage {
  data: Readonly<Record<string, string>>
}

export interface PushMessages {
  /** Whether the user lets the application show messages. */
  requestPermission(): Promise<boolean>
  /** By which the maker's servers reach this phone. */
  token(): Promise<string | undefined>
  /** The message whose tap started the application, or none. */
  launchingMessage(): Promise<PushMessage | undefined>
  readonly tokenRefreshes: Observable<string>
  /** Messages that come while the application is in use. */
  readonly foregroundMessages: Observable<PushMessage>
  /** Messages whose notification the user has tapped while the application ran. */
  readonly openedMessages: Observable<PushMessage>
  /** Other messages go to this function, in a thread that lives only for that. */
  handleInBackground(handler: BackgroundHandler): void
}

type BackgroundHandler = ThreadFunction<[PushMessage], unknown>

/** Its token is an address on this machine to which messages are posted. */
export class PushMessagesStandIn implements PushMessages {
  readonly permissionAnswer = new Answer<[], boolean>('pushMessages.permission', () => true)
  readonly tokenAnswer = new Answer<[], string | undefined>('pushMessages.token', () => {
    this.#mailbox ??= openMailbox(message => this.receive(message))
    return this.#mailbox
  })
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
  readonly #lifecycle: Pick<Lifecycle, 'state'>
  #backgroundHandler: BackgroundHandler | undefined
  #mailbox: Promise<string> | undefined

  constructor(lifecycle: Pick<Lifecycle, 'state'>) {
    this.#lifecycle = lifecycle
  }

  handleInBackground(handler: BackgroundHandler): void {
    this.#backgroundHandler = handler
  }

  receive(message: PushMessage): void {
    if (this.#lifecycle.state.value === 'resumed') this.foregroundMessages.next(message)
    else if (this.#backgroundHandler)
      unawaited(callApart(this.#backgroundHandler, message), 'handling a push message')
  }
}

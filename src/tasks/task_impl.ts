/*
 * Represents one task to the code that enqueued it, passing on the events and command requests
 * that arrive by topic. Requests and their handlers may come in either order, so whichever is
 * first is kept until the other turns up. The runner ends it through `complete`, which stops the
 * listening, settles the result and then runs the error callback, if the policy has one.
 */
import { retry, type Subscription } from 'rxjs'
import { reportFailure, unawaited } from '#common/failures.ts'
import type { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { commandTopic, eventTopic, type TaskCommand } from './task_command.ts'
import { TaskOnErrorCallback } from './task_on_error_policy.ts'
import { TaskFailure, type TaskSuccess } from './task_result.ts'
import type { TaskSpec } from './task_spec.ts'

/** A task as whoever enqueued it holds it. */
export class TaskImpl {
  readonly spec: TaskSpec
  readonly #pubSub: IsolatePubSub
  readonly #result = Promise.withResolvers<TaskSuccess | TaskFailure>()
  readonly #subscriptions: Subscription[] = []
  /**
   * Commands asked for before anyone handled them. Being a set, it remembers a command asked for
   * twice as one request.
   */
  readonly #pendingRequests = new Set<string>()
  #commandHandlers: { readonly command: string; readonly callback: () => unknown }[] = []

  constructor(spec: TaskSpec, pubSub: IsolatePubSub) {
    this.spec = spec
    this.#pubSub = pubSub
    // Begins in the constructor, so that a request arriving before `onCommandRequest` is kept and
    // not missed.
    this.#listen(commandTopic(spec.taskId), message => {
      const { command, isRequest } = message as TaskCommand
      // Answers travel on the same topic, so what `sendCommand` publishes can arrive here too and
      // mustn't be taken for a request.
      if (isRequest) this.#takeRequest(command)
    })
  }

  /** Comes after all events of the task. Never fails. */
  get result(): Promise<TaskSuccess | TaskFailure> {
    return this.#result.promise
  }

  /** Hears each event that the task emits under that name, until it has ended. */
  addEventListener<T>(event: string, callback: (data: T) => void): void {
    this.#listen(eventTopic(this.spec.taskId, event), message => callback(message as T))
  }

  /** Is called once, when the task asks or at once when it has asked already; answers with `sendCommand`. */
  onCommandRequest(command: string, callback: () => unknown): void {
    // `delete` tells whether the request was waiting and uses it up in the same step. The
    // microtask lets the caller finish its own setup before the callback runs.
    if (this.#pendingRequests.delete(command)) queueMicrotask(() => this.#answer(command, callback))
    else this.#commandHandlers.push({ command, callback })
  }

  sendCommand(command: string, data?: unknown): Promise<void> {
    const answer: TaskCommand = { command, data, isRequest: false }
    return this.#pubSub.publish(commandTopic(this.spec.taskId), answer)
  }

  /** For the task runner. */
  complete(result: TaskSuccess | TaskFailure): void {
    // Comes before the result, so no listener is called once the result is known.
    this.dispose()
    this.#result.resolve(result)
    const { onErrorPolicy } = this.spec
    if (!(result instanceof TaskFailure && onErrorPolicy instanceof TaskOnErrorCallback)) return
    try {
      onErrorPolicy.callback(result.error, result.stackTrace)
    } catch (error) {
      // The result is settled by now, so a throwing callback changes nothing for those who await
      // it.
      reportFailure(error, `what follows the failure of the task ${this.spec.name}`)
    }
  }

  dispose(): void {
    // `splice` empties the list, so disposing twice does no harm.
    for (const subscription of this.#subscriptions.splice(0)) subscription.unsubscribe()
  }

  #takeRequest(command: string): void {
    const handlers = this.#commandHandlers.filter(handler => handler.command === command)
    if (handlers.length === 0) this.#pendingRequests.add(command)
    // Removed before the callbacks run: one that registers again for the same command is then kept
    // for the next request.
    this.#commandHandlers = this.#commandHandlers.filter(handler => handler.command !== command)
    for (const { callback } of handlers) this.#answer(command, callback)
  }

  #answer(command: string, callback: () => unknown): void {
    // `Promise.try` turns a synchronous throw into a rejection, so one failing callback doesn't
    // keep the next from being called.
    unawaited(Promise.try(callback), `answering the command ${command}`)
  }

  #listen(topic: string, listener: (message: unknown) => void): void {
    // A broker that is just dying is followed by another.
    const messages = this.#pubSub.subscribe(topic).pipe(retry(1))
    this.#subscriptions.push(
      messages.subscribe({
        next: listener,
        // Reached when the second subscription fails too. This topic then stays silent, but the
        // result can still arrive through `complete`.
        error: error => reportFailure(error, `listening to ${topic}`),
      }),
    )
  }
}

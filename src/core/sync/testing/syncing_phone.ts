import { from } from 'rxjs'
import type { DevServer } from '#dev_server/start.ts'
import { TestPhone } from '#dev_server/testing/test_phone.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { HttpContent } from '#src/connectivity/http/http_content.ts'
import { ServerResponse } from '#src/connectivity/services/server_response.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import type { SyncEvent } from '../sync_events.ts'
import { type SyncTaskParameters, syncLibrary } from '../sync_library.ts'

const parameters: SyncTaskParameters = {
  syncApiVersion: 5,
  uiLanguage: 'en',
  isInitialSync: false,
  supportsShows: false,
  continuesPartialSync: false,
}

const readJson = (content: HttpContent | undefined) => JSON.parse(Buffer.from(content!.body).toString())

/** Runs the tasks of a synchronisation in this thread, with a store of its own and a real server. */
export class SyncingPhone implements Disposable {
  readonly #temporary = temporaryStore()
  readonly #peer: TestPhone | undefined
  readonly store: Store = this.#temporary.store
  /** What the tasks have told, and every line that they have logged. */
  readonly events: SyncEvent[] = []
  readonly lines: string[] = []
  /** What the tasks see of the store. */
  seenStore = this.store
  /** Takes the place of the server's answer to a synchronisation: what it says, or all of it. */
  answer = async (ask: () => Promise<unknown>): Promise<unknown> => ask()

  /** Without a peer, `answer` says all that the server answers. */
  constructor(peer?: TestPhone) {
    this.#peer = peer
  }

  static async signedIn(server: DevServer): Promise<SyncingPhone> {
    const peer = new TestPhone(server)
    await peer.signIn()
    return new SyncingPhone(peer)
  }

  get context(): TaskContext {
    const log = (message: string) => void this.lines.push(message)
    const logger = { info: log, fine: log, warning: log, severe: log }
    return {
      store: this.seenStore,
      logger,
      getLoggerByName: () => logger,
      emit: async (name: string, data: unknown) =>
        void this.events.push(...(name === 'syncEvents' ? (data as SyncEvent[]) : [[name, data] as never])),
      waitForCommand: async () => ({}),
      connectivity: {
        requests: {
          post: async (path: string, content: HttpContent) => {
            const answer = await this.answer(() => this.#peer!.ask(path, readJson(content)))
            if (answer instanceof ServerResponse) return answer
            const headers = { 'content-type': 'application/json' }
            return new ServerResponse(200, headers, Buffer.from(JSON.stringify(answer)))
          },
        },
        pages: { post: (path: string, content: HttpContent) => from(this.#page(path, readJson(content))) },
      },
    } as unknown as TaskContext
  }

  /** Takes over an answer of the server's; what it doesn't say is as in an answer without changes. */
  async take(answer: object): Promise<void> {
    this.answer = async () => answer
    await this.sync()
  }

  /** Until there is nothing more to tell. */
  async sync(changes: Partial<SyncTaskParameters> = {}): Promise<void> {
    this.events.length = 0
    for (let continuesPartialSync = false; ; continuesPartialSync = true) {
      await syncLibrary.run(this.context, { ...parameters, continuesPartialSync, ...changes })
      if (!this.told('isPartialSync').at(-1)) return
    }
  }

  told<Name extends SyncEvent[0]>(name: Name): Extract<SyncEvent, readonly [Name, unknown]>[1][] {
    return this.events.filter(event => event[0] === name).map(([, data]) => data as never)
  }

  async *#page(path: string, value: unknown): AsyncGenerator<ResponseFragment> {
    yield ResponseFragment.initial
    for (const { type, id, json } of await this.#peer!.page(path, value)) {
      const headers = {
        'x-tarnhaus-fragment-type': [type],
        ...(id !== undefined && { 'x-tarnhaus-fragment-id': [id] }),
      }
      const body = Buffer.from(json === undefined ? '' : JSON.stringify(json))
      yield new ResponseFragment({}, { headers, body })
    }
  }

  [Symbol.dispose](): void {
    this.#temporary[Symbol.dispose]()
  }
}

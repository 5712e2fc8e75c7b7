import { Subject } from 'rxjs'
import type { ServerAnswering } from '#src/connectivity/network/answers/screen_answer.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'

/** One part of a page; without JSON it is empty. */
export function partOf(type: string, json?: unknown, { isFromCache = false } = {}): ResponseFragment {
  const body = json === undefined ? new Uint8Array() : Buffer.from(JSON.stringify(json))
  return new ResponseFragment({}, { headers: { 'x-tarnhaus-fragment-type': [type] }, body }, { isFromCache })
}

/** What pages need of a `Core`; the server answers well until a test says otherwise. */
export class TestPageCore implements PageCore {
  readonly syncs: string[] = []
  readonly connectivity = {
    serverAnswering: 'well' as ServerAnswering,
    serverAnsweringChanges: new Subject<ServerAnswering>(),
  }

  answer(answering: ServerAnswering): void {
    this.connectivity.serverAnswering = answering
    this.connectivity.serverAnsweringChanges.next(answering)
  }

  async sync({ cause }: { cause: string }): Promise<void> {
    this.syncs.push(cause)
  }

  preventSync(): void {}
}

/** What the server sends of a page, for each time that it is asked. */
export class TestPage {
  readonly streams: Subject<ResponseFragment>[] = []

  readonly open = (): Subject<ResponseFragment> => {
    const stream = new Subject<ResponseFragment>()
    this.streams.push(stream)
    return stream
  }

  send(...parts: ResponseFragment[]): void {
    for (const part of parts) this.streams.at(-1)?.next(part)
  }

  end(): void {
    this.streams.at(-1)?.complete()
  }
}

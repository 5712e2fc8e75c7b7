import { randomUUID } from 'node:crypto'
import { createReadStream } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { basename } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { Answer } from '../answer.ts'
import { pageActions } from '../page_actions.ts'

export interface FileOpener {
  /** Hands the file over to whatever opens files of its kind on this phone. */
  open(path: string): Promise<void>
}

/**
 * The browser saves the file, and the person opens it from there: it may come from anywhere, so neither the page shows it
 * nor does this machine run anything with it.
 */
export class FileOpenerStandIn implements FileOpener {
  /** By the names that the page knows them by, each for one request. */
  readonly #files = new Map<string, string>()

  readonly answer = new Answer<[path: string], void>('fileOpener.open', path => {
    const name = randomUUID()
    this.#files.set(name, path)
    return pageActions().saveFile(`files/${name}`, basename(path))
  })
  readonly open = this.answer.ask

  /** Answers the page's requests for what stands behind the name "files". */
  readonly serve = async (
    name: string,
    _request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> => {
    const path = this.#files.get(name)
    this.#files.delete(name)
    if (path === undefined) {
      response.writeHead(404).end()
      return
    }
    response.setHeader('Content-Type', 'application/octet-stream')
    response.setHeader('Content-Disposition', 'attachment')
    await pipeline(createReadStream(path), response)
  }
}

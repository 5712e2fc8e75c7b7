import * as z from 'zod'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import {
  type HttpHeaders,
  ResponseFragment,
  readHttpHeaders,
} from '#src/connectivity/network/response_fragment.ts'
import { StoreBackgroundOpQueueManager } from '#src/threads/store_background_op_queue_manager.ts'
import { entity, fill, type Given, integer, naturalKey, optional, queried, text } from './entity.ts'

export class CachedMultipartPageNotFound extends Error {
  override name = 'CachedMultipartPageNotFound'
}

/** A page as the server once answered it. */
export class CachedMultipartPage {
  id = 0
  key = ''
  /** In the order in which they came. */
  fragments: ResponseFragment[] = []
  /** Of the whole answer. */
  headers: HttpHeaders | undefined
  /** The generation in which it was stored. */
  rebuildGeneration = 0

  constructor(fields?: Given<CachedMultipartPage, 'key' | 'fragments' | 'rebuildGeneration'>) {
    fill(this, fields)
  }

  /**
   * Reads it in the background where that is possible. Fails with a `CachedMultipartPageNotFound` when there is none.
   */
  static async fromKey(key: string, store: Store): Promise<CachedMultipartPage> {
    const page =
      (await StoreBackgroundOpQueueManager.executeOperation(
        store,
        findPage.with(key),
        'generalQueryOp',
      ).catch(() => undefined)) ?? findPage.run(key, store)
    if (!page) throw new CachedMultipartPageNotFound(`No page is stored as ${key}`)
    return page
  }

  get dbFragments(): string {
    return JSON.stringify(this.fragments.map(fragment => fragment.toMap()))
  }
  set dbFragments(text: string) {
    this.fragments = z.array(z.unknown()).parse(JSON.parse(text)).map(ResponseFragment.fromMap)
  }

  get dbHeaders(): string | undefined {
    return this.headers && JSON.stringify(this.headers)
  }
  set dbHeaders(text: string | undefined) {
    this.headers = text === undefined ? undefined : readHttpHeaders(JSON.parse(text) ?? {})
  }
}

/** For any thread that has the store open. */
export const findPage = threadFunction(import.meta.url, 'findPage', (key: string, store: Store) =>
  store.box(CachedMultipartPage).query({ key }).findFirst(),
)

export const cachedMultipartPageEntity = entity(
  import.meta.url,
  CachedMultipartPage,
  32,
  '837998018360707812',
  [
    integer('id', 1, '1431475880551634039'),
    text('key', 2, '5573398416226342478', naturalKey(43, '421951343827348641')),
    text('dbFragments', 3, '627865665467770902'),
    text('dbHeaders', 4, '8261795085678657138', optional),
    integer('rebuildGeneration', 5, '1494710320019385867', queried),
  ],
)

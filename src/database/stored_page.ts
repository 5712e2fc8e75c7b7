import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import {
  type BodyApart,
  digestOf,
  type MultipartEntity,
  ResponseFragment,
  strictUtf8,
} from '#src/records/response_fragment.ts'
import { CachedMultipartPage, inAscii } from './cached_multipart_page.ts'
import { LongPagePart } from './long_page_part.ts'
import { StoreBackgroundOpQueueManager } from './store_background_op_queue_manager.ts'

// The lists of a large library are long, and a browser needs one of them at a time. So long parts of a page are records
// of their own, and are read when they are wanted.

/** In bytes. */
const longPart = 100_000

const partKeyOf = (pageKey: string, { type }: ResponseFragment) => `${pageKey} ${type}`

/** As the page's own record has it: it says where the body is. */
export function withoutBody(fragment: ResponseFragment): ResponseFragment {
  const { responseHeaders, entity, bodyLength } = fragment
  const apart = { length: bodyLength, digest: digestOf(fragment) }
  return new ResponseFragment(responseHeaders, { headers: entity!.headers, body: new Uint8Array(), apart })
}

/**
 * For any thread: keeps a page in the place of what was stored under its key. Parts without a body are there already; if
 * they aren't, somebody else has stored the page meanwhile, and that holds.
 */
export const storeLongPage = threadFunction(
  import.meta.url,
  'storeLongPage',
  (key: string, fragments: ResponseFragment[], rebuildGeneration: number, store: Store) => {
    const bodies: LongPagePart[] = []
    const references = fragments.map(fragment => {
      const { entity } = fragment
      if (!entity || entity.body.length < longPart) return fragment
      const text = inAscii(strictUtf8(entity.body))
      bodies.push(new LongPagePart({ key: partKeyOf(key, fragment), digest: digestOf(fragment), text }))
      return withoutBody(fragment)
    })
    const page = new CachedMultipartPage({ key, fragments: references, rebuildGeneration })
    // Made before the store is locked for all others.
    Object.defineProperty(page, 'dbFragments', { value: page.dbFragments })
    store.runInTransaction('write', () => {
      const parts = store.box(LongPagePart)
      const isStored = (key: string, digest: string) => parts.query({ key, digest }).count() > 0
      const isMissing = (fragment: ResponseFragment) => {
        const { apart } = fragment.entity ?? {}
        return apart !== undefined && !isStored(partKeyOf(key, fragment), apart.digest)
      }
      if (fragments.some(isMissing)) return
      parts.putMany(bodies.filter(({ key, digest }) => !isStored(key, digest)))
      store.box(CachedMultipartPage).put(page)
    })
  },
)

/** For any thread that has the store open. Long parts have no body yet. */
const findPage = threadFunction(import.meta.url, 'findPage', (key: string, store: Store) =>
  store.box(CachedMultipartPage).query({ key }).findFirst(),
)

/** The page of that key, if there is one, for the thread that asks. */
export const readPage = (key: string, store: Store): CachedMultipartPage | undefined =>
  withBodies(findPage.run(key, store), store)

/** The same. It is read in the background where that is possible. */
export async function storedPage(key: string, store: Store): Promise<CachedMultipartPage | undefined> {
  const read = StoreBackgroundOpQueueManager.executeOperation(store, findPage.with(key), 'generalQueryOp')
  const page = await read.catch(() => undefined)
  return page ? withBodies(page, store) : readPage(key, store)
}

export class CachedMultipartPageNotFound extends Error {
  override name = 'CachedMultipartPageNotFound'
}

/** The pages that are stored, for who counts on one. */
export const CachedMultipartPages = {
  async fromKey(key: string, store: Store): Promise<CachedMultipartPage> {
    const page = await storedPage(key, store)
    if (!page) throw new CachedMultipartPageNotFound()
    return page
  },
}

/** For any thread that has the store open: the body of a part that is a record of its own. */
export const longBodyOf = ({ digest }: BodyApart, store: Store): Uint8Array | undefined => {
  const part = store.box(LongPagePart).query({ digest }).findFirst()
  return part && Buffer.from(part.text)
}

/** Removes the long parts of pages that are gone. */
export function removeLostParts(store: Store): void {
  const pages = new Set(store.box(CachedMultipartPage).query().values('key'))
  const parts = store.box(LongPagePart)
  const lost = parts
    .query()
    .values('key')
    .filter(key => !pages.has(key.slice(0, key.lastIndexOf(' '))))
  for (const key of lost) parts.query({ key }).remove()
}

function withBodies(page: CachedMultipartPage | undefined, store: Store): CachedMultipartPage | undefined {
  if (!page) return undefined
  page.fragments = page.fragments.map(fragment => {
    const { responseHeaders, entity } = fragment
    if (!entity?.apart) return fragment
    const key = partKeyOf(page.key, fragment)
    const read = () => store.box(LongPagePart).query({ key }).findFirst()?.text ?? ''
    return new ResponseFragment(responseHeaders, readLater(entity, read), { isFromCache: true })
  })
  return page
}

/** It isn't kept: whoever reads it keeps what it makes of it. */
const readLater = ({ headers, apart }: MultipartEntity, read: () => string): MultipartEntity => ({
  headers,
  apart,
  get body() {
    return Buffer.from(read())
  },
})

/*
 * Builds the page cache and the artwork cache of one `Core` from the same object, whose store and
 * connectivity must be there before this is constructed.
 */
import type { Store } from '#platform/object_store/store.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import { ArtworkCache } from '#src/library/images/artwork_cache.ts'
import { PageCache } from '#src/server_answers/page_cache.ts'

/** What a `Core` keeps of its server's pages and pictures. */
export class Cache {
  readonly pageCache: PageCache
  readonly artworkCache: ArtworkCache

  constructor(core: { readonly store: Store; readonly connectivity: ConnectivityReader }) {
    this.pageCache = new PageCache(core)
    this.artworkCache = new ArtworkCache(core)
  }
}

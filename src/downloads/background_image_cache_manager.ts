import type { Store } from '#platform/object_store/store.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'

/** Keeps covers while the application isn't on the screen. */
export const BackgroundImageCacheManager = {
  /** Not yet: the cover waits for the application. */
  async cacheImage(
    _reader: IsolateConnectivityReader,
    _folder: string,
    _imageUri: string,
    _store: Store,
  ): Promise<void> {
    throw new Error('Covers are not kept in the background yet')
  },
}

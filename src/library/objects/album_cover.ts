import type { ImageFileCache } from '#platform/image_file_cache/image_file_cache.ts'
import type { Box } from '#platform/object_store/box.ts'
import type { CoreObjectState } from '#src/database/core_object_state.ts'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { CoreObjectStates } from './stored_states.ts'

type States = Box<CoreObjectState>

/** Whoever knows the bound server, in any thread. */
export interface CoverReader {
  readonly cacheScope: string | undefined
  /** Where an image can be fetched; none while nobody knows where the server is. */
  imageUrlOf(address: string): string | undefined
}

const spec = { size: 1024, aspectRatio: '4by3' }
const imageUriOf = (albumId: string, states: States) =>
  CoreObjectStates.metadata('album', albumId, states)?.imageUri

/** The covers of downloaded albums, kept for when there is no server. */
export const AlbumCovers = {
  /** Does nothing for an album without a picture. */
  async cacheImage(
    albumId: string,
    states: States,
    reader: CoverReader,
    cache: Pick<ImageFileCache, 'getImageFile'>,
  ): Promise<void> {
    const imageUri = imageUriOf(albumId, states)
    if (imageUri === undefined) return
    const url = reader.imageUrlOf(imageUri)
    if (url === undefined) throw new Error('unable to transform image uri')
    await cache.getImageFile(
      ImageHelpers.populateImageSpec(url, spec),
      AlbumCovers.cachedImageKeyOfUri(reader, imageUri),
    )
  },

  cachedImageKeyOfUri({ cacheScope }: Pick<CoverReader, 'cacheScope'>, imageUri: string): string | undefined {
    return ImageHelpers.cacheKeyForImageUriWithSpec(cacheScope, imageUri, spec)
  },

  cachedImageKey(
    albumId: string,
    states: States,
    reader: Pick<CoverReader, 'cacheScope'>,
  ): string | undefined {
    const imageUri = imageUriOf(albumId, states)
    return imageUri && AlbumCovers.cachedImageKeyOfUri(reader, imageUri)
  },

  /** Unless another album has the same cover, whose key is then among those to keep. */
  async removeCachedImage(
    albumId: string,
    states: States,
    reader: Pick<CoverReader, 'cacheScope'>,
    keysToKeep: ReadonlySet<string>,
    cache: Pick<ImageFileCache, 'removeFile'>,
  ): Promise<void> {
    const key = AlbumCovers.cachedImageKey(albumId, states, reader)
    if (key !== undefined && !keysToKeep.has(key)) await cache.removeFile(key)
  },
}

import type { Core } from '#src/core/core.ts'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { UriImageCacheManager } from '#src/library/images/uri_image_cache_manager.ts'

/** What images on the phone a view makes do with, so that it needs no other one fetched, or none at all. */
export type UriImageResCacheLookupType =
  | 'none'
  | 'acceptsLowerResImage'
  | 'forceLowerResImage'
  | 'forceAnyResImage'
  | 'prioritizeHighResImage'
  | 'tryHigherResImage'

/** Such as "1by1". */
export type AspectText = string

const sizes = [32, 64, 128, 256, 512, 1024]
const aspects: readonly AspectText[] = ['1by1', '16by7', '4by3', '3by4']

/** An image as a view wants it. */
export interface WantedImage {
  /** As the server gives it, with places for a size and perhaps a ratio. */
  readonly uri: string
  /** In pixels. */
  readonly size: number
  readonly aspectRatio: AspectText | undefined
  /** The bound server's; none without one. */
  readonly scope: string | undefined
}

interface Search {
  readonly restrictToRequestedAspectRatio?: boolean
  /** The largest first. */
  readonly reversed?: boolean
  readonly searchPredicate?: (size: number) => boolean
}

type KeyTest = (key: string) => Promise<boolean>

const sizeAndAspectMark = '__TARN_IMAGE_SIZE_ASPECT__'
const sizeMark = '__TARN_IMAGE_SIZE__'

export const UriImageUtils = {
  /** The keys of all copies that would do, in the order in which they are wanted. */
  *candidateImageCacheKeys({ uri, aspectRatio, scope }: WantedImage, search: Search = {}): Generator<string> {
    if (scope === undefined) return
    const { restrictToRequestedAspectRatio, reversed, searchPredicate = () => true } = search
    const searched = (reversed ? sizes.toReversed() : sizes).filter(searchPredicate)
    const keyOf = (size: number, aspect: AspectText | undefined, spec = uri) =>
      ImageHelpers.cacheKeyForImageUriWithSpec(scope, spec, { size, aspectRatio: aspect })!
    for (const size of searched) yield keyOf(size, aspectRatio)
    if (restrictToRequestedAspectRatio || !uri.includes(sizeAndAspectMark)) return
    const withoutAspect = uri.replaceAll(sizeAndAspectMark, sizeMark)
    for (const size of searched) yield keyOf(size, undefined, withoutAspect)
    for (const size of searched) for (const aspect of aspects) yield keyOf(size, aspect)
  },

  async firstKeyWithCachedFile(keys: Iterable<string>, hasFile: KeyTest): Promise<string | undefined> {
    for (const key of keys) if (await hasFile(key)) return key
    return undefined
  },

  /** Whether there is something to show at once. `size` is in pixels of the layout. */
  cachedLowerResImageExists(
    core: Pick<Core, 'connectivity'>,
    uri: string,
    size: number,
    { aspectRatio, acceptEqualRes = false }: { aspectRatio?: AspectText; acceptEqualRes?: boolean } = {},
  ): boolean {
    const limit = ImageHelpers.conditionallyConvertFromLogicalPixels(size)
    const wanted = { uri, size: limit, aspectRatio, scope: core.connectivity.cacheScope }
    const searchPredicate = (other: number) => other < limit || (acceptEqualRes && other === limit)
    return firstKeyInMemory(wanted, { searchPredicate }) !== undefined
  },
}

function firstKeyInMemory(wanted: WantedImage, search: Search): string | undefined {
  const images = UriImageCacheManager.instance
  return UriImageUtils.candidateImageCacheKeys(wanted, search).find(key => images.isInMemory(key))
}

const sharp = (size: number): Search => ({
  restrictToRequestedAspectRatio: true,
  searchPredicate: other => other >= size,
})

function searchesFor(type: UriImageResCacheLookupType, size: number, isRestricted: boolean): Search[] {
  const restriction = { restrictToRequestedAspectRatio: isRestricted }
  const lower = { ...restriction, searchPredicate: (other: number) => other < size }
  switch (type) {
    case 'none':
      return []
    case 'acceptsLowerResImage':
      return [lower]
    case 'forceLowerResImage':
      return [lower, restriction]
    case 'forceAnyResImage':
      return [sharp(size), { reversed: true, restrictToRequestedAspectRatio: true }, { reversed: true }]
    case 'prioritizeHighResImage':
      return [{ reversed: true }]
    case 'tryHigherResImage':
      return [{ reversed: true, searchPredicate: other => other >= size }]
  }
}

/** Whether the view shows nothing that isn't on the phone yet. */
export const needsCachedImage = (type: UriImageResCacheLookupType): boolean =>
  type === 'forceLowerResImage' || type === 'forceAnyResImage'

/**
 * Whether files that nobody has looked at yet may have a better copy than this one. Away from the server, a view that
 * takes any copy gets no other: a downloaded cover is sharp, while that of a row is small.
 */
export function mayBeBetterOnDisk(
  wanted: WantedImage,
  type: UriImageResCacheLookupType,
  key: string | undefined,
): boolean {
  if (key === undefined) return needsCachedImage(type) || type === 'prioritizeHighResImage'
  return type === 'forceAnyResImage' && key !== firstKeyInMemory(wanted, sharp(wanted.size))
}

/** What the image to show is kept under, as far as that is known without looking at files. */
export function keyInMemory(
  wanted: WantedImage,
  type: UriImageResCacheLookupType,
  isRestricted: boolean,
): string | undefined {
  for (const search of searchesFor(type, wanted.size, isRestricted)) {
    const key = firstKeyInMemory(wanted, search)
    if (key !== undefined) return key
  }
  if (needsCachedImage(type) || type === 'prioritizeHighResImage') return undefined
  return ImageHelpers.cacheKeyForImageUriWithSpec(wanted.scope, wanted.uri, wanted)
}

/** The same for images that only their files know of, such as those of downloads. */
export async function keyOnDisk(
  wanted: WantedImage,
  type: UriImageResCacheLookupType,
  isRestricted: boolean,
): Promise<string | undefined> {
  const images = UriImageCacheManager.instance
  const hasFile: KeyTest = async key => (await images.getFileFromCache(key)) !== undefined
  for (const search of searchesFor(type, wanted.size, isRestricted)) {
    const keys = UriImageUtils.candidateImageCacheKeys(wanted, search)
    const key = await UriImageUtils.firstKeyWithCachedFile(keys, hasFile)
    if (key !== undefined) return key
  }
  return undefined
}

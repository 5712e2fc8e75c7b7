import { phone } from '#platform/phone.ts'

const sizeMark = '__TARN_IMAGE_SIZE__'
const sizeAndAspectMark = '__TARN_IMAGE_SIZE_ASPECT__'
const usualSize = 512
const largestSize = 1024

export interface ImageSpec {
  /** In pixels. */
  size: number
  /** Such as "4by3". */
  aspectRatio?: string
  /** Lets an image that comes in several ratios be asked for without one. */
  allowsMissingAspectRatio?: boolean
}

/** Addresses of server images have places for a size and perhaps a ratio. */
export const ImageHelpers = {
  populateImageSpec(uri: string, { size, aspectRatio, allowsMissingAspectRatio = false }: ImageSpec): string {
    if (!uri.includes(sizeAndAspectMark)) return uri.replaceAll(sizeMark, String(size))
    if (aspectRatio === undefined && !allowsMissingAspectRatio)
      throw new Error(`invalid UriImage: ${uri} requires an aspect ratio`)
    return uri.replaceAll(
      sizeAndAspectMark,
      aspectRatio === undefined ? String(size) : `${aspectRatio}_${size}`,
    )
  },

  /** None without a bound server, whose id is the scope: images of one server are never found under another. */
  scopedCacheKey(scope: string | undefined, key: string): string | undefined {
    return scope === undefined ? undefined : `${scope}:${key}`
  },

  cacheKeyForImageUriWithSpec(scope: string | undefined, uri: string, spec: ImageSpec): string | undefined {
    return ImageHelpers.scopedCacheKey(scope, ImageHelpers.populateImageSpec(uri, spec))
  },

  /** Pixels for a length on screen; at most two for each, since more are not seen. */
  conditionallyConvertFromLogicalPixels<Length extends number | undefined>(length: Length): Length {
    const ratio = Math.min(2, Math.floor(phone.window.pixelRatio.value ?? 1))
    return (length === undefined ? undefined : length * ratio) as Length
  },

  /** The size to ask for, for a box of this many pixels: a power of two, so that boxes share their images. */
  resolveImageSize(box: { height?: number; width?: number }): number {
    const smaller = Math.min(box.height ?? Number.POSITIVE_INFINITY, box.width ?? Number.POSITIVE_INFINITY)
    if (box.height === undefined && box.width === undefined) return usualImageSize()
    if (smaller <= 0) return usualImageSize()
    const size = Number.isFinite(smaller) ? 2 ** Math.ceil(Math.log2(smaller)) : usualSize
    return Math.min(size, largestSize)
  },
}

function usualImageSize(): number {
  return Math.min(Math.trunc(ImageHelpers.conditionallyConvertFromLogicalPixels(usualSize)), largestSize)
}

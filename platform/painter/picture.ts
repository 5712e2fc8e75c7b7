import { createCanvas, Image, ImageData, type PngEncodeOptions, PngFilter } from '@napi-rs/canvas'

/** Something decoded that a painter can draw. */
export interface Picture {
  readonly width: number
  readonly height: number
  readonly source: Image
}

/** Rows from the top, four bytes a pixel: red, green, blue, alpha. */
export interface PixelPicture {
  readonly width: number
  readonly height: number
  readonly pixels: Uint8ClampedArray
}

// A few bytes can claim to be a picture of any size; no cover or icon is larger than this.
const mostPixels = 100_000_000

/**
 * Reads a JPEG, PNG, WebP, GIF, AVIF, BMP or SVG picture, or gives nothing if it can't be read. An SVG is only ever
 * drawn: it runs nothing and fetches nothing.
 */
export async function readPicture(bytes: Uint8Array): Promise<Picture | undefined> {
  const image = new Image()
  // Without a listener the library reports a failure as uncaught; `decode` tells of the same one.
  image.onerror = () => {}
  try {
    image.src = bytes
    const { naturalWidth: width, naturalHeight: height } = image
    if (width * height === 0 || width * height > mostPixels) return undefined
    await image.decode()
    return { width, height, source: image }
  } catch {
    return undefined
  }
}

/** The pixels of an encoded picture; those of an unreadable one are none, at a size of 0 x 0. */
export async function decodePixels(bytes: Uint8Array): Promise<PixelPicture> {
  const picture = await readPicture(bytes)
  if (!picture) return { width: 0, height: 0, pixels: new Uint8ClampedArray() }
  return pixelsOf(picture, picture.width, picture.height)
}

/** A picture's pixels at this size, stretched if need be. */
export function pixelsOf(picture: Picture, width: number, height: number): PixelPicture {
  const context = createCanvas(width, height).getContext('2d')
  context.imageSmoothingQuality = 'medium'
  context.drawImage(picture.source, 0, 0, width, height)
  return { width, height, pixels: context.getImageData(0, 0, width, height).data }
}

function canvasOf({ width, height, pixels }: PixelPicture, opaque: boolean) {
  const canvas = createCanvas(width, height)
  const data = new Uint8ClampedArray(pixels)
  if (opaque) for (let alpha = 3; alpha < data.length; alpha += 4) data[alpha] = 255
  canvas.getContext('2d').putImageData(new ImageData(data, width, height), 0, 0)
  return canvas
}

/** JPEG knows no transparency: each pixel keeps its colour and becomes opaque. */
export function encodeJpeg(picture: PixelPicture, quality = 100): Promise<Buffer> {
  return canvasOf(picture, true).encode('jpeg', quality)
}

const smallestPng: PngEncodeOptions = { compressionLevel: 9, filters: PngFilter.None }

export function encodePng(picture: PixelPicture): Promise<Buffer> {
  return canvasOf(picture, false).encode('png', smallestPng)
}

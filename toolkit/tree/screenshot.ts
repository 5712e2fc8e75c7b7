import { rootId } from '../protocol.ts'
import { noneWithoutPage, type ScreenTree } from './screen_tree.ts'

/** What the screen shows now, as a PNG in the pixels of the display; none when no page is there to draw it. */
export async function takeScreenshot(tree: ScreenTree): Promise<Buffer | undefined> {
  const text = await tree.ask(rootId, 'screenshot').catch(noneWithoutPage)
  return text === undefined ? undefined : Buffer.from(text as string, 'base64')
}

export interface Pixels {
  width: number
  height: number
  /** Red, green, blue and alpha of each pixel, from the top left on. */
  data: Buffer
}

/** As `takeScreenshot`, but no finer than the display and no longer than this many pixels on either side. */
export async function takePixels(tree: ScreenTree, longestSide: number): Promise<Pixels | undefined> {
  const pixels = await tree.ask(rootId, 'pixels', longestSide).catch(noneWithoutPage)
  if (pixels === undefined) return undefined
  const { width, height, data } = pixels as { width: number; height: number; data: string }
  return { width, height, data: Buffer.from(data, 'base64') }
}

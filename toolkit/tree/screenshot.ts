import { rootId } from '../protocol.ts'
import { noneWithoutPage, type ScreenTree } from './screen_tree.ts'

/** What the screen shows now, as a PNG in the pixels of the display. Rejects with a `NoPageError` without a page. */
export async function takeScreenshot(tree: ScreenTree): Promise<Buffer> {
  return Buffer.from((await tree.ask(rootId, 'screenshot')) as string, 'base64')
}

/** A picture small enough to be sent on again and again. */
export interface SmallPicture {
  width: number
  height: number
  /** In Base64. */
  jpeg: string
}

/** No finer than the display and no longer than this many pixels on either side; none without a page. */
export async function takeSmallPicture(
  tree: ScreenTree,
  longestSide: number,
): Promise<SmallPicture | undefined> {
  const picture = await tree.ask(rootId, 'smallPicture', longestSide).catch(noneWithoutPage)
  return picture as SmallPicture | undefined
}

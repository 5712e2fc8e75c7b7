import { rootId } from '../protocol.ts'
import { noneWithoutPage, type ScreenTree } from './screen_tree.ts'

/** How many pictures the page is loading and how many it holds; none when no page is there. */
export async function countPictures(
  tree: ScreenTree,
): Promise<{ loading: number; shown: number } | undefined> {
  const counts = await tree.ask(rootId, 'countPictures').catch(noneWithoutPage)
  return counts as { loading: number; shown: number } | undefined
}

import { createRoot } from '../tree/renderer.ts'
import { ScreenServer } from '../tree/screen_server.ts'
import { ScreenTree } from '../tree/screen_tree.ts'
import { Gallery, type GalleryPage } from './gallery.tsx'
import { galleryPages } from './pages.ts'

/** Starts a phone that shows nothing but the gallery. */
export async function startGallery(
  port = 0,
  pages: GalleryPage[] = galleryPages,
): Promise<{ address: string; tree: ScreenTree; close(): Promise<void> }> {
  const tree = new ScreenTree()
  const root = createRoot(tree)
  root.render(<Gallery pages={pages} />)
  const server = await ScreenServer.start({ tree, title: 'Gallery', port })
  const close = async () => {
    root.unmount()
    await server.close()
  }
  return { address: server.address, tree, close }
}

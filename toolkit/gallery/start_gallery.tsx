import { createRoot } from '../tree/renderer.ts'
import { ScreenServer, type Serve } from '../tree/screen_server.ts'
import { ScreenTree } from '../tree/screen_tree.ts'
import { Gallery, type GalleryPage } from './gallery.tsx'
import { galleryPages } from './pages.ts'

/** Made up, and as slow as those of a server that is far away. */
const serveCover: Serve = async (name, _request, response) => {
  await new Promise(resolve => setTimeout(resolve, 60))
  const number = Number(name)
  const hue = ((Number.isNaN(number) ? name.charCodeAt(0) : number) * 47) % 360
  response.writeHead(200, { 'Content-Type': 'image/svg+xml' })
  response.end(
    `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="0 0 8 8">
      <path fill="hsl(${hue} 50% 40%)" d="M0 0h8v8H0z"/><circle cx="5" cy="3" r="2" fill="hsl(${hue + 60} 60% 70%)"/>
    </svg>`,
  )
}

/** Starts a phone that shows nothing but the gallery. */
export async function startGallery(
  port = 0,
  pages: GalleryPage[] = galleryPages,
): Promise<{ address: string; tree: ScreenTree; close(): Promise<void> }> {
  const tree = new ScreenTree()
  const root = createRoot(tree)
  root.render(<Gallery pages={pages} />)
  const server = await ScreenServer.start({ tree, title: 'Gallery', port })
  server.serve('covers', serveCover)
  // By which views of the application ask for the pictures of a server.
  server.serve('images', serveCover)
  const close = async () => {
    root.unmount()
    await server.close()
  }
  return { address: server.address, tree, close }
}

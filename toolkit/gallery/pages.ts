import type { GalleryPage } from './gallery.tsx'
import { basicPages } from './pages/basic.tsx'
import { measuredPages } from './pages/measured.tsx'
import { motionPages } from './pages/motion.tsx'
import { paintingPages } from './pages/painting.tsx'
import { routePages } from './pages/routes.tsx'
import { scrollingPages } from './pages/scrolling.tsx'
import { touchPages } from './pages/touch.tsx'

/** Every page of the gallery. Whoever makes a view adds its pages here. */
export const galleryPages: GalleryPage[] = [
  ...basicPages,
  ...measuredPages,
  ...motionPages,
  ...paintingPages,
  ...touchPages,
  ...routePages,
  ...scrollingPages,
]

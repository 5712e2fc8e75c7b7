import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { browsingPages } from './browsing.tsx'
import { buttonPages } from './buttons.tsx'
import { cardPages } from './cards.tsx'
import { displayPages } from './displays.tsx'
import { drawerPages } from './drawers.tsx'
import { menuPages } from './menus.tsx'
import { panelPages } from './panels.tsx'
import { textControlPages } from './runs_and_links.tsx'
import { textPages } from './texts.tsx'
import { themePages } from './themes.tsx'
import { togglePages } from './toggles.tsx'
import { trackPages } from './tracks.tsx'

/** What the application's views are made of, each in all themes. Whoever makes a control adds its page here. */
export const designSystemPages: GalleryPage[] = [
  ...themePages,
  ...buttonPages,
  ...textPages,
  ...textControlPages,
  ...drawerPages,
  ...menuPages,
  ...trackPages,
  ...panelPages,
  ...cardPages,
  ...togglePages,
  ...displayPages,
  ...browsingPages,
]

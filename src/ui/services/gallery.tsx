/*
 * Gathers a closable banner, an empty collection section and a row of chips into one gallery
 * sample. The banner is the one part that holds state here; the sections get fixed texts.
 */
import { useState } from 'react'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Sample } from '#src/ui/objects/gallery/artists.tsx'
import { CollectionBannerSliver } from './landing_page.tsx'
import { CollectionEmptySection } from './landing_sections.tsx'
import { TidalExploreChipSection } from './tidal/tidal_explore_chip_section.tsx'

const chips = ['Jazz', 'Electronic', 'Music for the very last bus home', 'شعبي'].map(name => ({
  name,
  path: name,
  imageUri: undefined,
}))

function Banner() {
  // The flag belongs to this mounted banner: closing renders `false`, which React draws as
  // nothing, and a new mount shows the banner again.
  const [isClosed, setClosed] = useState(false)
  const message = 'Favorites added in the TIDAL app automatically show up here in Tarn.'
  return !isClosed && <CollectionBannerSliver message={message} onClose={() => setClosed(true)} />
}

/** What the pages of streaming services have besides lists of the library's things. */
export const servicePages = routedPages('pages of streaming services', () => (
  <Sample>
    <Banner />
    <CollectionEmptySection title="Favorite tracks" emptyStateMessage="You don't have any favorited tracks" />
    <TidalExploreChipSection kind="genres" chips={chips} />
  </Sample>
))

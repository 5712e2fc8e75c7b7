import type { ContentSource } from '#src/records/content_source.ts'
import type { ListKind } from './landing_lists.tsx'

/** By these, tests and logs know the sections of a streaming service's page. */
export const landingIds = (service: string, sectionKey: string) => ({
  section: `${service}_landing_${sectionKey}`,
  row: `landing_row_${sectionKey}`,
  more: `section_header_more_${sectionKey}`,
})

const listNames: { readonly [Kind in ListKind]?: (title: string) => string } = {
  albums: title => `${title} albums`,
  artists: () => 'Favorite Artists',
  liveArtists: title => `${title} artists`,
  shows: title => `${title} shows`,
  tracks: () => 'Favorite Tracks',
}

/** What the log calls the button that leads to a section's full list. */
export function moreButtonName(source: ContentSource, kind: ListKind, title: string): string {
  const name = source === 'tidal' ? title : (listNames[kind]?.(title) ?? title)
  return `More button (${name})`
}

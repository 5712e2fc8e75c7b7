/*
 * Shows one live artist as a tile of the given size with the number of shows below; a tap opens
 * the artist's page at its shows, from the context that the tap hands over.
 */
import { useS } from '#src/l10n/localizations.tsx'
import type { NugsArtist } from '#src/server_answers/sections/show_sections.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { ArtistTile } from '#src/ui/objects/artists/artist_tiles.tsx'

/** Leads to the artist's shows. */
export function LiveArtistTile({
  artist: { artistId, numShows },
  size,
}: {
  artist: NugsArtist
  size: number
}) {
  const s = useS()
  return (
    <ArtistTile
      artistId={artistId}
      size={size}
      fetchOnDemand
      subtitle={s.xShows(numShows)}
      automationId="nugs_artist_tile"
      onTap={context => Navigate.artistPage(context, artistId, { initialPane: 'shows' })}
    />
  )
}

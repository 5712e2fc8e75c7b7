/*
 * Lists live artists on a page whose type picks the title and whose loader gives the artists,
 * once, when the page opens. A search goes by the artist's name. Each row looks the artist up by
 * id and adds the number of shows from the loaded entry. A tap goes to `onArtistTap` if the page's
 * data has one, otherwise to the artist's page.
 */
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { NugsArtist } from '#src/server_answers/sections/show_sections.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { ViewAllNugsArtistsData, ViewAllNugsArtistsType } from '#src/ui/navigation/page_data.ts'
import { ArtistRow } from '#src/ui/objects/artists/artist_row.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { LoadedListPage } from '#src/ui/services/loaded_list_page.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'

/**
 * Only `browseByYear` looks at the year: 1995 gives `browseByYearX(1995)`, no year gives the plain
 * title. A new type won't compile without an entry here.
 */
const titles: Readonly<Record<ViewAllNugsArtistsType, (s: S, year: number | undefined) => string>> = {
  followedArtists: s => s.followedArtists,
  artistsYouMightLike: s => s.artistsYouMightLike,
  featuredArtists: s => s.featuredArtists,
  browseArtists: s => s.browseAllArtists,
  browseByYear: (s, year) => (year === undefined ? s.browseByYear : s.browseByYearX(year)),
}

/**
 * Used when the page is opened without data: an empty list of followed artists, so that the
 * destructuring below has something to read.
 */
const nobody: ViewAllNugsArtistsData = { type: 'followedArtists', loader: async () => [] }

/** Artists of live shows. */
export const ViewAllNugsArtistsPage = ({
  data: { type, loader, year, onArtistTap } = nobody,
}: {
  data: ViewAllNugsArtistsData | undefined
}) => (
  <LoadedListPage
    pageLabel="View All - Nugs Artists"
    tabId="view_all_nugs_artists_tab"
    title={titles[type](useS(), year)}
    overline="nugs"
    keepsOverlineCase
    load={loader}
    textsOf={({ artistName }) => [artistName]}
    row={artist => <NugsArtistRow artist={artist} onTap={onArtistTap} />}
  />
)

interface NugsArtistRowProps {
  artist: NugsArtist
  onTap: ViewAllNugsArtistsData['onArtistTap']
}

function NugsArtistRow({ artist, onTap }: NugsArtistRowProps) {
  const s = useS()
  const context = useViewContext()
  const { artistId, numShows } = artist
  // The handler gets this row's context, so it can navigate from here even if the page that
  // supplied it is gone.
  const open = () =>
    onTap ? onTap(context, artist) : Navigate.artistPage(context, artistId, { initialPane: 'shows' })
  return (
    <CoreObjectWidget
      type="artist"
      objectId={artistId}
      fetchOnDemand
      builder={found => (
        <ArtistRow artist={found} automationId="nugs_artist_tile" subTitle={s.xShows(numShows)} open={open} />
      )}
    />
  )
}

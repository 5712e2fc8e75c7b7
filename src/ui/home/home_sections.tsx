import { useS } from '#src/l10n/localizations.tsx'
import type {
  AlbumsWithExtrasData,
  ArtistsData,
  MixesData,
} from '#src/server_answers/sections/object_lists.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { NewReleasesOneBox } from '#src/ui/objects/albums/new_releases.tsx'
import { ArtistTile } from '#src/ui/objects/artists/artist_tiles.tsx'
import { MixTile } from '#src/ui/objects/discoveries/mix_views.tsx'
import { StationCarousel } from '#src/ui/objects/discoveries/station_views.tsx'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import type { HomeLiveRadioData } from './home_page_state.ts'

export const HomeNewReleases = ({ albums }: AlbumsWithExtrasData) => (
  <BadgeScope of="recommendations">
    <NewReleasesOneBox albums={albums} superTitle={useS().newReleasesForYou} usesWideLayout />
  </BadgeScope>
)

export function HomeYourDailyMixes({ mixes }: MixesData) {
  const s = useS()
  if (mixes.length === 0) return null
  return (
    <Section title={s.yourDailyMixes} titleAutomationId="home_daily_mixes_title" sectionId="home_daily_mixes">
      <Carousel
        height={232}
        itemWidth={320}
        items={mixes.map(mix => <MixTile key={mix.mixId} mix={mix} tileStyle="original" />)}
      />
    </Section>
  )
}

export function HomeLiveRadio({ recentlyPlayed, local }: HomeLiveRadioData) {
  const context = useViewContext()
  const s = useS()
  const lists = [
    {
      label: s.recentlyPlayed,
      stations: recentlyPlayed,
      storageId: 'HomeLiveRadioRecentlyPlayed',
      moreId: 'home_live_radio_recently_played_more',
    },
    {
      label: s.local,
      stations: local,
      storageId: 'HomeLiveRadioLocal',
      moreId: 'home_live_radio_local_more',
    },
  ].filter(({ stations }) => stations.length > 0)
  if (lists.length === 0) return null
  return (
    <Section
      diagnosticName="Live radio"
      superTitle={s.liveRadio}
      superTitleAutomationId="home_live_radio_heading"
      alwaysShowSuperTitle={false}
      tabs={lists.map(({ label, stations, storageId, moreId }) => ({
        label,
        title: `${s.liveRadio} - ${label.toLocaleLowerCase()}`,
        headerItemInfo: {
          automationId: moreId,
          onPressed: () => Navigate.stationBrowser(context),
        },
        child: <StationCarousel key={storageId} stations={stations} isHome storageId={storageId} />,
      }))}
    />
  )
}

export function HomeYourRecentArtists({ artists }: ArtistsData) {
  const context = useViewContext()
  const s = useS()
  const artistIds = artists.map(({ artistId }) => artistId)
  const title = s.yourRecentArtists
  return (
    <Section
      title={title}
      titleAutomationId="home_recent_artists_title"
      sectionId="home_recent_artists"
      headerItemInfo={{
        automationId: 'home_recent_artists_more',
        onPressed: () => Navigate.viewAllArtists(context, { artistIds, title }),
      }}
    >
      <Carousel
        height={222}
        itemWidth={150}
        items={artistIds.map(artistId => (
          <ArtistTile key={artistId} artistId={artistId} size={150} fetchOnDemand />
        ))}
      />
    </Section>
  )
}

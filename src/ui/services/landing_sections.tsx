import type { ReactNode } from 'react'
import { di } from '#common/service_locator.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import type { Core } from '#src/core/core.ts'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ContentSource } from '#src/records/content_source.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { AlbumId, ArtistId, TrackId } from '#src/records/object_id.ts'
import type { NugsArtist } from '#src/server_answers/sections/show_sections.ts'
import { API } from '#src/server_api/api.ts'
import { Navigate } from '#src/ui/app_body/navigate.ts'
import type { ViewAllStreamingData } from '#src/ui/app_body/page_data.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AlbumCarousel } from '#src/ui/objects/albums/album_carousels.tsx'
import { AlbumTile, type AlbumTileFormat } from '#src/ui/objects/albums/album_tile.tsx'
import { ArtistCarousel, ArtistTile } from '#src/ui/objects/artists/artist_tiles.tsx'
import { MixTile } from '#src/ui/objects/discoveries/mix_views.tsx'
import {
  PlaylistCarousel,
  PlaylistTile,
  type PlaylistTileStyle,
} from '#src/ui/objects/playlists/playlist_tile.tsx'
import { LiveShowCarousel, LiveShowTile } from '#src/ui/objects/shows/live_shows.tsx'
import { TrackRowResultsSection } from '#src/ui/objects/tracks/track_result_sections.tsx'
import { TabletTrackGridSection } from '#src/ui/objects/tracks/track_sections.tsx'
import type { BuildFromFragment } from '#src/ui/pages/page_sections.tsx'
import { useAppUiConfiguration } from '#src/ui/scaffold/app_ui_configuration.ts'
import { Carousel } from '#src/ui/scaffold/carousel.tsx'
import { usePageMargins } from '#src/ui/scaffold/page_margin.tsx'
import { Section, SectionMoreButton } from '#src/ui/scaffold/section.tsx'
import { TabletSection, TabletTileRowSection } from '#src/ui/scaffold/tablet_sections.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { answered } from './loaded_list.ts'

export type Text = (s: S) => string

/** What sections are lists of. */
interface Entries {
  albums: AlbumId
  artists: ArtistId
  liveArtists: NugsArtist
  mixes: Mix
  playlists: PlaylistData
  shows: AlbumId
  tracks: TrackId
}
export type ListKind = keyof Entries

interface AutomationIds {
  readonly row?: string
  readonly section?: string
  readonly more?: string
}

/** How the sections of a streaming service look. */
export interface StreamingService {
  readonly source: ContentSource
  readonly brandName: Text
  readonly automationIds: (kind: ListKind, key: string) => AutomationIds
  readonly albumTileFormat: AlbumTileFormat
  readonly playlistCaptionStyle: PlaylistTileStyle
  /** On wide screens tracks stand in two columns. */
  readonly hasTrackGrid?: boolean
}

interface SectionOf<Kind extends ListKind> {
  readonly kind: Kind
  readonly title: Text
  /** Stands in its place when it is empty. */
  readonly emptyMessage?: Text | undefined
  /** Asks for the full list, narrowed to the same genres as the section. */
  readonly all?: (
    api: API,
    settings: BrowseSettings,
    genreIds: string[],
  ) => Promise<ApiResponse<Entries[Kind][]>>
  /** For a section that has all there is: shows that as a list. */
  readonly showAll?: (
    context: ViewContext,
    entries: readonly Entries[Kind][],
    titles: { title: string; overline: string },
  ) => void
  /** Of the full list, where the section's own isn't enough. */
  readonly fullTitle?: Text
  /** Above the title. */
  readonly superTitle?: Text
  readonly playlistCaptionStyle?: PlaylistTileStyle | undefined
}
export type LandingSection = { [Kind in ListKind]: SectionOf<Kind> }[ListKind]
export type LandingSections = Readonly<Record<string, LandingSection>>

/** What a section is shown with, whatever it lists. */
interface Frame {
  readonly title: string
  readonly superTitle: string | undefined
  readonly moreButton: ReactNode
  readonly ids: AutomationIds
  readonly service: StreamingService
  readonly core: Core
  /** Of its playlists. */
  readonly captions: {
    readonly useCollage: false
    readonly captionStyle: PlaylistTileStyle
    readonly captionHeaderText: string
    readonly captionAttributionText: string
  }
}

interface ListViews<Entry> {
  readonly phone: (entries: readonly Entry[], frame: Frame) => ReactNode
  readonly wide: (entries: readonly Entry[], frame: Frame) => ReactNode
}

const onPhone = ({ title, superTitle, moreButton, ids }: Frame) => ({
  title,
  superTitle,
  headerItem: moreButton,
  sectionId: ids.section,
  automationId: ids.row,
})

const inTiles =
  <Entry,>(tile: (entry: Entry, size: number, frame: Frame) => ReactNode): ListViews<Entry>['wide'] =>
  (entries, frame) => (
    <TabletTileRowSection
      title={frame.title}
      moreButton={frame.moreButton}
      sectionKey={frame.ids.section}
      rowAutomationId={frame.ids.row}
      itemCount={entries.length}
      itemBuilder={(index, size) => tile(entries[index]!, size, frame)}
      narrowColumns={3}
      wideColumns={6}
    />
  )

const trackRows: ListViews<TrackId>['phone'] = (tracks, frame) => (
  <TrackRowResultsSection {...onPhone(frame)} tracks={tracks} maximum={tracks.length} />
)

/** Of sections that have all there is. */
const mostInCarousel = 15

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

const views: { readonly [Kind in ListKind]: ListViews<Entries[Kind]> } = {
  albums: {
    phone: (albums, frame) => (
      <AlbumCarousel {...onPhone(frame)} albums={albums} tileFormat={frame.service.albumTileFormat} />
    ),
    wide: inTiles(({ albumId }, size, { service }) => (
      <AlbumTile albumId={albumId} size={size} tileFormat={service.albumTileFormat} />
    )),
  },
  artists: {
    phone: (artists, frame) => <ArtistCarousel {...onPhone(frame)} artists={artists} fetchOnDemand />,
    wide: inTiles(({ artistId }, size) => <ArtistTile artistId={artistId} size={size} fetchOnDemand />),
  },
  liveArtists: {
    phone: (artists, frame) => {
      const { automationId, ...section } = onPhone(frame)
      return (
        <Section {...section}>
          <Carousel
            height={214}
            itemWidth={150}
            automationId={automationId}
            items={artists
              .slice(0, mostInCarousel)
              .map(artist => <LiveArtistTile key={artist.artistId} artist={artist} size={150} />)}
          />
        </Section>
      )
    },
    wide: inTiles((artist, size) => <LiveArtistTile artist={artist} size={size} />),
  },
  mixes: {
    phone: (mixes, frame) => {
      const { automationId, ...section } = onPhone(frame)
      return (
        <Section {...section}>
          <Carousel
            height={208}
            itemWidth={150}
            automationId={automationId}
            items={mixes.map(mix => <MixTile key={mix.mixId} mix={mix} tileStyle="tidal" />)}
          />
        </Section>
      )
    },
    wide: inTiles((mix, size) => <MixTile mix={mix} size={size} tileStyle="tidal" />),
  },
  playlists: {
    phone: (playlists, frame) => (
      <PlaylistCarousel
        {...onPhone(frame)}
        {...frame.captions}
        playlists={playlists.map(data => frame.core.playlistManager.getOrCreatePlaylist(data))}
      />
    ),
    wide: inTiles((data, size, { core, captions }) => (
      <PlaylistTile {...captions} playlist={core.playlistManager.getOrCreatePlaylist(data)} size={size} />
    )),
  },
  shows: {
    phone: (shows, frame) => {
      const { automationId, ...section } = onPhone(frame)
      return (
        <Section {...section}>
          <LiveShowCarousel shows={shows.slice(0, mostInCarousel)} automationId={automationId} />
        </Section>
      )
    },
    wide: inTiles(({ albumId }, size) => (
      <LiveShowTile showId={albumId} size={size} fetchOnDemand automationId="live_show_tile" />
    )),
  },
  tracks: {
    phone: trackRows,
    wide: (tracks, frame) =>
      frame.service.hasTrackGrid ? (
        <TabletTrackGridSection
          title={frame.title}
          moreButton={frame.moreButton}
          sectionKey={frame.ids.section}
          automationId={frame.ids.row}
          trackIds={tracks.map(({ trackId }) => trackId)}
        />
      ) : (
        trackRows(tracks, frame)
      ),
  },
}

/** Lists of other kinds have all there is. */
const fullLists: {
  readonly [Kind in ListKind]?: (
    context: ViewContext,
    data: ViewAllStreamingData<Entries[Kind]> & { contentSource: ContentSource },
  ) => boolean
} = {
  albums: Navigate.viewAllStreamingAlbums,
  artists: Navigate.viewAllStreamingArtists,
  mixes: Navigate.viewAllMixes,
  playlists: Navigate.viewAllStreamingPlaylists,
  tracks: Navigate.viewAllStreamingTracks,
}

interface ListSectionProps<Kind extends ListKind> {
  service: StreamingService
  sectionKey: string
  section: SectionOf<Kind>
  entries: readonly Entries[Kind][]
}

function ListSection<Kind extends ListKind>(props: ListSectionProps<Kind>) {
  const { service, sectionKey, section, entries } = props
  const s = useS()
  const core = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  const { kind, emptyMessage, playlistCaptionStyle = service.playlistCaptionStyle } = section
  const title = section.title(s)
  if (entries.length === 0)
    return emptyMessage && <CollectionEmptySection title={title} emptyStateMessage={emptyMessage(s)} />
  const { [kind]: view } = views
  const show = isWideScreen ? view.wide : view.phone
  return show(entries, {
    title,
    superTitle: section.superTitle?.(s),
    moreButton: <MoreButton {...props} />,
    ids: service.automationIds(kind, sectionKey),
    service,
    core,
    captions: {
      useCollage: false,
      captionStyle: playlistCaptionStyle,
      captionHeaderText: title,
      captionAttributionText: s.byKKBOX,
    },
  })
}

/** Leads to the full list. */
function MoreButton<Kind extends ListKind>({
  service,
  sectionKey,
  section,
  entries,
}: ListSectionProps<Kind>) {
  const context = useViewContext()
  const s = useS()
  const { kind, title, fullTitle = title, all, showAll } = section
  // Those of the section as it is seen, whatever is chosen until the list is loaded.
  const { filterGenreIds = [] } = di.get(PreferencesManager).qobuzLandingPagePreferences
  const open = () => {
    const titles = { title: fullTitle(s), overline: service.brandName(s) }
    if (!all) return showAll?.(context, entries, titles)
    const loader = () => answered(all(di.get(API), di.get(PreferencesManager).browseSettings, filterGenreIds))
    const { title, overline: serviceName } = titles
    fullLists[kind]?.(context, { loader, title, serviceName, contentSource: service.source })
  }
  return (
    <SectionMoreButton
      label={s.more.toLocaleUpperCase()}
      logName={`More button (${title(s)})`}
      automationId={service.automationIds(kind, sectionKey).more}
      onTap={open}
    />
  )
}

/** Says that somebody has nothing of a kind at the service. */
export function CollectionEmptySection({
  title,
  emptyStateMessage,
}: {
  title: string
  emptyStateMessage: string
}) {
  const { isWideScreen } = useAppUiConfiguration()
  const { start: paddingStart, end: paddingEnd } = usePageMargins()
  const message = <BodyText bodyTextType="bodyText1">{emptyStateMessage}</BodyText>
  if (isWideScreen) return <TabletSection title={title}>{message}</TabletSection>
  return (
    <Section title={title} childPadding={{ paddingStart, paddingEnd }}>
      {message}
    </Section>
  )
}

/** Services also name albums that they don't have, by no id. */
const isKnown = (entry: object) => !('albumId' in entry) || entry.albumId !== ''

/** Shows the sections of a service's page: a list each. */
export const landingSectionBuilder =
  (service: StreamingService, sections: LandingSections): BuildFromFragment =>
  ({ key, payload }) => {
    const section = sections[key] as SectionOf<ListKind> | undefined
    if (!section) return undefined
    const [listed = []] = Object.values(payload as Record<string, Entries[ListKind][]>)
    const entries = listed.filter(isKnown)
    if (entries.length === 0 && listed.length > 0) return undefined
    return <ListSection service={service} sectionKey={key} section={section} entries={entries} />
  }

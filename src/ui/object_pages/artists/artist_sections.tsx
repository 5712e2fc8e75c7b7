/*
 * Draws the sections of an artist's page that deal with tracks, albums, compositions and related
 * artists. Most take ids or small records from the server's answer, have them looked up as library
 * objects by a widget, and draw in its builder, so what they show may be less than what was
 * listed. WithName supplies the artist's name to headings that need it. Sections show a first few
 * and hand the full list to a page of their own or to another pane. The popular tracks also signal
 * when the sections below them may appear, and must do so even when they are empty.
 */
import { type ReactNode, useEffect } from 'react'
import { unawaited } from '#common/failures.ts'
import { useTextScale } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  PrimeOneBoxStructure,
  TopPerformersOneBoxStructure,
} from '#src/design_system/controls/tiles/one_boxes.tsx'
import { reportInput, UiLogPoint, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { ArtistWithExtras } from '#src/records/artist_records.ts'
import type { ArtistId, CompositionId } from '#src/records/object_id.ts'
import type {
  ArtistsBornInData,
  InTheirPrimeData,
  RecommendedAlbumsForArtistData,
} from '#src/server_answers/sections/artist_sections.ts'
import type { AlbumsWithExtrasData } from '#src/server_answers/sections/object_lists.ts'
import { SignalActiveContentSwitchNotification } from '#src/ui/controls/signaled_switcher.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { useSectionPadding } from '#src/ui/layout/section_parameters.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { OwnerTabInterface } from '#src/ui/navigation/owner_tab_interface.ts'
import { SectionObjects } from '#src/ui/object_pages/object_page.tsx'
import { TabletTwoRowScroller } from '#src/ui/object_pages/tablet_two_row_scroller.tsx'
import {
  type AlbumBadgeSetConfig,
  albumBadgeSetConfigKey,
  BadgeScope,
} from '#src/ui/objects/album_badge_set.tsx'
import { AlbumTileRow } from '#src/ui/objects/albums/album_carousels.tsx'
import { AlbumTile } from '#src/ui/objects/albums/album_tile.tsx'
import { AsyncRequestUtility } from '#src/ui/objects/albums/async_request_utility.ts'
import { NewReleasesOneBox } from '#src/ui/objects/albums/new_releases.tsx'
import { ArtistCarousel } from '#src/ui/objects/artists/artist_tiles.tsx'
import { OneBoxAlbumImage, OneBoxArtistImage } from '#src/ui/objects/artists/one_box_pictures.tsx'
import { SimilarArtistCard } from '#src/ui/objects/artists/similar_artists.tsx'
import { CompositionListSection } from '#src/ui/objects/compositions/composition_sections.tsx'
import { CoreObjectsWidget, CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'
import { TwoRowTrackCarousel } from '#src/ui/objects/tracks/track_sections.tsx'
import { TwoRowAttributionCardScrollView } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import type { PopularTracksData } from './artist_page_sections.tsx'
import type { ArtistPageState } from './artist_page_state.ts'

interface OfArtist {
  artistId: string
}

/**
 * Looks the artist up by id and passes the name to a function child. The name goes through Named,
 * since following it takes a hook, and a hook can't be called in the builder callback.
 */
const WithName = ({ artistId, children }: OfArtist & { children: (name: string) => ReactNode }) => (
  <CoreObjectWidget
    type="artist"
    objectId={artistId}
    builder={artist => <Named artist={artist}>{children}</Named>}
  />
)

/**
 * Picks out the name alone, so the children depend on nothing else of the artist.
 */
const Named = ({ artist, children }: { artist: Artist; children: (name: string) => ReactNode }) =>
  children(useStateOf(artist, ({ name }) => name))

/** Has the sections of the page come that wait for those above them. */
export function RestMayCome() {
  const context = useViewContext()
  // Sent from an effect, after the drawing is done, as a notification during rendering could
  // change other components midway. The void keeps React from taking the result of notify for a
  // cleanup function.
  useEffect(() => void context.notify(new SignalActiveContentSwitchNotification()), [context])
  return null
}

// — Tracks —

const mostTracks = 8

/**
 * Both lists come in one record, as they share one lookup and one section with tabs.
 */
export interface ArtistPopularTracksProps extends OfArtist {
  data: PopularTracksData
}

/** What most people hear of an artist, and what is in the library. */
export function ArtistPopularTracks({ artistId, data }: ArtistPopularTracksProps) {
  // A track in both lists is asked for once, at its first place: popular a, b and library b, c
  // give a, b, c.
  const ids = [...new Set([...data.popular, ...data.inLibrary].map(({ trackId }) => trackId))]
  // There is no lookup to wait for, so the signal goes out at once; without it the sections below
  // would keep waiting.
  if (ids.length === 0) return <RestMayCome />
  // The signal stands beside the tabs and outside WithName, so it is sent once the tracks are
  // there, whether or not the name has come or a tab is drawn.
  return (
    <SectionObjects
      type="track"
      objectIds={ids}
      builder={tracks => (
        <>
          <WithName artistId={artistId}>
            {name => <TrackTabs artistName={name} data={data} tracks={tracks} />}
          </WithName>
          <RestMayCome />
        </>
      )}
    />
  )
}

interface TrackTabsProps {
  artistName: string
  data: PopularTracksData
  /**
   * The found tracks of both lists together; TrackTabs sorts them back into their tabs.
   */
  tracks: readonly Track[]
}

function TrackTabs({ artistName, data, tracks }: TrackTabsProps) {
  const context = useViewContext()
  const s = useS()
  // By id, because each tab picks its own tracks in the order of its own list.
  const found = new Map(tracks.map(track => [track.id, track]))
  // The order of the tabs. Each has its own storage id, so the two grids don't share what is kept
  // under it.
  const lists = [
    {
      id: 'popular',
      ids: data.popular,
      label: s.popular,
      overline: s.popularTracksBy,
      storageId: 'ArtistPopularTracks',
    },
    {
      id: 'library',
      ids: data.inLibrary,
      label: s.myLibrary,
      overline: s.libraryTracksBy,
      storageId: 'ArtistLibraryTracks',
    },
  ]
  // A tab is an object, no tab an empty array, which flatMap drops.
  const tabs = lists.flatMap(({ id, ids, label, overline, storageId }) => {
    // Tracks that weren't found fall out and the rest keep their order: ids a, b, c with only a
    // and c found give a, c.
    const listed = ids.flatMap(({ trackId }) => found.get(trackId) ?? [])
    if (listed.length === 0) return []
    // Passes on the ids of the whole list, including tracks that weren't found here.
    const showAll = () =>
      Navigate.viewAllTracks(context, {
        trackIds: ids.map(({ trackId }) => trackId),
        title: artistName,
        overline,
      })
    return {
      label,
      headerItemInfo: {
        automationId: `section_header_more_artist_${id}_tracks`,
        onPressed: showAll,
      },
      child: <TrackGrid key={id} title={label} tracks={listed} storageId={storageId} />,
    }
  })
  // Happens when ids were listed but none of their tracks was found.
  if (tabs.length === 0) return null
  return <Section diagnosticName="Popular Tracks" sectionId="ArtistPopularTracks" tabs={tabs} />
}

interface TrackGridProps {
  title: string
  /**
   * The whole list of the tab, not cut yet, because playing goes on past what is shown.
   */
  tracks: readonly Track[]
  storageId: string
}

/** The first tracks; all of them play on from the one that is tapped. */
function TrackGrid({ title, tracks, storageId }: TrackGridProps) {
  const { isWideScreen } = useAppUiConfiguration()
  // Rows grow with large text but don't shrink with small: a scale of 1.5 makes them 96 high, a
  // scale of 0.8 leaves them at 64.
  const growth = Math.max(1, useTextScale())
  // Has to remain the beginning of tracks, since an index into it is used for both below.
  const shown = tracks.slice(0, mostTracks)
  // The carousel gets the eight to show and the whole list to play.
  if (!isWideScreen)
    return (
      <TwoRowTrackCarousel
        title={title}
        tracks={shown}
        playableTracks={tracks}
        inSection={false}
        storageId={storageId}
      />
    )
  // What plays is cut from the whole list: with 20 tracks, the third row (index 2) starts a run of
  // 18.
  return (
    <TabletTwoRowScroller
      itemCount={shown.length}
      itemBuilder={index => (
        <TrackRow trackId={shown[index]!.id} playAction="playFromHere" tracksFromHere={tracks.slice(index)} />
      )}
      rowHeight={64 * growth}
      rowSpacing={16}
      storageId={storageId}
    />
  )
}

// — Albums —

/** Where albums come from. */
const recommendedBadges: AlbumBadgeSetConfig = {
  includedBadgeTypes: new Set(['ExplicitAlbumBadge', 'QobuzAlbumBadge', 'TIDALAlbumBadge']),
}

/**
 * The tablet and carousel layouts put the albums in two rows, the list in a single tile row.
 */
export type ArtistRecommendedAlbumsLayout = 'hidden' | 'tabletRows' | 'phoneCarousel' | 'phoneList'

/** Phones give two rows to artists whom the listener doesn't have yet. */
export function recommendedAlbumsLayout(
  count: number,
  { isWideScreen, isInLibrary }: { isWideScreen: boolean; isInLibrary: boolean },
): ArtistRecommendedAlbumsLayout {
  // Tested before the width, so a wide screen without albums gets no empty section either.
  if (count === 0) return 'hidden'
  if (isWideScreen) return 'tabletRows'
  // Out of the library, 3 albums make a list and 4 a carousel; in the library, 4 are still a list.
  return isInLibrary || count < 4 ? 'phoneList' : 'phoneCarousel'
}

export interface ArtistRecommendedAlbumsProps {
  state: ArtistPageState
  data: RecommendedAlbumsForArtistData
}

/** Albums to begin with; the others are on another pane. */
export function ArtistRecommendedAlbums({
  state,
  data: { recommendedAlbumIds: ids },
}: ArtistRecommendedAlbumsProps) {
  const context = useViewContext()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // Needed because info comes from the state and not from the props: without it a change there
  // wouldn't draw this section again.
  useListenable(state)
  // Until the header has come the artist counts as not in the library, so 4 albums on a phone may
  // start as a carousel and turn into a list.
  const isInLibrary = state.info?.isInLibrary ?? false
  const layout = recommendedAlbumsLayout(ids.length, { isWideScreen, isInLibrary })
  if (layout === 'hidden') return null
  const isCarousel = layout === 'phoneCarousel'
  return (
    <Inherited of={albumBadgeSetConfigKey} value={recommendedBadges}>
      <Section
        diagnosticName="RecommendedAlbums"
        title={s.recommendedAlbums}
        headerItemInfo={{
          label: s.discography,
          automationId: `section_header_more_${isCarousel ? 'continuation' : 'artist_recommended_albums'}`,
          // The discography is a pane of this same page, so the button switches tabs and opens no
          // page. The name has to be that of the pane.
          onPressed: () => OwnerTabInterface.activateTab(context, 'discography'),
        }}
      >
        {layout === 'tabletRows' && <TabletAlbumRows albumIds={ids} />}
        {layout === 'phoneList' && (
          <AlbumTileRow albums={ids.map(albumId => ({ albumId }))} tileFormat="albumTypeAndNameAndDate" />
        )}
        {isCarousel && (
          <TwoRowAttributionCardScrollView height={452} childAspectRatio={1.5} mainAxisSpacing={16}>
            {ids.map(id => (
              <AlbumTile key={id} albumId={id} size={150} tileFormat="albumTypeAndNameAndDate" />
            ))}
          </TwoRowAttributionCardScrollView>
        )}
      </Section>
    </Inherited>
  )
}

/**
 * Used as the gap of a wrapping row, so it separates tiles side by side as well as the two rows.
 */
const tileSpacing = 24

/** Two rows at most. */
function TabletAlbumRows({ albumIds }: { albumIds: readonly string[] }) {
  const padding = usePagePadding()
  return (
    <View style={padding}>
      <Measured>
        {({ width }) => {
          const size = WideScreenLayout.tabletAlbumTileExtentFor(width)
          // The tiles wrap by themselves; only the slice keeps them to two rows. With 5 columns at
          // most 10 albums are drawn, and a narrower window leaves more of them out.
          return (
            <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: tileSpacing }}>
              {albumIds.slice(0, 2 * WideScreenLayout.tabletAlbumColumnsFor(width)).map(id => (
                <View key={id} style={{ width: size, height: size + 76 }}>
                  <AlbumTile albumId={id} size={size} tileFormat="albumTypeAndNameAndDate" />
                </View>
              ))}
            </View>
          )
        }}
      </Measured>
    </View>
  )
}

export const NewReleasesForFansOfArtist = ({ artistId, albums }: OfArtist & AlbumsWithExtrasData) => {
  const s = useS()
  // The name is part of the line above the title, so the box can be built only inside WithName.
  return (
    <BadgeScope of="recommendations">
      <WithName artistId={artistId}>
        {name => <NewReleasesOneBox albums={albums} superTitle={s.newReleasesForFansOfName(name)} />}
      </WithName>
    </BadgeScope>
  )
}

// — Compositions —

export interface CompositionsInMyLibraryProps {
  compositions: readonly CompositionId[]
  /**
   * Turns off the pictures in the list.
   */
  isClassical: boolean
}

export function CompositionsInMyLibrary({ compositions, isClassical }: CompositionsInMyLibraryProps) {
  const context = useViewContext()
  const s = useS()
  const title = s.compositionsInMyLibrary
  // Stands after the hooks, which React needs to be called in the same order on every render.
  if (compositions.length === 0) return null
  // Of 5 compositions 3 are listed, while the header leads to all 5.
  return (
    <CompositionListSection
      title={title}
      onHeaderTap={() => Navigate.viewAllCompositions(context, { compositions, title })}
      compositions={compositions.slice(0, 3)}
      showImage={!isClassical}
    />
  )
}

// — Other artists —

interface WithArtists extends OfArtist {
  /**
   * Records around an id: the carousels take them whole, the page with all artists takes bare ids.
   */
  artists: readonly ArtistId[]
}

export function ArtistTopConductors({ artistId, artists }: WithArtists) {
  const context = useViewContext()
  const s = useS()
  return (
    <WithName artistId={artistId}>
      {name => {
        // Made once, so the page that opens bears the same title as the carousel.
        const title = s.topConductorsOfArtistName(name)
        const artistIds = artists.map(artist => artist.artistId)
        return (
          <ArtistCarousel
            artists={artists}
            tileType="square"
            title={title}
            automationId="artist_carousel_top_conductors"
            headerItemInfo={{
              automationId: 'section_header_more_artist_top_conductors',
              onPressed: () => Navigate.viewAllArtists(context, { artistIds, title }),
            }}
          />
        )
      }}
    </WithName>
  )
}

/** The groups that an artist is in the first row of. */
export function KeyMembersOf({ artistId, artists }: WithArtists) {
  const s = useS()
  // Here the artist's name is the title itself, and the wording stands above it.
  return (
    <WithName artistId={artistId}>
      {name => (
        <ArtistCarousel
          artists={artists}
          title={name}
          superTitle={s.keyMembersOf}
          diagnosticName="KeyMembersOf"
        />
      )}
    </WithName>
  )
}

/**
 * The same width for each column whatever the scroller passes in. Being outside the component, it
 * is also the same function on every render.
 */
const similarArtistColumn = () => 432

export interface TabletSimilarArtistsProps {
  artists: readonly ArtistWithExtras[]
  isComposer: boolean
}

/** Artists like the one whose page it is, on a wide screen; nothing when there are none. */
export function TabletSimilarArtists({ artists, isComposer }: TabletSimilarArtistsProps) {
  const s = useS()
  if (artists.length === 0) return null
  // The row is as high as the card's picture, 120. Composers and other artists keep separate
  // storage ids, so what is stored for one kind isn't used for the other.
  return (
    <Section title={isComposer ? s.similarComposers : s.similarArtists} diagnosticName="SimilarArtists">
      <TabletTwoRowScroller
        itemCount={artists.length}
        itemBuilder={index => (
          <SimilarArtistCard
            artist={artists[index]!}
            isComposer={isComposer}
            imageSize={120}
            fillsWidth
            trailingSectionPadding={{ paddingStart: 16, paddingEnd: 0, paddingTop: 0, paddingBottom: 0 }}
          />
        )}
        rowHeight={120}
        rowSpacing={24}
        columnExtent={similarArtistColumn}
        storageId={isComposer ? 'ArtistSimilarComposers' : 'ArtistSimilarArtists'}
      />
    </Section>
  )
}

/**
 * The place becomes part of the logged section name. Artists that can't be found are left out
 * before the box chooses whom to show.
 */
export const ArtistBornInTheSamePlace = ({ data }: { data: ArtistsBornInData }) => (
  <UiLogPoint sectionName={`Artists Born In The Same Place (${data.location})`}>
    <CoreObjectsWidget
      type="artist"
      objectIds={data.artists.map(({ artistId }) => artistId)}
      leavesOutMissing
      builder={artists => <BornInTheSamePlace data={data} artists={artists} />}
    />
  </UiLogPoint>
)

function BornInTheSamePlace({ data, artists }: { data: ArtistsBornInData; artists: readonly Artist[] }) {
  const context = useViewContext()
  const padding = useSectionPadding()
  const s = useS()
  // Serves twice: as it is above the title, and in capitals on the page that opens.
  const preHeader = data.isGroupsOnly ? s.groupsFormedIn : s.artistsBornIn
  // Taken from the found artists, so one that is missing among the first three makes room for the
  // next.
  const shown = artists.slice(0, 3)
  // Without this, a place whose artists are all missing would leave a box with a title and no
  // pictures.
  if (shown.length === 0) return null
  // Pictures and captions come from the same three artists in the same order, so they match by
  // place. A tap leads to all the listed ids, not just these three.
  return (
    <View style={padding}>
      <TopPerformersOneBoxStructure
        preHeader={preHeader}
        title={data.location}
        images={shown.map(artist => (
          <OneBoxArtistImage key={artist.id} artist={artist} shape="rectangular" />
        ))}
        captions={shown.map(({ state }) => state.name)}
        onTap={() =>
          Navigate.viewAllArtists(context, {
            artistIds: data.artists.map(({ artistId }) => artistId),
            title: data.location,
            overline: inCapitals(preHeader),
          })
        }
      />
    </View>
  )
}

// — An artist's best years —

export interface ArtistInTheirPrimeProps extends OfArtist {
  data: InTheirPrimeData
}

/**
 * An empty result ends here: the builder then gives false, which React draws as nothing.
 * InTheirPrime relies on that, because it divides by the number of albums to fill its pictures.
 */
export const ArtistInTheirPrime = ({ artistId, data }: ArtistInTheirPrimeProps) => (
  <WithName artistId={artistId}>
    {name => (
      <CoreObjectsWidget
        type="album"
        objectIds={data.albums.map(({ albumId }) => albumId)}
        fetchOnDemand
        leavesOutMissing
        builder={albums => albums.length > 0 && <InTheirPrime name={name} data={data} albums={albums} />}
      />
    )}
  </WithName>
)

interface InTheirPrimeProps {
  name: string
  data: InTheirPrimeData
  /**
   * The found albums, at least one. They fill nine places in turn: 4 albums give 0, 1, 2, 3, 0, 1,
   * 2, 3, 0. The same album can thus appear more than once, which is why the pictures are keyed by
   * place and not by album id.
   */
  albums: readonly Album[]
}

function InTheirPrime({ name, data, albums }: InTheirPrimeProps) {
  const core = useCore()
  const padding = useSectionPadding()
  const s = useS()
  // Only found albums are played, whereas the page behind a tap gets everything in data.albums.
  const albumIds = albums.map(({ id }) => id)
  // The handlers use the context that this builder gives, not one from outside, so the report is
  // made from within the section's log point.
  return (
    <UiLogPointBuilder
      sectionName="Artists In Their Prime"
      builder={context => (
        <View style={padding}>
          <PrimeOneBoxStructure
            preHeader={inCapitals(name)}
            title={s.inTheirPrime}
            subtitle={GeneralDisplayFormatters.yearRangeString(data.startYear, data.endYear)}
            images={Array.from({ length: 9 }, (_, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a place in the grid
              <OneBoxAlbumImage key={place} album={albums[place % albums.length]} />
            ))}
            actionLabel={inCapitals(s.playTracks)}
            onAction={() => {
              // Reported before the playing starts, so the tap is noted even if the albums then
              // fail to play.
              reportInput(context, 'PlayButton', 'tap - playing')
              const play = AsyncRequestUtility.playAllTracksForAlbumsById(context, core, albumIds)
              // The button doesn't wait for the playing; the promise is handed over with words
              // that say what was going on.
              unawaited(play, 'playing the albums of an artist’s best years')
            }}
            onTap={() =>
              Navigate.viewAllAlbums(context, { albums: data.albums, title: `${s.inTheirPrime} - ${name}` })
            }
          />
        </View>
      )}
    />
  )
}

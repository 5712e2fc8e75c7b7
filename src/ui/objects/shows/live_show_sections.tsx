/*
 * Builds the sections that show live concerts outside the full show browser: search results, an
 * artist's latest and popular shows, and what fans also listened to. Each component reduces its
 * data to the tabs or tiles that have content and returns null when none is left, so a page needs
 * no check of its own. The results are laid out in a ShowSection, with a header button that leads
 * to a fuller list. Taps on a venue or a song open a page that receives a loader rather than a
 * finished list, and failed server answers become exceptions there.
 */
import type { Core } from '#src/core/core.ts'
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { AlbumId } from '#src/records/object_id.ts'
import type {
  LiveShowSearchResultsData,
  LiveShowSong,
  LiveShowVenue,
} from '#src/server_answers/search_records.ts'
import type {
  LatestAndPopularShowsData,
  LiveShowOneboxPageType,
} from '#src/server_answers/sections/show_sections.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { OwnerTabInterface } from '#src/ui/navigation/owner_tab_interface.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section, type SectionProps } from '#src/ui/sections/section.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Image, View } from '#toolkit/views/basic.ts'
import { CarouselTile } from '../carousel_tile.tsx'
import { LiveShowCarousel } from './live_shows.tsx'

/** A section with live shows lies on a ground of its own. */
const ShowSection = (props: SectionProps) => (
  <View style={{ backgroundColor: useThemeColor(colorIds.card), marginBottom: 40 }}>
    <Section {...props} />
  </View>
)

/**
 * Without an id neither the test id nor the automation id is set; with one, the button inside gets
 * the same id with "_label" added, so the two views stay distinct.
 */
const HeaderButton = ({ label, id, onTap }: { label: string; id?: string; onTap: () => void }) => (
  <View testID={id}>
    <SecondaryButton sizeCategory="small" automationId={id && `${id}_label`} onTap={onTap}>
      {inCapitals(label)}
    </SecondaryButton>
  </View>
)

// — What a search finds —

const mostVenues = 15
/**
 * Limits what stands in the section itself; the page behind the "more" button still gets the whole
 * results.
 */
const mostSongs = 4

/** Where shows were played, and which songs; nothing when neither was found. */
export function LiveShowSearchResults({ results }: { results: LiveShowSearchResultsData }) {
  const context = useViewContext()
  const s = useS()
  const { showVenues: venues, showSongs: songs } = results
  // Returns a handler instead of navigating at once, because it is called while rendering:
  // showAll('venues') gives the function that the button runs when tapped.
  const showAll = (initialTab: 'venues' | 'songs') => () =>
    Navigate.viewAllShowsSearchResults(context, { results, initialTab })
  // A kind without results leaves false in the array, which the filter then removes. With 0 venues
  // and 3 songs a single songs tab remains; with both, venues come first.
  const tabs = [
    venues.length > 0 && {
      label: s.locations,
      automationId: 'search_result_section_title_locations',
      headerItem: <HeaderButton label={s.more} id="search_shows_venues_more" onTap={showAll('venues')} />,
      child: (
        <Carousel
          key="venues"
          height={240}
          itemWidth={150}
          startPadding={0}
          endPadding={0}
          items={venues.slice(0, mostVenues).map(venue => <VenueTile key={venue.id} venue={venue} />)}
        />
      ),
    },
    songs.length > 0 && {
      label: s.songs,
      automationId: 'search_result_section_title_songs',
      headerItem: <HeaderButton label={s.more} id="search_shows_songs_more" onTap={showAll('songs')} />,
      child: songs.slice(0, mostSongs).map(song => <SongRow key={song.title} song={song} />),
    },
  ].filter(tab => tab !== false)
  // Stands after the hooks, which have to run in the same order in each render, whether or not
  // there are results.
  if (tabs.length === 0) return null
  return (
    <ShowSection
      sectionId="LiveShowSearchResults"
      superTitle={s.shows}
      superTitleAutomationId="search_result_section_title"
      tabs={tabs}
      padding={{ paddingTop: 24, paddingBottom: 12 }}
      childPadding={{ paddingStart: 16, paddingEnd: 16 }}
    />
  )
}

/** Opens all shows that were played there. */
export const showVenue = (context: ViewContext, { api }: Core, venue: LiveShowVenue): boolean =>
  Navigate.viewAllShows(context, {
    type: 'venueShows',
    venue,
    // The request is made when the loader is called, not when the tap navigates, and each further
    // call asks the server again.
    loader: () => showsOf(api.getShowsByVenueId(venue.id), 'venue id'),
  })

/** Opens all shows at which it was played. */
export const showSong = (context: ViewContext, { api }: Core, song: LiveShowSong): boolean =>
  Navigate.viewAllShows(context, {
    type: 'songShows',
    song,
    // The title is what the server is asked for, so two songs with equal titles lead to the same
    // request. SongRow elements are keyed by title as well.
    loader: () => showsOf(api.getShowsBySongName(song.title), 'song name'),
  })

/** Fails with what the server says, for the page that asks. */
async function showsOf(
  answer: ReturnType<Core['api']['getShowsByVenueId']>,
  by: string,
): Promise<readonly AlbumId[]> {
  // The presence of the data key decides, not its content: an empty list counts as success and is
  // returned. An answer without that key rejects the promise, with the server's error in the
  // message and as the cause.
  const shows = await answer
  if ('data' in shows) return shows.data
  throw new Error(`Failed to get shows by ${by}: ${shows.error}`, { cause: shows.error })
}

function VenueTile({ venue }: { venue: LiveShowVenue }) {
  const core = useCore()
  const s = useS()
  // Equal to the itemWidth of the venue carousel. The picture fills the square exactly: 150 - 7.36
  // = 142.64, and a margin of 3.68 on both sides brings it back to 150.
  const size = 150
  return (
    <CarouselTile
      size={size}
      automationId="search_result_row"
      displayObjectTypeCaption
      typeText={s.location}
      imageToCaptionSpacing={12}
      image={
        <View
          style={{ width: size, height: size, backgroundColor: '#2a1440', boxShadow: '0 0 4px #0000002e' }}
        >
          <Image
            source="assets/images/live_shows/bitmap/location_image.png"
            style={{ width: size - 7.36, height: size - 7.36, margin: 3.68 }}
          />
          <View
            style={{
              position: 'absolute',
              start: 8,
              bottom: 8,
              width: 24,
              height: 24,
              borderRadius: 12,
              alignItems: 'center',
              justifyContent: 'center',
              backgroundColor: '#000000',
            }}
          >
            <TarnImage image="nugsLogoSolid" style={{ width: 20, height: 20, color: '#ffffff' }} />
          </View>
        </View>
      }
      caption={
        <BodyText
          bodyTextType="bodyText2"
          highlightValue
          maxTextLines={2}
          overflowType="ellipsis"
          automationId="search_result_row_title"
        >
          {venue.name}
        </BodyText>
      }
      onTap={context => showVenue(context, core, venue)}
    />
  )
}

function SongRow({ song }: { song: LiveShowSong }) {
  // The context for navigation comes from a hook here, whereas VenueTile uses the one its tile
  // passes to onTap.
  const context = useViewContext()
  const core = useCore()
  return (
    <InteractionScaler
      automationId="search_result_row"
      onTap={() => showSong(context, core, song)}
      style={{ alignItems: 'stretch', paddingVertical: 24 }}
    >
      <BodyText
        bodyTextType="bodyText2"
        highlightValue
        maxTextLines={1}
        overflowType="ellipsis"
        automationId="search_result_row_title"
      >
        {song.title}
      </BodyText>
    </InteractionScaler>
  )
}

// — On the pages of artists and of shows —

export interface LatestAndPopularLiveShowsOneboxProps {
  /**
   * Undefined is treated like two empty lists, so the section is then left out.
   */
  data: LatestAndPopularShowsData | undefined
  /**
   * Decides where the header button leads: a tab of the present page or another page.
   */
  pageType: LiveShowOneboxPageType
  artistId: string
}

/** An artist's shows, where the server has any. */
export function LatestAndPopularLiveShowsOnebox({
  data,
  pageType,
  artistId,
}: LatestAndPopularLiveShowsOneboxProps) {
  const context = useViewContext()
  const { flags } = useCore()
  const s = useS()
  // On the artist's own page the shows tab is just activated, so no second copy of the page is
  // opened. From elsewhere the artist's page is opened with its shows pane in front.
  const showPane = () => {
    if (pageType === 'artist') OwnerTabInterface.activateTab(context, 'shows')
    else Navigate.artistPage(context, artistId, { initialPane: 'shows' })
  }
  // Empty lists are dropped before the tabs are built: with no latest and 5 popular shows a lone
  // "popular" tab remains. The label also serves as the carousel's key, so the two carousels count
  // as different elements when tabs change.
  const tabs = [
    { label: s.latest, shows: data?.latestShows.shows ?? [] },
    { label: s.popular, shows: data?.popularShows.shows ?? [] },
  ]
    .filter(({ shows }) => shows.length > 0)
    .map(({ label, shows }) => ({
      label,
      headerItem: <HeaderButton label={s.shows} onTap={showPane} />,
      child: <LiveShowCarousel key={label} shows={shows} fromArtistId={artistId} />,
    }))
  // The flag hides the section even when the server has sent shows.
  if (!flags.enableNugs || tabs.length === 0) return null
  return (
    <ShowSection
      sectionId="ArtistLiveShows"
      superTitle={s.liveShows}
      tabs={tabs}
      padding={{ paddingTop: 24, paddingBottom: 32 }}
    />
  )
}

const mostShows = 20

/** Nothing without any. */
export function FansAlsoListenedToShowsOnebox({ shows }: { shows: readonly AlbumId[] }) {
  const context = useViewContext()
  const s = useS()
  // The list is already at hand, so the loader merely wraps it in a promise to fit what the page
  // expects. It passes the full list: of 35 shows the carousel holds the first 20, the page gets
  // 35.
  const showAll = () =>
    Navigate.viewAllShows(context, { type: 'fansAlsoListenedTo', loader: async () => shows })
  // The check follows the hooks, so that their order stays the same when the list turns from empty
  // to filled.
  if (shows.length === 0) return null
  return (
    <ShowSection
      sectionId="FansAlsoListenedToShows"
      title={s.fansAlsoListenedTo}
      titlePadding={{ paddingBottom: 8 }}
      useSeparator
      padding={{ paddingTop: 24, paddingBottom: 32 }}
      headerItem={<HeaderButton label={s.more} onTap={showAll} />}
    >
      <LiveShowCarousel shows={shows.slice(0, mostShows)} />
    </ShowSection>
  )
}

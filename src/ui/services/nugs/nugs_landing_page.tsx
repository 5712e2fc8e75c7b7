/*
 * Builds the landing page for live concerts: three tabs of sections, filled from the parts of one
 * server answer. `tabs` ties each part to a data type and a layout, the notifier hands these to
 * `LandingPageState` with the request, and the page component names the tab lists to show. Plain
 * lists go through `listSection`; followed artists, browsed artists and years have layouts of
 * their own. The more buttons pass on entries that are already loaded, whereas a year tile leads
 * to pages that ask the server when they open.
 */
import type { ComponentProps, ReactNode } from 'react'
import { answered } from '#src/connectivity/services/api_response.ts'
import { AutomationIdAnchor, derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { DescriptiveAttributionCard } from '#src/design_system/controls/tiles/attribution_cards.tsx'
import { AdaptiveTileGrid, TileGridView } from '#src/design_system/controls/tiles/tile_grids.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import {
  type NugsArtist,
  NugsArtistsData,
  NugsDecadesData,
} from '#src/server_answers/sections/show_sections.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { useTabletLayoutsEnabled } from '#src/ui/layout/use_bit.ts'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { ViewAllNugsArtistsType, ViewAllShowsType } from '#src/ui/navigation/page_data.ts'
import { ArtistImage } from '#src/ui/objects/artists/artist_image.tsx'
import type { PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { sectionsOf } from '#src/ui/page_states/page_fragments.ts'
import { TwoRowAttributionCardScrollView } from '#src/ui/scrolling/carousel.tsx'
import { Section, SectionMoreButton } from '#src/ui/sections/section.tsx'
import { landingIds } from '#src/ui/services/landing_ids.ts'
import { StreamingServiceLandingPage } from '#src/ui/services/landing_page.tsx'
import { LandingPageState } from '#src/ui/services/landing_page_state.ts'
import { listSection, type StreamingService, type Text } from '#src/ui/services/landing_sections.tsx'
import { LiveArtistTile } from '#src/ui/services/live_artist_tile.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Image, View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { fill } from '#toolkit/views/style.ts'

/**
 * The ids for automation come from the section's key, so two sections need different keys even
 * when they show the same data.
 */
const idsOf = (sectionKey: string) => landingIds('nugs', sectionKey)

/**
 * `page` is what the names of the parts in the answer begin with: `followed_artists` arrives as
 * `page.nugslanding.followed_artists`.
 */
const nugs: StreamingService = {
  source: 'nugs',
  page: 'page.nugslanding',
  holdsLaterSections: true,
  brandName: () => 'Nugs',
  albumTileFormat: 'albumNameAndAttribution',
  playlistCaptionStyle: 'standard',
}

/**
 * The key names both the part of the answer and the section, so this suits only sections where the
 * two are the same.
 */
const artists = (key: string, title: Text, type: ViewAllNugsArtistsType) =>
  listSection(nugs, key, {
    kind: 'liveArtists',
    title,
    // The list page expects a loader, so the entries at hand are wrapped in one; opening the page
    // makes no second request for them.
    showAll: (context, entries) =>
      Navigate.viewAllNugsArtists(context, { type, loader: async () => entries }),
  })

/**
 * The counterpart of `artists` for shows, with the same rule for the key and the same reuse of the
 * loaded entries.
 */
const shows = (key: string, title: Text, type: ViewAllShowsType) =>
  listSection(nugs, key, {
    kind: 'shows',
    title,
    showAll: (context, entries) => Navigate.viewAllShows(context, { type, loader: async () => entries }),
  })

/**
 * For sections that bring their own component. `listSection` gets the page from `nugs` instead.
 */
const section = sectionsOf(nugs.page)

/**
 * The names of the lists are also the type argument of the notifier and the `list` values of the
 * page's tabs, so renaming one means changing it there too. Followed artists appear in two tabs
 * from a single part: the section under what is mine has the key `my_followed_artists`, which
 * keeps its ids apart, and `part` points it to `followed_artists`. Without `part` it would wait
 * for a part of its own name.
 */
const tabs = () => ({
  whatsNewFragments: [
    artists('followed_artists', s => s.followedArtists, 'followedArtists'),
    shows('recently_added_shows', s => s.recentlyAdded, 'recentlyAdded'),
    shows('most_popular_releases', s => s.mostPopularReleases, 'mostPopularReleases'),
    artists('artists_you_might_like', s => s.artistsYouMightLike, 'artistsYouMightLike'),
    shows('recommended_shows', s => s.recommendedShows, 'recommendedShows'),
    artists('featured_artists', s => s.featuredArtists, 'featuredArtists'),
  ],
  browseFragments: [
    section('browse_artists', NugsArtistsData, data => <BrowsedArtists {...data} />),
    section('browse_years', NugsDecadesData, data => <Years {...data} />),
  ],
  myNugsFragments: [
    section('my_followed_artists', NugsArtistsData, data => <FollowedArtists {...data} />, {
      part: 'followed_artists',
    }),
    shows('my_shows', s => s.myShows, 'myShows'),
  ],
})

/** The state of the page. */
export class NugsLandingPageFragmentsNotifier extends LandingPageState<keyof ReturnType<typeof tabs>> {
  constructor(core: PageCore) {
    super(core, {
      pageName: 'NugsLanding',
      tabs: tabs(),
      // One request serves all three tabs; its answer comes as a stream of fragments, so sections
      // can fill one after the other.
      open: (api, settings) => api.getNugsLandingPage(settings),
    })
  }
}

/** The service of live concerts: new shows, all artists and years, and what the user follows there. */
export const NugsLandingPage = () => (
  <StreamingServiceLandingPage
    pageLabel="NugsLanding"
    brandName={nugs.brandName}
    brandLogo="nugsLogoAndWordBitmap"
    automationIdPrefix="landing"
    createPageState={core => new NugsLandingPageFragmentsNotifier(core)}
    tabs={[
      { list: 'whatsNewFragments', title: s => s.whatsNew, automationId: 'nugs_tab_whats_new' },
      { list: 'browseFragments', title: s => s.browse, automationId: 'nugs_tab_browse' },
      { list: 'myNugsFragments', title: s => s.myNugs, automationId: 'nugs_tab_my_nugs' },
    ]}
  />
)

// — Artists —

interface ArtistsSectionProps extends NugsArtistsData {
  /**
   * Gives the ids of the section and of its more button; the caller uses the same key for the id
   * of its row.
   */
  sectionKey: string
  title: string
  type: ViewAllNugsArtistsType
  children: ReactNode
}

/**
 * `artists` is the whole list, while `children` show only the first of them. The more button needs
 * the whole: of 20 followed artists six are tiles here, and the page behind the button lists all
 * 20.
 */
function ArtistsSection({ sectionKey, title, type, artists, children }: ArtistsSectionProps) {
  const context = useViewContext()
  const ids = idsOf(sectionKey)
  // Without artists the title and the more button go as well. This has to stay below the hook,
  // since React needs the same hooks on each render, also when the list turns from empty to
  // filled.
  if (artists.length === 0) return null
  return (
    <Section
      title={title}
      sectionId={ids.section}
      headerItem={
        <SectionMoreButton
          logName={`More button (${title})`}
          automationId={ids.more}
          onTap={() => Navigate.viewAllNugsArtists(context, { type, loader: async () => artists })}
        />
      }
    >
      {children}
    </Section>
  )
}

/** Named as rows that scroll are. */
const GridAnchor = ({ automationId, ...content }: ComponentProps<typeof AutomationIdAnchor>) => (
  <View testID={automationId}>
    <AutomationIdAnchor automationId={derivedAutomationId(automationId, 'scroll')} {...content} />
  </View>
)

/**
 * Six tiles make three full rows in the grid of two columns.
 */
const mostFollowed = 6

/**
 * The tile's size follows from the measured width: both columns share what the gap leaves. At a
 * width of 360 that is (360 - 16) / 2 = 172. The width is capped at 2 * 200 + 16 = 416, where a
 * tile reaches its largest size of 200. The columns and the gap given to the grid must agree with
 * this sum, or the tiles no longer fit.
 */
function FollowedArtists({ artists }: NugsArtistsData) {
  const padding = usePagePadding()
  const key = 'my_followed_artists'
  return (
    <ArtistsSection sectionKey={key} title={useS().followedArtists} type="followedArtists" artists={artists}>
      <GridAnchor automationId={idsOf(key).row} style={padding}>
        <Measured style={{ maxWidth: 2 * largestTile + gap }}>
          {({ width }) => (
            <TileGridView
              columns={2}
              horizontalSpacing={gap}
              verticalSpacing={24}
              tiles={artists
                .slice(0, mostFollowed)
                .map(artist => (
                  <LiveArtistTile key={artist.artistId} artist={artist} size={(width - gap) / 2} />
                ))}
            />
          )}
        </Measured>
      </GridAnchor>
    </ArtistsSection>
  )
}

/**
 * A limit for the cards only: of 25 artists 20 get a card, and the more button still opens all 25.
 */
const mostBrowsed = 20

/**
 * Name and number of shows come straight from the section's data; only the image is looked up by
 * the artist's id. The cards bear the same automation id as the tiles of followed artists, so a
 * test has to open the right tab before it counts or taps them.
 */
function BrowsedArtists({ artists }: NugsArtistsData) {
  const s = useS()
  const context = useViewContext()
  const key = 'browse_artists'
  return (
    <ArtistsSection sectionKey={key} title={s.artists} type="browseArtists" artists={artists}>
      <TwoRowAttributionCardScrollView automationId={idsOf(key).row}>
        {artists.slice(0, mostBrowsed).map(({ artistId, artistName, numShows }) => (
          <DescriptiveAttributionCard
            key={artistId}
            automationId="nugs_artist_tile"
            titleText={artistName}
            descriptionText={s.xShows(numShows)}
            image={<ArtistImage artistId={artistId} fetchOnDemand shape="circular" fadeInErrorContent />}
            onTap={() => Navigate.artistPage(context, artistId, { initialPane: 'shows' })}
          />
        ))}
      </TwoRowAttributionCardScrollView>
    </ArtistsSection>
  )
}

// — Years —

const gap = 16
/**
 * The bound for both grids: followed artists cap their width with it, years pass it on as the
 * largest extent of a tile. `FollowedArtists` stands above this line but reads it only when it
 * renders, after the whole module has run.
 */
const largestTile = 200

/**
 * Gives each decade a heading and a grid of its years. The text of the decade is the key, so it
 * must not occur twice. The grids of all decades share one automation id.
 */
function Years({ decades }: NugsDecadesData) {
  const s = useS()
  const padding = usePagePadding()
  // Within this function `section` is an id and hides the builder of the same name above.
  const { row, section } = idsOf('browse_years')
  useTabletLayoutsEnabled()
  // A decade without years would leave a heading over nothing. With 1995 under the 1990s and no
  // year under the 1980s, only the 1990s stay; if none stays, the whole section goes.
  const shown = decades.filter(({ years }) => years.length > 0)
  if (shown.length === 0) return null
  return (
    <Section title={s.years} sectionId={section}>
      <View style={{ ...padding, gap: 24 }}>
        {shown.map(({ decadeText, years }) => (
          <View key={decadeText} style={{ gap: 12 }}>
            <SerifHeadingText headingType="heading4">{decadeText}</SerifHeadingText>
            <GridAnchor automationId={row}>
              <AdaptiveTileGrid
                count={years.length}
                render={index => <YearTile year={years[index]!} />}
                minCrossAxisCount={2}
                maxTileExtent={largestTile}
                crossAxisSpacing={gap}
                mainAxisSpacing={17}
                mainAxisExtent={96}
                adaptiveMinExtent={WideScreenLayout.minWideExtent}
              />
            </GridAnchor>
          </View>
        ))}
      </View>
    </Section>
  )
}

/** Leads to the artists who played in that year, and from there to what they played. */
function YearTile({ year }: { year: number }) {
  const context = useViewContext()
  // Taken while rendering, because hooks can't be called in the handlers below. These keep `api`
  // and `year` and so still work after the tile has been unmounted.
  const { api } = useCore()
  // Called by a row of the artists page, with that row's context as `from`. The tile's own context
  // won't do here: the landing page may have been given up while the artists page lies above it.
  const showArtist = (from: ViewContext, { artistId, artistName }: NugsArtist) =>
    Navigate.viewAllShows(from, {
      type: 'artistShowsByYear',
      year,
      artistName,
      // Asks only for this artist's shows in this year, and not before the loader is called.
      // `answered` turns the response into the bare list that a loader must give.
      loader: () => answered(api.getShowsByArtistInYear(artistId, year)),
    })
  // Passes on the year twice over: as `year` for the title of the next page, and inside the two
  // loaders for the requests.
  const open = () =>
    Navigate.viewAllNugsArtists(context, {
      type: 'browseByYear',
      year,
      // Drawing the tiles costs no request; the artists are asked for when their page opens and
      // calls this.
      loader: () => answered(api.getArtistsWithShowsInYear(year)),
      onArtistTap: showArtist,
    })
  // The height of 96 is also the `mainAxisExtent` of the grid in `Years`; the two have to change
  // together.
  return (
    <InteractionScaler automationId="nugs_year_tile" onTap={open}>
      <View
        style={{
          height: 96,
          borderRadius: 8,
          overflow: 'hidden',
          alignItems: 'center',
          justifyContent: 'center',
        }}
      >
        <Image
          source="assets/images/image_icons/vector/nugs_year_background.svg"
          resizeMode="cover"
          style={[fill, { width: '100%', height: '100%' }]}
        />
        <View style={[fill, { backgroundImage: 'linear-gradient(#00000022, #00000088)' }]} />
        <SerifHeadingText headingType="heading4" textStyle={{ color: '#ffffff' }}>
          {`${year}`}
        </SerifHeadingText>
      </View>
    </InteractionScaler>
  )
}

/*
 * Declares the sections of the home page, their order, and how the server's parts become views.
 * homeSections returns builders, which are given parts as they arrive and hand back fragments with
 * a key, data and a view. Plain sections use the section helper, while listen later, live radio
 * and the partner playlists have builders with rules of their own. Bits are read when the list is
 * made, so a changed bit has no effect on a list that already exists.
 */
import type { ReactNode } from 'react'
import { random } from '#common/random.ts'
import { Bits } from '#src/bits/bits.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { ListenLaterCubit } from '#src/library/listen_later/listen_later_cubit.ts'
import type { RecentActivityCubit } from '#src/library/recents/recent_activity_cubit.ts'
import type { Logger } from '#src/logging/logger.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { CollaboratorsData, PerformingTheMusicOfData } from '#src/server_answers/sections/artist_sections.ts'
import {
  DailyPicksData,
  GenresForYouData,
  TarnEditorialPlaylistsData,
} from '#src/server_answers/sections/home_sections.ts'
import {
  AlbumsWithExtrasData,
  ArtistsData,
  MixesData,
  PlaylistsData,
} from '#src/server_answers/sections/object_lists.ts'
import { StationsData } from '#src/server_answers/sections/radio_sections.ts'
import { BandMargin } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { NewReleasesOneBox } from '#src/ui/objects/albums/new_releases.tsx'
import { CollaboratorsOneBox, PerformingTheMusicOfOneBox } from '#src/ui/objects/artists/artist_one_boxes.tsx'
import { ArtistTile } from '#src/ui/objects/artists/artist_tiles.tsx'
import { GenresForYouSection } from '#src/ui/objects/discoveries/genre_views.tsx'
import { MixTile } from '#src/ui/objects/discoveries/mix_views.tsx'
import { StationCarousel } from '#src/ui/objects/discoveries/station_views.tsx'
import { ListenLaterSection } from '#src/ui/objects/listen_later/listen_later_section.tsx'
import {
  KKBoxPlaylistsSection,
  QobuzPlaylistsSection,
  TarnEditorialPlaylists,
  TidalPlaylistsSection,
} from '#src/ui/objects/playlists/editorial_playlists.tsx'
import {
  OnFragment,
  OnFragments,
  PageFragment,
  PageFragmentBuilder,
  sectionsOf,
} from '#src/ui/page_states/page_fragments.ts'
import { pageStateKey } from '#src/ui/page_states/page_state.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { DailyPicksSection } from './daily_picks/daily_picks_section.tsx'
import { HomeHeader } from './home_header.tsx'
import { HomeRecentActivity } from './home_recent_activity.tsx'

/** What the phone itself has for the page. */
interface OwnContents {
  readonly recentActivity: RecentActivityCubit
  readonly listenLater: ListenLaterCubit
  readonly logger: Logger
}

/**
 * Bound to the same prefix that part adds by hand, so the two have to change together.
 * part('local_stations') gives page.home.local_stations.
 */
const section = sectionsOf('page.home')
const part = (name: string) => `page.home.${name}`
/**
 * Adds the common prefix, so live_radio.enabled is looked up as tarnmobile.live_radio.enabled.
 * Each caller brings the default that suits its section.
 */
const isOn = (bit: string, byDefault: boolean) => Bits.get(`tarnmobile.${bit}`).getBool(byDefault)

/** All that the home page shows, in its order. */
export function homeSections({ recentActivity, listenLater, logger }: OwnContents): PageFragmentBuilder[] {
  // For sections that stay with their first data: a later part with the same name does not replace
  // the payload.
  const keepsFirst = { acceptsUpdates: false }
  // The order here is the order on the page, and while loading a section can be held back by one
  // above it that has not come. A section that is switched off must therefore be left out of the
  // list altogether, as the empty spreads do; a builder without a part would keep those below it
  // waiting.
  return [
    new PageFragment('header', undefined, () => <HomeHeader />),
    new PageFragment('recent_activity', recentActivity, () => <HomeRecentActivity cubit={recentActivity} />),
    new ConditionalPageFragment('listen_later', listenLater, () => (
      <ListenLaterSection cubit={listenLater} />
    )),
    ...(isOn('supports_daily_picks.prod', true)
      ? [section('daily_picks', DailyPicksData, data => <HomeDailyPicks data={data} />)]
      : []),
    section('new_releases_for_you', AlbumsWithExtrasData, data => <HomeNewReleases {...data} />),
    section('your_daily_mixes', MixesData, data => <HomeYourDailyMixes {...data} />),
    section('tarn_editorial_playlists', TarnEditorialPlaylistsData, data => (
      <TarnEditorialPlaylists {...data} />
    )),
    ...(isOn('live_radio.enabled', false) ? [liveRadio()] : []),
    section('your_recent_artists', ArtistsData, data => <HomeYourRecentArtists {...data} />),
    section('genres_for_you', GenresForYouData, data => <GenresForYouSection {...data} />),
    section(
      'performing_the_music_of',
      PerformingTheMusicOfData,
      data => data.tracks.length > 0 && inBand(PerformingTheMusicOfOneBox)(data),
      keepsFirst,
    ),
    section('collaborators', CollaboratorsData, inBand(CollaboratorsOneBox), keepsFirst),
    ...partnerSections(logger),
  ]
}

/**
 * Makes a view function out of a component that takes its data as one prop, and sets it in the
 * page's band. The comma after the type parameter keeps the parser from reading it as an element.
 */
const inBand =
  <Data,>(Box: (props: { data: Data }) => ReactNode) =>
  (data: Data) => (
    <BandMargin>
      <Box data={data} />
    </BandMargin>
  )

/** Joins the page with the first part that the server sends. */
class ConditionalPageFragment extends PageFragmentBuilder {
  /**
   * Keeps the recipe instead of the fragment, so nothing is made before the first part arrives.
   */
  readonly #make: () => PageFragment
  /**
   * Also tells whether the section has joined already.
   */
  #shown: PageFragment | undefined

  constructor(...section: ConstructorParameters<typeof PageFragment<unknown>>) {
    super()
    this.#make = () => new PageFragment(...section)
  }

  /**
   * Does not look at which parts came, since any of them will do. The first call makes the
   * fragment and answers true for a change; later calls answer false.
   */
  override onFragments(): boolean {
    if (this.#shown) return false
    this.#shown = this.#make()
    return true
  }

  /**
   * Gives nothing before the first part, and the same fragment from then on.
   */
  override getFragments(): PageFragment[] {
    return this.#shown ? [this.#shown] : []
  }
}

/**
 * Each key is used for the bit, the part and the fragment. From kkbox come
 * partner_browsers.kkbox.enabled.prod and page.home.kkbox_playlists, so renaming a key changes all
 * of them.
 */
const partners = {
  tidal: TidalPlaylistsSection,
  kkbox: KKBoxPlaylistsSection,
  qobuz: QobuzPlaylistsSection,
}

/** No service comes first every time. */
function partnerSections(logger: Logger): PageFragmentBuilder[] {
  // View has a capital because markup takes a lower-case name for a built-in element.
  const all = Object.entries(partners).map(([name, View]) => ({
    name,
    View,
    isShown: isOn(`partner_browsers.${name}.enabled.prod`, true),
  }))
  const shown = all.filter(({ isShown }) => isShown)
  // Names the partners that are off as well, while the count covers those shown. With tidal off it
  // reads tidal=false kkbox=true qobuz=true count=2.
  const flags = all.map(({ name, isShown }) => `${name}=${isShown}`).join(' ')
  logger.info(`Home partner flags ${flags} count=${shown.length}`)
  // Shuffled once, when the builders are made, so the partners do not change places while the page
  // lives.
  return random.shuffled(shown).map(({ name, View }) => {
    const key = `${name}_playlists`
    const build = ({ isEmpty, isFromCache, originalLength, jsonData }: ResponseFragment) => {
      if (name !== 'qobuz') {
        const facts = `empty=${isEmpty} fromCache=${isFromCache} length=${originalLength}`
        logger.info(`Home partner fragment ${name} received ${facts}`)
      }
      // Comes after the log, so an empty part is still recorded before it is turned down.
      // Returning undefined means that this partner gets no section.
      if (isEmpty) return undefined
      const data = PlaylistsData.parse(jsonData)
      return new PageFragment(key, data, () => <View {...data} />)
    }
    // Without buildWhenEmpty the function would not be run for an empty part, and its arrival
    // would go unlogged.
    return new OnFragment(part(key), build, { buildWhenEmpty: true })
  })
}

function liveRadio(): PageFragmentBuilder {
  // A part that is missing and one that is empty both count as no stations, which also keeps parse
  // away from empty data.
  const stationsOf = (fragment: ResponseFragment | undefined) =>
    !fragment || fragment.isEmpty ? [] : StationsData.parse(fragment.jsonData).stations
  // One section out of two parts, passed on in the order of the names. With buildWhenEmpty the
  // fragment is made even if both are empty; its view then draws nothing.
  return new OnFragments(
    [part('recently_played_stations'), part('local_stations')],
    ([recentlyPlayed, local]) => {
      const stations = { recentlyPlayed: stationsOf(recentlyPlayed), local: stationsOf(local) }
      return new PageFragment('live_radio', stations, () => <HomeLiveRadio {...stations} />)
    },
    { buildWhenEmpty: true },
  )
}

// — Their views —

function HomeDailyPicks({ data }: { data: DailyPicksData }) {
  // The page state is looked up in the tree and may be absent, in which case a new day reloads
  // nothing.
  const page = useInherited(pageStateKey)
  return <DailyPicksSection data={data} onNewDay={() => page?.reload()} />
}

interface HomeLiveRadioProps {
  recentlyPlayed: readonly Station[]
  local: readonly Station[]
}

const HomeNewReleases = ({ albums }: AlbumsWithExtrasData) => (
  <BadgeScope of="recommendations">
    <NewReleasesOneBox albums={albums} superTitle={useS().newReleasesForYou} usesWideLayout />
  </BadgeScope>
)

function HomeYourDailyMixes({ mixes }: MixesData) {
  const s = useS()
  // Leaving before Section is made keeps the heading from standing over an empty row.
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

function HomeLiveRadio({ recentlyPlayed, local }: HomeLiveRadioProps) {
  const context = useViewContext()
  const s = useS()
  // Each storage id is also the carousel's key, so the two tabs keep separate carousels and scroll
  // positions. A list without stations is dropped: with nothing recently played, local is the one
  // tab.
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
  // Reached when both parts came empty, as the fragment exists all the same.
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
          // Both tabs open the same browser; the choice of tab is not passed on.
          onPressed: () => Navigate.stationBrowser(context),
        },
        child: <StationCarousel key={storageId} stations={stations} isHome storageId={storageId} />,
      }))}
    />
  )
}

function HomeYourRecentArtists({ artists }: ArtistsData) {
  const context = useViewContext()
  const s = useS()
  // Only the ids are taken from the server's answer. The tiles get an id each and fetchOnDemand,
  // and the full list gets the same ids.
  const artistIds = artists.map(({ artistId }) => artistId)
  const title = s.yourRecentArtists
  if (artists.length === 0) return null
  return (
    <Section
      title={title}
      titleAutomationId="home_recent_artists_title"
      sectionId="home_recent_artists"
      headerItemInfo={{
        automationId: 'home_recent_artists_more',
        // Hands over the ids and the title, so the full list has the same artists under the same
        // heading.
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

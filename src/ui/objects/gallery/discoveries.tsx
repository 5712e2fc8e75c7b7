/*
 * Shows genres, radio stations, mixes, one-boxes, live shows, recent activity and inbox messages.
 * The pages draw on the core and the ids exported by the artists gallery, and this module adds
 * flags and a messaging manager to that core as it loads. Everything else is a constant of the
 * module, parsed or built once and passed as props, so the pages share it and keep no data of
 * their own.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { Message } from '#src/database/message.ts'
import { OneBoxCubit, oneBoxCubitKey } from '#src/design_system/controls/tiles/one_box.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import { Station } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import { Recent } from '#src/server_answers/recent.ts'
import type { ShowBrowserState } from '#src/ui/lists/object_browser_states.ts'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { NewReleasesOneBox } from '../albums/new_releases.tsx'
import {
  CollaboratorsOneBox,
  PerformingTheMusicOfOneBox,
  TopPerformersOneBox,
} from '../artists/artist_one_boxes.tsx'
import {
  CategoryGrid,
  GenreAlbumsInMyLibrary,
  GenreRow,
  GenresForYouSection,
  GenresGrid,
} from '../discoveries/genre_views.tsx'
import { CollageMixRow, MixRow, MixTile } from '../discoveries/mix_views.tsx'
import {
  StationRow,
  StationSection,
  StationTile,
  TwoRowCategoryCarousel,
} from '../discoveries/station_views.tsx'
import { InboxMessageTile, InboxStatusIcon } from '../inbox.tsx'
import { RecentTile } from '../recent_tile.tsx'
import { ArtistShowsBrowser } from '../shows/artist_shows_browser.tsx'
import {
  FansAlsoListenedToShowsOnebox,
  LatestAndPopularLiveShowsOnebox,
  LiveShowSearchResults,
} from '../shows/live_show_sections.tsx'
import { albumIds, artistIds, recordings, Sample, sampleCore } from './artists.tsx'

// Changes the shared core itself, so whoever else uses it sees these values once this module is
// loaded. The flags object is replaced as a whole, not merged. The messaging manager is a real
// notifier, so views can listen to it, with both inbox states switched on.
Object.assign(sampleCore, {
  flags: { enableNugs: true },
  messagingManager: Object.assign(new ChangeNotifier(), { hasInboxMessages: true, hasUnreadMessages: true }),
})

/**
 * Jazz, at index 3, goes without an image, so the grid shows both cases. Names serve as React keys
 * and must stay distinct.
 */
const genres = ['Folk', 'Chamber Music of the Northern Lowlands', 'موسيقى شعبية', 'Jazz', 'Opera'].map(
  (name, index) => ({ name, imageUri: index === 3 ? undefined : `api:${index}` }),
)
const categories = ['Jazz', 'News and talk', 'Music of the coast', 'Classical'].map(name => ({
  name,
  categoryId: name,
}))
/**
 * The same categories with the image and the description spelled out as undefined.
 */
const categoryRecords = categories.map(category => ({
  ...category,
  imageUri: undefined,
  description: undefined,
}))
/**
 * The station's own fields come after the defaults. The second one names imageUri as undefined and
 * so loses 'api:1', while the third leaves the key out and keeps 'api:2'.
 */
const stations = [
  { name: 'Radio Lighthouse', location: 'Boulder', frequency: '88.5', band: 'FM', hasAdvertising: false },
  {
    name: 'The Long Ice, Songs for Winter Nights and Early Mornings',
    location: 'Lowlands',
    imageUri: undefined,
  },
  { name: 'إذاعة المنارة', frequency: '11', band: 'DAB' },
].map((station, index) => Station.parse({ stationId: `${index}`, imageUri: `api:${index}`, ...station }))

/**
 * The id also makes the photo uri, 'api:1' for mix '1'. The genre description stays undefined
 * because descriptionType says 'ArtistMix'.
 */
const mix = (mixId: string, artistName: string, touchstones: string[]): Mix => ({
  mixId,
  descriptionType: 'ArtistMix',
  artistMixDescription: { artistName, photoUri: `api:${mixId}`, avatarUri: undefined, touchstones },
  genreMixDescription: undefined,
})
/**
 * One with four touchstones and one with an empty list, so that rows and tiles are seen with and
 * without them.
 */
const mixes = [
  mix('1', 'Tilda Marrow', ['The Reed Cutters', 'Moss & Fern', 'Ida of the Long Ice', 'Oskar Fenn']),
  mix('2', 'Orchestra of the Northern Lowlands', []),
]

/**
 * Each genre is given a list of one artist, the one at its own index. Should there be fewer
 * artists than genres, slice yields an empty list for the rest instead of a list holding
 * undefined.
 */
const Genres = () => (
  <Sample>
    <Section title="Rows">
      {genres.slice(0, 3).map((genre, index) => (
        <GenreRow key={genre.name} genre={genre} showType={index === 0} />
      ))}
    </Section>
    <GenresForYouSection
      genres={genres.map(({ name }, index) => ({
        genre: name,
        localizedGenre: undefined,
        artists: artistIds.slice(index, index + 1),
      }))}
    />
    <GenresGrid genres={genres} />
    <GenreAlbumsInMyLibrary genre={genres[0]!} albums={albumIds.map(albumId => ({ albumId }))} />
  </Sample>
)

const Radio = () => (
  <Sample>
    <Section title="Rows and tiles">
      {stations.map(station => (
        <StationRow key={station.stationId} station={station} useFixedWidth={false} />
      ))}
      <View style={[wrapped, { alignItems: 'flex-start' }]}>
        {stations.map(station => (
          <StationTile key={station.stationId} station={station} />
        ))}
      </View>
    </Section>
    <StationSection stations={stations} title="Local stations" />
    <TwoRowCategoryCarousel categories={categoryRecords} parentId="all" />
    <CategoryGrid categories={categoryRecords} />
  </Sample>
)

/**
 * Both tiles of a mix end up in one flat list, so the mix id alone would repeat as a key. The
 * suffix tells them apart: '1 card' and '1 square'.
 */
const Mixes = () => (
  <Sample>
    <Section title="Mixes">
      {mixes.map(each => (
        <CollageMixRow key={each.mixId} mix={each} />
      ))}
      <MixRow mix={mixes[0]!} />
      <View style={[wrapped, { alignItems: 'flex-start' }]}>
        {mixes.flatMap(each => [
          <MixTile key={`${each.mixId} card`} mix={each} tileStyle="original" />,
          <MixTile key={`${each.mixId} square`} mix={each} tileStyle="tidal" />,
        ])}
      </View>
    </Section>
  </Sample>
)

/**
 * Made once for the module, so its state outlives the page. The three artist one-boxes share it
 * through Inherited; the new releases stand outside.
 */
const oneBoxes = new OneBoxCubit()
/**
 * The recordings are lists within a list; the one-boxes want a single list of objects with a
 * trackId.
 */
const tracks = recordings.flat().map(trackId => ({ trackId }))
const OneBoxes = () => (
  <Sample>
    <Inherited of={oneBoxCubitKey} value={oneBoxes}>
      <CollaboratorsOneBox data={{ artists: artistIds.slice(2, 4), tracks }} />
      <PerformingTheMusicOfOneBox data={{ artist: artistIds[0]!, tracks }} />
      <TopPerformersOneBox artistId={artistIds[0]!.artistId} performers={artistIds.slice(1, 4)} />
    </Inherited>
    <NewReleasesOneBox
      albums={albumIds.map(albumId => ({ albumId, review: undefined }))}
      superTitle="New releases for you"
      usesWideLayout
    />
  </Sample>
)

/**
 * Album ids serve as show ids here, so the shows draw on albums of the shared core. The latest and
 * the popular shows are the same three.
 */
const shows = albumIds.slice(0, 3).map(albumId => ({ albumId }))
const Shows = () => (
  <Sample>
    <LiveShowSearchResults
      results={{
        showVenues: ['The Old Granary', 'Hall of the Philharmonic Orchestra of the Lowlands'].map(
          (name, id) => ({
            id,
            name,
          }),
        ),
        showSongs: [{ title: 'Reed Song' }],
      }}
    />
    <LatestAndPopularLiveShowsOnebox
      data={{ latestShows: { shows }, popularShows: { shows } }}
      pageType="show"
      artistId="marrow"
    />
    <FansAlsoListenedToShowsOnebox shows={shows} />
  </Sample>
)

/**
 * Each year takes three albums: 1977 those at indexes 0 to 2, 1980 those at 3 to 5. The flags
 * describe a load that has finished, and the cast lets this partial object pass for the whole
 * state.
 */
const showBrowser = Object.assign(new ChangeNotifier(), {
  loading: false,
  hasLoaded: true,
  data: {
    groups: [1977, 1980].map((year, index) => ({
      year,
      items: albumIds
        .slice(3 * index, 3 * index + 3)
        .map(albumId => ({ albumId, sources: [], librarySources: [] })),
    })),
  },
}) as unknown as ShowBrowserState

/**
 * The fields replace defaults at the top level only. A message that passes a template must
 * therefore give all of it, as 'seen' does below. The fixed date keeps the page the same from run
 * to run.
 */
const message = (id: string, fields: Partial<Message>) =>
  new Message({
    id,
    userId: 'me',
    type: 'inbox',
    createdAt: new Date(0),
    template: {
      title: 'A winter of live shows',
      body: 'Twelve evenings from the Old Granary are in your library from today on.',
      ctaText: undefined,
      ctaUrl: undefined,
    },
    ...fields,
  })
/**
 * The first has neither a status nor a call to action, the second has both.
 */
const messages = [
  message('new', {}),
  message('seen', {
    status: 'seen',
    template: {
      title: 'Lumo has learned to sort',
      body: 'Albums can be sorted by title.',
      ctaText: 'Read more',
      ctaUrl: 'https://example.org',
    },
  }),
]

/**
 * The id is the JSON of the fields, for example {"artist":{"artistId":"marrow"}}. Home uses it as
 * the React key, so two entries with equal fields would clash.
 */
const recent = (fields: object) =>
  Recent.parse({ recentId: JSON.stringify(fields), time: '', type: 'play', count: 1, ...fields })
/**
 * One entry for each kind of thing: track, album, artist, genre and station. The genre and the
 * station are the very objects used on their own pages.
 */
const recents = [
  recent({ track: { trackId: recordings[0]![0] } }),
  recent({ album: { albumId: 'album 1' } }),
  recent({ artist: { artistId: 'marrow' } }),
  recent({ genre: genres[0] }),
  recent({ station: stations[0] }),
]

/**
 * The callbacks of the messages do nothing and the list is constant, so closing a message does not
 * take it out of the list.
 */
const Home = () => (
  <Sample>
    <Section title="Recent activity">
      <View style={[wrapped, { alignItems: 'flex-start' }]}>
        {recents.map(each => (
          <RecentTile key={each.recentId} recent={each} size={150} tileContext="added" />
        ))}
      </View>
    </Section>
    <Section title="Messages">
      <InboxStatusIcon />
      {messages.map(each => (
        <InboxMessageTile
          key={each.id}
          message={each}
          onClosed={() => {}}
          onAction={() => {}}
          padding={{ paddingBottom: 24 }}
        />
      ))}
    </Section>
  </Sample>
)

/** What pages offer besides the library. */
export const discoveryPages: GalleryPage[] = [
  ...routedPages('genres of music', () => <Genres />),
  ...routedPages('radio stations', () => <Radio />),
  ...routedPages('mixes', () => <Mixes />),
  ...routedPages('artists in one-boxes', () => <OneBoxes />),
  ...routedPages('sections with live shows', () => <Shows />),
  ...routedPages('all shows of an artist', () => (
    <Sample>
      <ArtistShowsBrowser state={showBrowser} artistId="marrow" />
    </Sample>
  )),
  ...routedPages('recent activity and messages', () => <Home />),
]

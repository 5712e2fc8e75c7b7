/*
 * Renders service pages in the gallery with names that are long, right to left or hold an emoji,
 * and without a server. While the module loads, it stores sample objects in one core, then
 * replaces methods of that core's api by ones that stream the parts found in `answers`. A page
 * that calls such a method through the core gets its parts as if from the network. The pages share
 * this core, so what one of them changes in it stays for the others.
 */
import type { ReactNode } from 'react'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Station } from '#src/records/live_radio.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { DailyPicksBox } from '#src/server_answers/sections/home_sections.ts'
import { DailyPicksPage } from '#src/ui/home/daily_picks/daily_picks_page.tsx'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { InfluencesPage } from '#src/ui/object_pages/artists/influences_page.tsx'
import { MixDetailPage } from '#src/ui/object_pages/mixes/mix_page.tsx'
import { EditorialPlaylistPage } from '#src/ui/object_pages/playlists/playlist_page.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { LiveRadioPage } from '#src/ui/radio/radio_pages.tsx'
import { StationPage } from '#src/ui/radio/station_page.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'

const core = new SampleCore()
const names = [
  'Tilda Marrow',
  'The Philharmonic Orchestra and Choir of the Northern Lowlands',
  'تيلدا مارو',
  'Night Bus 🚌 to Everywhere',
  'Donaudampfschifffahrtsgesellschaftskapelle',
]
/**
 * The index ties the lists together: `names[1]`, the orchestra, is artist `49:1:1`, track `46:1:1`
 * and album `47:1:1`. A name added above gets its three objects by itself.
 */
const artistIds = names.map((_, index) => `49:1:${index}`)
const trackIds = names.map((_, index) => `46:1:${index}`)
const albumIds = names.map((_, index) => `47:1:${index}`)
// `void` drops the promises, so loading the module doesn't wait for the stores.
for (const [index, name] of names.entries()) {
  void core.objects.storeObject('artist', ArtistMetadata.parse({ artistId: artistIds[index], name }))
  void core.objects.storeObject('track', trackMetadata(trackIds[index]!, { title: name, lengthSeconds: 240 }))
  void core.objects.storeObject('album', albumMetadata(albumIds[index]!, { title: name, albumArtist: name }))
}

/**
 * The index spreads the cases: even ones have a location, and advertising starts at index 2. So
 * `stations[1]`, which the station page shows, has neither. The name is also the id, so a repeated
 * name would give two stations one id.
 */
const stations = names.map((name, index) => ({
  stationId: name,
  name,
  location: index % 2 === 0 ? 'Llanfairpwllgwyngyll' : null,
  frequency: '98.4',
  band: 'FM',
  hasAdvertising: index > 1,
}))
const categories = ['News & Talk', 'Music of the Northern Lowlands', 'موسيقى'].map(name => ({
  categoryId: name,
  name,
}))
/**
 * The space at the end keeps the sentences apart when `repeat` joins them.
 */
const words =
  'In the mornings there are the weather, the ferries and whatever the night has left on the turntable. '
const mix = {
  mixId: 'mix',
  descriptionType: 'ArtistMix',
  artistMixDescription: { artistName: names[1], touchstones: names },
}
const items = trackIds.map(trackId => ({ playlistItemId: trackId, trackId }))

/** What the server says of each page. */
const answers: Record<string, Record<string, object>> = {
  getMixPage: {
    'mix.info': { mix },
    'mix.items': { items: [{ tracks: trackIds.map(trackId => ({ trackId })) }] },
  },
  getTarnEditorialPlaylistPage: {
    'playlist.items': { items },
    'playlist.info': {
      playlist: { playlistId: 'p', name: '', lengthSeconds: 4500 },
      description: words.repeat(3),
      externalLink: 'https://playlists.example',
      genres: ['Jazz', 'Music for the very last bus home'],
    },
  },
  getStationPage: {
    'station.info': {
      station: stations[1]!,
      website: `https://radio.example/${'northern-lowlands/'.repeat(6)}`,
      keywords: ['choirs', 'ferries', 'weather', ...names],
      description: words.repeat(6),
      categories,
      streams: ['Flac', 'Ogg Vorbis, for slow lines'].map((format, index) => ({
        streamId: format,
        format,
        uri: `https://radio.example/${'northern-lowlands/'.repeat(6)}${index}`,
        isAvailable: true,
        isDefault: index === 0,
      })),
    },
  },
  getLiveRadioPage: {
    'liveradio.recently_played': { stations: stations.slice(1, 2) },
    'liveradio.local_stations': { stations },
    'liveradio.categories': { categories },
    'liveradio.popular_stations': { stations },
    'liveradio.languages': { languages: ['English', 'العربية'] },
  },
}
/**
 * The keys of `answers` become method names of the api, so they must match what the pages call.
 */
const calls = Object.entries(answers).map(([call, parts]) => {
  const open = () => {
    const page = new TestPage()
    const stream = page.open()
    // The parts go out in a microtask, once `open` has returned its stream, so the caller is
    // handed the stream before the first part is sent.
    queueMicrotask(() => {
      // `mix.info` is sent as `page.mix.info`. The parts go in the order in which the table lists
      // them, and the page ends after the last.
      for (const [name, data] of Object.entries(parts)) page.send(partOf(`page.${name}`, data))
      page.end()
    })
    return stream
  }
  return [call, open]
})
Object.assign(core.api, Object.fromEntries(calls), { transformImageUri: () => undefined })
// Later sources win in `Object.assign`, so `isOnline` is true whatever the test core says.
Object.assign(core.connectivity, new TestPageCore().connectivity, { isOnline: true })
Object.assign(core, { preventSync: () => {}, sync: async () => {}, flags: {} })

/**
 * The element in `view` is made as the module loads, but its component runs when the gallery
 * renders it. By then the core's methods have been replaced.
 */
const page = (name: string, view: ReactNode) =>
  routedPages(`${name} with long names`, () => (
    <TabletLayoutsScope>
      <SampleCoreScope core={core}>
        <View style={{ height: 760 }}>{view}</View>
      </SampleCoreScope>
    </TabletLayoutsScope>
  ))

/**
 * The id `p` is also the one in the `playlist.info` answer, so both describe one playlist.
 */
const playlist = new PlaylistData({ playlistId: 'p', name: names[1]!, curatedBy: names[4], type: 'tidal' })
/**
 * Each type starts one artist later: `Followed` has five, `Influenced` four, `CollaboratorWith`
 * three and `Founder` two, 14 entries in all. The last artist thus has all four types and the
 * first just one.
 */
const relationships = ['Followed', 'Influenced', 'CollaboratorWith', 'Founder'].flatMap((type, index) =>
  artistIds.slice(index).map(artistId => ({ artistId, type })),
)
/**
 * The same object is passed both as a box and as the selected box, so the two are identical by
 * reference.
 */
const pick = DailyPicksBox.parse({ reason: words, albums: albumIds.map(albumId => ({ albumId })) })

/** What comes from services is named by others, at any length and in any script. */
export const serviceThingPages: GalleryPage[] = [
  ...page('mix', <MixDetailPage mixId="mix" info={{ title: names[1] }} />),
  ...page('streamed playlist', <EditorialPlaylistPage data={playlist} />),
  ...page('station', <StationPage station={Station.parse(stations[1])} />),
  ...page('live radio', <LiveRadioPage />),
  ...page(
    'daily picks',
    <DailyPicksPage boxes={[pick]} treatments={['mosaic']} selectedBox={pick} date="2026-01-02" />,
  ),
  ...page(
    'influences',
    <InfluencesPage artistId={artistIds[1]!} data={{ artistName: names[1], relationships }} />,
  ),
]

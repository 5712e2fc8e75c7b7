/*
 * Ties together three ways of naming a page: the short target type used in code, the route name
 * used by the navigator and the kind of a library object. The table of route names is the source;
 * the type and the reverse lookup are derived from it, so a new page is added there alone. Objects
 * reach a target through a second table, and a target reaches its route through the first.
 */
import type { ModelObject } from '#src/library/objects/model_object.ts'
import type { ModelObjectType } from '#src/records/model_object_type.ts'

/** Every page that is opened by name, with the name of its route. */
export const routeNames = {
  settings: '/settings',
  languageLocalizationPreferences: '/languageLocalizationPreferences',
  contentLocalizationPreferences: '/contentLocalizationPreferences',
  album: '/albumDetails',
  show: '/showDetails',
  artist: '/artistDetails',
  genre: '/genreDetails',
  composition: '/compositionDetails',
  playlist: '/playlistDetails',
  editorialPlaylist: '/editorialPlaylist',
  viewAllEditorialPlaylists: '/viewAllEditorialPlaylists',
  viewAllPlaylists: '/viewAllPlaylists',
  station: '/liveRadioDetails',
  tag: '/tagDetails',
  allAlbums: '/viewAllAlbums',
  allShows: '/viewAllShows',
  allShowsSearchResults: '/viewAllShowsSearchResults',
  allArtists: '/viewAllArtists',
  allNugsArtists: '/viewAllNugsArtists',
  allTracks: '/viewAllTracks',
  allCompositions: '/viewAllCompositions',
  allRecentActivity: '/viewAllRecentActivity',
  allListenLaterItems: '/viewAllListenLaterItems',
  stationBrowser: '/stationBrowser',
  stationCategoryBrowser: '/stationCategoryBrowser',
  viewAllStationCategories: '/viewAllStationCategories',
  viewAllStations: '/viewAllStations',
  albumBrowser: '/albumBrowser',
  artistBrowser: '/artistBrowser',
  trackBrowser: '/trackBrowser',
  composerBrowser: '/composerBrowser',
  compositionBrowser: '/compositionBrowser',
  genreBrowser: '/genreBrowser',
  libraryStationBrowser: '/libraryStationBrowser',
  playlistBrowser: '/playlistBrowser',
  tagBrowser: '/tagBrowser',
  downloadBrowser: '/downloadBrowser',
  mix: '/mixDetails',
  influences: '/influencesDetail',
  messages: '/messages',
  smartDownloadSettings: '/smartDownloadSettings',
  folderBrowser: '/folderBrowser',
  folderDetails: '/folderDetails',
  qobuzLandingPage: '/qobuzLandingPage',
  tidalLandingPage: '/tidalLandingPage',
  tidalLandingGenrePage: '/tidalLandingGenrePage',
  tidalLandingMoodPage: '/tidalLandingMoodPage',
  viewAllMixes: '/viewAllMixes',
  viewAllStreamingAlbums: '/viewAllStreamingAlbums',
  viewAllStreamingTracks: '/viewAllStreamingTracks',
  viewAllStreamingPlaylists: '/viewAllStreamingPlaylists',
  viewAllStreamingArtists: '/viewAllStreamingArtists',
  kkboxLandingPage: '/kkboxLandingPage',
  nugsLandingPage: '/nugsLandingPage',
} as const

/**
 * Shares its name with the constant below: one is the type, the other holds the conversions, and a
 * single import brings both.
 */
export type NavigationItemTargetType = keyof typeof routeNames

/**
 * The reverse of the table, built once on loading. It relies on the route names being distinct,
 * for of two equal ones the later would win. `Object.entries` widens the keys to strings, hence
 * the cast back.
 */
const byRouteName = new Map(
  Object.entries(routeNames).map(([type, name]) => [name as string, type as NavigationItemTargetType]),
)

/**
 * The record must name each kind of object, so a new kind won't compile until its page, or
 * undefined, is decided here. Both kinds of folder share a page, and so do both kinds of mix.
 */
const pageOf: Readonly<Record<ModelObjectType, NavigationItemTargetType | undefined>> = {
  album: 'album',
  track: undefined,
  artist: 'artist',
  composition: 'composition',
  tag: 'tag',
  genre: 'genre',
  station: 'station',
  playlist: 'playlist',
  playlistFolder: 'folderDetails',
  folder: 'folderDetails',
  playableMix: 'mix',
  mix: 'mix',
}

/**
 * For example, '/albumDetails' gives 'album', while '/home' gives undefined because the first
 * pages of the tabs aren't in the table.
 */
export const NavigationItemTargetType = {
  /** None for a name that no route has. */
  fromString: (routeName: string): NavigationItemTargetType | undefined => byRouteName.get(routeName),

  /** The page that shows the object; tracks have none. */
  fromCoreObject(
    object: Pick<ModelObject, 'objectType'> & { readonly isLiveShow?: boolean },
  ): NavigationItemTargetType | undefined {
    // The flag goes before the kind: an album with `isLiveShow` set opens as 'show', one without
    // it as 'album'.
    return object.isLiveShow ? 'show' : pageOf[object.objectType]
  },
}

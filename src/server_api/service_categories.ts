// The sections of the streaming services' pages of which there is more to see, with the words that the server has for
// them.

export const tidalAlbumsCategories = {
  suggestedNew: 'suggestedNewAlbums',
  staffPicks: 'staffPicksAlbums',
  rising: 'risingAlbums',
  top: 'topAlbums',
  favorites: 'favoriteAlbums',
} as const
export type TidalAlbumsCategory = keyof typeof tidalAlbumsCategories

export const tidalTracksCategories = {
  recommendedNew: 'recommendedNewTracks',
  staffPicks: 'staffPicksTracks',
  rising: 'risingTracks',
  top: 'topTracks',
  favorites: 'favoriteTracks',
} as const
export type TidalTracksCategory = keyof typeof tidalTracksCategories

export const tidalPlaylistsCategories = {
  newPlaylists: 'new',
  staffPicks: 'staffPicks',
  popular: 'popular',
  essential: 'essentials',
  justUpdated: 'justUpdated',
  hiresHeadphone: 'hiresHeadphone',
} as const
export type TidalPlaylistsCategory = keyof typeof tidalPlaylistsCategories

// For these the server has the same words.

export type TidalMixesCategory = 'mixesForYou' | 'historyMixes'

export type QobuzAlbumsCategory =
  | 'grandSelection'
  | 'stillTrending'
  | 'pressAwards'
  | 'topAlbums'
  | 'idealDiscography'
  | 'qobuzissimes'
  | 'favoriteAlbums'

export type QobuzPlaylistsCategory =
  | 'newReleases'
  | 'focus'
  | 'listeningWith'
  | 'labelStories'
  | 'moods'
  | 'qobuzArtists'
  | 'eventsAndMedia'
  | 'hifiPartners'
  | 'myPlaylists'

export type KKBoxPlaylistsCategory =
  | 'becauseYouListened'
  | 'dailyPicks'
  | 'newHits'
  | 'sessions'
  | 'featured'
  | 'genre'
  | 'mood'
  | 'favoritePlaylists'

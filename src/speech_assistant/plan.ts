/** What a request asks for. */
export type Plan =
  /** What the assistant let the user choose from what was found before. */
  | 'chosen'
  /** What was playing. */
  | 'resume'
  /** Whatever the server finds by what was named. */
  | 'search'
  | 'playlist'
  | 'shuffleDownloads'
  | 'shuffleMyLibrary'
  | 'libraryFavorites'
  | 'libraryHiRes'
  | 'libraryAlbumsOfKind'
  | 'libraryMostPlayed'
  | 'recentlyAdded'
  | 'somethingNew'
  | 'dailyPicks'
  | 'randomAlbum'
  | 'moreLikeNowPlaying'
  /** Nothing that could be served. */
  | 'error'

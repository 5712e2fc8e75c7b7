import { ChangeNotifier } from '#common/change_notifier.ts'

// Which objects to ask the server for, and in which order. Whoever changes a spec tells its listeners.

export type AlbumOrdering = 'popularity' | 'releaseDate' | 'originalReleaseDate' | 'title'

export type TrackOrdering =
  | 'popularity'
  | 'releaseDate'
  | 'originalReleaseDate'
  /** Of the recording. */
  | 'date'
  | 'albumTitle'
  | 'title'

export type CompositionOrdering = 'popularity' | 'compositionDate' | 'title' | 'catalogNumber'

export class AlbumBrowserSpec extends ChangeNotifier {
  ordering: AlbumOrdering = 'popularity'
  ascending = false
}

export class TrackBrowserSpec extends ChangeNotifier {
  ordering: TrackOrdering = 'popularity'
  ascending = false
  /** Complete recordings alone. */
  requireIsComplete = false
}

export class CompositionBrowserSpec extends ChangeNotifier {
  ordering: CompositionOrdering = 'popularity'
  ascending = false
  catalogNumberingSystem: string | undefined
}

/*
 * Stands in for the application behind the car's screens, with fixed and predictable data held in
 * memory. Two small builders make the media items that nearly every answer consists of, numbered
 * from 1. Tests drive it from outside: they push into the subjects to announce changes, and read
 * what the player has recorded. The setters of the player go through one method that replaces the
 * snapshot and then announces it, while the connection is one subject shared by its stream and its
 * current value.
 */
import { BehaviorSubject, Subject } from 'rxjs'
import { delay } from '#common/clock.ts'
import type { PlayTarget, RepeatMode } from '#platform/car/carplay_api.ts'
import type { CarConnection } from '../../connection.ts'
import type {
  BrowseSource,
  CarPlaySources,
  DownloadsSource,
  LibraryChange,
  LibrarySource,
  MediaItem,
  QueueSnapshot,
  TransportSnapshot,
  TransportSource,
} from '../facades.ts'

/**
 * The changes are spread last and win over every default, but the title is built from the
 * arguments: a changed id doesn't alter it.
 */
export const item = (kind: MediaItem['kind'], id: string, changes: Partial<MediaItem> = {}): MediaItem => ({
  kind,
  id,
  title: `${kind} ${id}`,
  isPlayable: true,
  isDownloaded: false,
  isExplicit: false,
  ...changes,
})
/**
 * Ids count from 1, so a count of 3 gives '1', '2' and '3', and a count of 0 gives an empty list.
 */
export const items = (kind: MediaItem['kind'], count: number): readonly MediaItem[] =>
  Array.from({ length: count }, (_, number) => item(kind, `${number + 1}`))

/** Plays the first of two tracks, and does at once what it is asked. */
class TestPlayer implements TransportSource {
  current: TransportSnapshot = {
    shuffleMode: 'off',
    repeatMode: 'off',
    favorite: 'unavailable',
    radioMode: 'off',
    hasQueue: true,
    albumLink: { id: '7', name: 'Blue' },
  }
  readonly changes = new Subject<void>()
  readonly queueChanges = new Subject<void>()
  readonly playbackErrors = new Subject<string>()
  readonly played: PlayTarget[] = []
  /** How long it takes until something plays, in milliseconds. */
  playsAfter = 0
  hasResumed = false

  /**
   * Track 1 is current and track 2 is the only upcoming one, under the id 'entry 2'. The limit
   * applies to the upcoming part alone: with 0, track 1 is still there.
   */
  async queue(limit: number): Promise<QueueSnapshot> {
    const [current, ...next] = items('track', 2)
    const upcoming = next.map(track => ({ transportItemId: `entry ${track.id}`, track }))
    return { current, upcoming: upcoming.slice(0, limit) }
  }

  async play(target: PlayTarget, signal: AbortSignal): Promise<void> {
    if (this.playsAfter > 0) await delay(this.playsAfter)
    // Checked after the delay, so a request aborted while it waits isn't recorded. It still
    // resolves without an error, and the abort doesn't shorten the wait.
    if (!signal.aborted) this.played.push(target)
  }
  resume(): void {
    this.hasResumed = true
  }
  setShuffle(isOn: boolean): void {
    this.change({ shuffleMode: isOn ? 'on' : 'off' })
  }
  setRepeatMode(repeatMode: RepeatMode): void {
    this.change({ repeatMode })
  }
  setFavorite(isFavorite: boolean): void {
    this.change({ favorite: isFavorite ? 'favorite' : 'notFavorite' })
  }
  setRadio(isOn: boolean): void {
    this.change({ radioMode: isOn ? 'on' : 'off' })
  }

  /**
   * The snapshot is replaced before the news goes out, so a listener that reads it at once sees
   * the new state. Snapshots handed out earlier stay as they were, and queueChanges isn't
   * triggered.
   */
  change(changes: Partial<TransportSnapshot>): void {
    this.current = { ...this.current, ...changes }
    this.changes.next()
  }
}

/** An application with two things of each kind, or as many as it is asked for; the album 2 is on the phone. */
export class TestSources implements CarPlaySources {
  readonly connection = new BehaviorSubject<CarConnection>('online')
  readonly connections = {
    changes: this.connection,
    isLoading: false,
    // Reads the subject's latest value through this object, so a test only has to call next on the
    // connection to change both.
    get current(): CarConnection {
      return this.changes.value
    },
  }

  readonly library: LibrarySource & { readonly changes: Subject<LibraryChange> } = {
    hasLibraryAlbums: async () => true,
    hasLibraryArtists: async () => true,
    hasPlaylists: async () => true,
    listing: async (kind, limit) => ({ items: items(kind, Math.min(limit, 2)) }),
    // The one item has the offset itself as its id: offset 40 gives '40', which shows which part
    // was asked for.
    section: async (kind, { offset }) => ({ items: [item(kind, `${offset}`)] }),
    downloaded: async kind => [item(kind, '2')],
    albumDetail: async id => ({
      title: `album ${id}`,
      performances: [{ kind: 'disc', title: 'Live', tracks: items('track', 2) }],
    }),
    playlistDetail: async (id, limit) => ({
      title: `playlist ${id}`,
      tracks: items('track', Math.min(limit, 2)),
    }),
    changes: new Subject<LibraryChange>(),
  }

  readonly browse: BrowseSource & { readonly changes: Subject<void> } = {
    // As many as asked for, without the cap of two that the library's listing has.
    recentlyAdded: async count => items('album', count),
    recentlyPlayed: async count => items('playlist', count),
    listenLater: async () => [item('artist', '1'), item('album', '1'), item('track', '1')],
    dailyMixes: async () => items('mix', 1),
    newReleases: async () => items('album', 1),
    playlistsByTarn: async () => items('tarnPlaylist', 9),
    continueListening: () => undefined,
    showListenLaterOnHome: true,
    changes: new Subject<void>(),
    searchGenres: async () => items('genre', 2),
    // The first popular track can't be played and has the id '0', so the playable ones, '1' to
    // '3', begin at the second place.
    artistPage: async id => ({
      name: `artist ${id}`,
      canPlay: true,
      popularTracks: [item('track', '0', { isPlayable: false }), ...items('track', 3)],
      libraryAlbums: items('album', 1),
      recommendedAlbums: [],
    }),
    genrePage: async name => ({ name, libraryAlbums: items('album', 30), recommendedAlbums: [] }),
    mixDetail: async id => ({ title: `mix ${id}`, tracks: items('track', 2) }),
    tarnPlaylistDetail: async id => ({ title: `playlist ${id}`, tracks: [] }),
  }

  readonly downloads: DownloadsSource & { readonly changes: Subject<void> } = {
    completedDownloads: async () => [item('album', '2')],
    hasDownloadedAlbums: async () => true,
    hasDownloadedPlaylists: async () => false,
    // Agrees with the other answers about downloads, where '2' is the id on the phone: of '1', '2'
    // and '3' only '2' is left.
    fullyOfflineAmong: async ids => new Set(ids.filter(id => id === '2')),
    changes: new Subject<void>(),
  }

  readonly transport = new TestPlayer()
}

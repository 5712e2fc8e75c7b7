import { di } from '#common/service_locator.ts'
import { FeatureFlags } from '#src/bits/feature_flags.ts'
import { answered } from '#src/connectivity/services/api_response.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { mixImageUri, mixTitle } from '#src/library/display/mix_texts.ts'
import { artistSummaryString } from '#src/library/display/track_texts.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { PlayableGenre } from '#src/library/objects/playable_genre.ts'
import { PlayableMix } from '#src/library/objects/playable_mix.ts'
import { PlayableStation } from '#src/library/objects/playable_station.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playable } from '#src/library/play_requests/playable.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { StationInfo } from '#src/records/live_radio.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { ModelObjectType } from '#src/records/model_object_type.ts'
import type { PlayAction } from '#src/records/play_action.ts'

/** What there is to find, to show and to play, by the words for its kinds. */
export interface LibraryThings {
  album: Album
  artist: Artist
  track: Track
  composition: Composition
  playlist: Playlist
  /** A playlist that the maker's editors have made. The library doesn't keep it. */
  tarnPlaylist: Playlist
  genre: Genre
  mix: Mix
  station: StationInfo
}
/** Tags and folders only hold them; a `playableMix` is a mix with its `Core`. */
export type LibraryKind =
  Exclude<ModelObjectType, 'tag' | 'folder' | 'playlistFolder' | 'playableMix'> | 'tarnPlaylist'

export interface KindOfThing<Thing> {
  /** By its id, which for a genre is its name. None when there is no such thing. */
  find(core: ObjectCore, id: string): Thing | undefined | Promise<Thing | undefined>
  id(thing: Thing): string
  title(thing: Thing): string
  /** Whose it is. */
  subtitle?(thing: Thing): string
  /** The address of its picture on the server. */
  imageUri(thing: Thing): string | undefined
  /** Under whose name tracks are played. */
  playable?(thing: Thing, core: ObjectCore): Playable
  tracks?(thing: Thing, core: ObjectCore): Promise<readonly Track[]>
  /** Its tracks where they may be so many that music can't wait until all have been read; empty where they aren't known. */
  lines?(thing: Thing): readonly PlaylistItem[]
  /** Plays more than a list of tracks, and only now. */
  radio?(thing: Thing, core: ObjectCore, action: PlayAction): void
}

const itself = <Thing>(thing: Thing): Thing => thing
const objectIdOf = ({ objectId }: { readonly objectId: string }) => objectId

const playlist = {
  id: objectIdOf,
  title: ({ name }: Playlist) => name,
  imageUri: ({ data }: Playlist) =>
    (FeatureFlags.enablePlaylistCoverImages ? data.coverImageUri : undefined) ?? data.imageUris[0],
  playable: itself<Playlist>,
  tracks: (list: Playlist) => list.getTracks(),
}

/** All that is said of each kind. Who shows, opens or plays things asks here, and nowhere lists the kinds again. */
export const libraryKinds: { readonly [Kind in LibraryKind]: KindOfThing<LibraryThings[Kind]> } = {
  album: {
    find: (core, id) => core.objects.readObject('album', id, { fetchOnDemand: true }),
    id: objectIdOf,
    title: ({ title }) => title,
    subtitle: ({ albumArtist }) => albumArtist,
    imageUri: ({ imageUri }) => imageUri,
    playable: itself,
    tracks: album => album.getTracks({ useCacheAsFallback: true }),
    radio: album => album.startRadio(),
  },

  artist: {
    find: (core, id) => core.objects.readObject('artist', id, { fetchOnDemand: true }),
    id: objectIdOf,
    title: ({ localizedName }) => localizedName,
    imageUri: ({ state }) => state.avatarUri ?? state.photoUri,
    playable: itself,
    radio: (artist, _, action) => (action === 'startRadio' ? artist.startRadio() : artist.playArtist()),
  },

  track: {
    find: (core, id) => core.objects.readObject('track', id, { fetchOnDemand: true }),
    id: objectIdOf,
    title: ({ state }) => state.title,
    subtitle: ({ state }) => artistSummaryString(state),
    imageUri: ({ state }) => state.album.imageUri,
    playable: itself,
    tracks: async track => [track],
    radio: track => track.startRadio(),
  },

  composition: {
    find: (core, id) => core.objects.readObject('composition', id, { fetchOnDemand: true }),
    id: objectIdOf,
    title: ({ state }) => state.title,
    imageUri: ({ state }) => state.imageUri,
  },

  playlist: {
    ...playlist,
    find: ({ playlistManager }, id) => playlistManager.getPlaylist(id),
    lines: ({ items }) => items,
  },

  tarnPlaylist: {
    ...playlist,
    // Its name and pictures are only known to who has its page.
    find: ({ playlistManager }, playlistId) =>
      playlistManager.getOrCreatePlaylist(new PlaylistData({ playlistId, name: '', type: 'tarnEditorial' })),
  },

  genre: {
    find: (_, name) => ({ name }),
    id: ({ name }) => name,
    title: ({ name, localizedName }) => localizedName ?? name,
    imageUri: ({ imageUri }) => imageUri,
    radio: (genre, core) => new PlayableGenre(core, genre).startRadio(),
  },

  mix: {
    // The id is enough to play it.
    find: (_, mixId) => ({ mixId, descriptionType: 'GenreMix' }),
    id: ({ mixId }) => mixId,
    title: mix => mixTitle(mix) ?? '',
    imageUri: mix => mixImageUri(mix, { preferAvatar: true }),
    playable: (mix, core) => new PlayableMix(core, mix),
    tracks: ({ mixId }, { api }) =>
      answered(api.getMixTracks(mixId, di.get(PreferencesManager).browseSettings)),
  },

  station: {
    find: ({ api }, id) => answered(api.getStationInfo(id)),
    id: ({ station }) => station.stationId,
    title: ({ station }) => station.name,
    imageUri: ({ station }) => station.imageUri,
    radio: (info, core) => new PlayableStation(core, info).startLiveRadio(info),
  },
}

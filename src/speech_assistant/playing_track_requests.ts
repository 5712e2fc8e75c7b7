/*
 * Acts on the playing track when the user likes it, dislikes it or wants it added somewhere. Each
 * request looks the track up afresh, checks whether the change is possible, makes it and answers
 * through done or refuse, which log the reason and give true or false. What was already as wanted
 * counts as done. Albums are read with a time limit, so a slow one is refused like a missing one.
 */
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { contentSourceOf } from '#src/records/content_source.ts'
import { PlayListSelector } from './playlist_selector.ts'
import { playingTrackOf, type SpeechCore } from './speech_core.ts'
import { voiceLog } from './voice_log.ts'
import { VoiceWaitBudget } from './voice_wait_budget.ts'

/** In milliseconds. */
const albumPatience = 6000

/** What people say of the track that plays: "I like this", "add this to …". Each tells whether it was done. */
export class PlayingTrackRequests {
  readonly #core: SpeechCore

  constructor(core: SpeechCore) {
    this.#core = core
  }

  async addToLibrary(): Promise<boolean> {
    const track = this.#track
    if (!track) return refuse('add to library, and nothing is playing')
    const album = await this.#albumOf(track)
    if (!album) return refuse(`add to library: album ${track.state.album.albumId} cannot be read`)
    if (album.isInLibrary) return done(`add to library: ${album.title} is already there`)
    album.addToLibrary()
    return done(`add to library: ${album.title}`)
  }

  async addToPlaylist(spokenName: string): Promise<boolean> {
    const track = this.#track
    // A distance of 0 lets no similar name through, since a wrong guess would change another
    // playlist.
    const playlist = new PlayListSelector(this.#core).lookupPlaylist(spokenName, { maxDistance: 0 })
    if (!track || !playlist) return refuse('add to playlist: nothing playing or no playlist')
    const { items, name } = playlist
    if (!this.#canTake(playlist, track)) return refuse(`add to playlist: ${name} cannot take a voice add`)
    if (items.some(({ trackId }) => trackId === track.id)) return done(`add to playlist: already in ${name}`)
    // The call isn't awaited, so true means that the track was handed over, not that it has been
    // stored.
    this.#core.playlistManager.addToPlaylist(contentSourceOf(track), playlist, [track.id])
    return done(`add to playlist ${name}: ${track.state.title}`)
  }

  /** There is no time to look for the track in the catalogue of a playlist's own service. */
  #canTake(playlist: Playlist, track: Track): boolean {
    // An unknown canEdit counts as no.
    if (playlist.data.canEdit !== true) return false
    const source = contentSourceOf(track)
    // A streaming playlist takes only tracks of its own source.
    if (playlist.isStreamingPlaylist && contentSourceOf(playlist) !== source) return false
    const folder = this.#core.playlistManager.folderOf(playlist)
    // Where the playlist has a folder, that decides whether the track would first have to be
    // matched. Without one, only a playlist that isn't a streaming one can take it.
    return folder ? !folder.needsMatchingFor(source) : !playlist.isStreamingPlaylist
  }

  async updateAffinity(affinity: string): Promise<boolean> {
    const track = this.#track
    if (!track) return refuse(`${affinity}, and nothing is playing`)
    const { album, title } = track.state
    if (affinity === 'dislike') {
      // A dislike only skips ahead and stores nothing about the track. The title was read before,
      // so the log names the track that was skipped.
      this.#core.transport.next()
      return done(`dislike: ${title}`)
    }
    if (affinity !== 'like' && affinity !== 'likeAlbum')
      return refuse(`${affinity}: nobody knows what that is`)
    // The playing track is at hand, but its album has to be read first, because the track's state
    // doesn't give the album object that is marked.
    const liked = affinity === 'like' ? track : await this.#albumOf(track)
    // Only what is in the library can be a favourite.
    const what = affinity === 'like' ? 'like, and the playing track' : `like album: ${album.albumId}`
    // An album that didn't load in time is undefined and ends here as well, with the same message.
    if (!liked?.isInLibrary) return refuse(`${what} is not in the library`)
    if (!liked.isFavorite) liked.markAsFavorite()
    return done(`${affinity}: ${title}`)
  }

  get #track(): Track | undefined {
    return playingTrackOf(this.#core)
  }

  async #albumOf({ state }: Track): Promise<Album | undefined> {
    const { albumId } = state.album
    const read = () => this.#core.objects.readObject('album', albumId, { fetchOnDemand: true })
    // Each read gets a budget of its own, so an earlier request can't have used up its time. After
    // 6000 ms the callers see undefined and refuse.
    return new VoiceWaitBudget().waitFor(`Siri: album ${albumId} did not load in time`, read, albumPatience)
  }
}

function done(what: string): true {
  voiceLog.info(`Siri ${what}`)
  return true
}

function refuse(what: string): false {
  voiceLog.warning(`Siri ${what}`)
  return false
}

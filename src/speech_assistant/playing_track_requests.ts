import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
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
    const album = await this.#album()
    if (!album) return refuse('add to library', 'nothing plays, or its album can’t be read')
    if (!album.isInLibrary) album.addToLibrary()
    return done(`add to library: ${album.title}`)
  }

  async addToPlaylist(spokenName: string): Promise<boolean> {
    const track = this.#track
    const playlist = new PlayListSelector(this.#core).lookupPlaylist(spokenName, 'partly')
    const what = `add to playlist '${spokenName}'`
    if (!track || !playlist) return refuse(what, track ? 'there is no such playlist' : 'nothing plays')
    if (!this.#canTake(playlist, track)) return refuse(what, `${playlist.name} can’t take it`)
    if (!playlist.items.some(({ trackId }) => trackId === track.id))
      this.#core.playlistManager.addToPlaylist(contentSourceOf(track), playlist, [track.id])
    return done(`${what}: ${track.state.title}`)
  }

  /** There is no time to look for the track in the catalogue of a playlist's own service. */
  #canTake(playlist: Playlist, track: Track): boolean {
    if (playlist.data.canEdit !== true) return false
    const source = contentSourceOf(track)
    if (playlist.isStreamingPlaylist && contentSourceOf(playlist) !== source) return false
    const folderId = playlist.parentId ?? PlaylistFolder.findRootFolderId(this.#core)
    const folder = folderId === undefined ? undefined : this.#core.playlistManager.getPlaylistFolder(folderId)
    // There are servers without folders, and another phone may have deleted this one.
    return folder ? !folder.needsMatchingFor(source) : !playlist.isStreamingPlaylist
  }

  async updateAffinity(affinity: string): Promise<boolean> {
    const track = this.#track
    if (!track) return refuse(affinity, 'nothing plays')
    if (affinity === 'dislike') {
      this.#core.transport.next()
      return done(`dislike: ${track.state.title}`)
    }
    if (affinity !== 'like' && affinity !== 'likeAlbum') return refuse(affinity, 'nobody knows what that is')
    const liked = affinity === 'like' ? track : await this.#album()
    // Only what is in the library can be a favourite.
    if (!liked?.isInLibrary) return refuse(affinity, 'it isn’t in the library')
    if (!liked.isFavorite) liked.markAsFavorite()
    return done(`${affinity}: ${track.state.title}`)
  }

  get #track(): Track | undefined {
    return playingTrackOf(this.#core)
  }

  async #album(): Promise<Album | undefined> {
    const albumId = this.#track?.state.album.albumId
    if (albumId === undefined) return undefined
    const read = () => this.#core.objects.readObject('album', albumId, { fetchOnDemand: true })
    return new VoiceWaitBudget().resultOf(`album ${albumId}`, read, albumPatience)
  }
}

function done(what: string): true {
  voiceLog.info(what)
  return true
}

function refuse(what: string, why: string): false {
  voiceLog.warning(`${what}: ${why}`)
  return false
}

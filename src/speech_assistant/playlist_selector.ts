import { levenshteinDistance } from '#common/heard_name.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistManager } from '#src/library/playlists/playlist_manager.ts'
import { replaceAllDiacritics } from './replace_diacritics.ts'
import { voiceLog } from './voice_log.ts'

export interface PlaylistsCore {
  readonly playlistManager: Pick<PlaylistManager, 'browsePlaylists'>
  readonly profileManager: { readonly selectedProfile: { readonly profileId: string } | undefined }
}

/** Letters that an assistant may have misheard. */
const mostMistakes = 5

const heard = (name: string) => replaceAllDiacritics(name.replaceAll('_', ' ').toLowerCase().trim())

/** Finds playlists by what was heard of their names; of several alike the one that was changed last. */
export class PlayListSelector {
  readonly #core: PlaylistsCore
  #known: readonly Playlist[] | undefined

  constructor(core: PlaylistsCore) {
    this.#core = core
  }

  /** Read when the first is looked for, and once. */
  get #playlists(): readonly Playlist[] {
    const { playlistManager, profileManager } = this.#core
    this.#known ??= profileManager.selectedProfile
      ? playlistManager.browsePlaylists({ ordering: 'dateModified', isAscending: false })
      : []
    return this.#known
  }

  /** The nearest one; of a short name, half of the letters must be right. */
  lookupPlaylist(name: string, { maxDistance = mostMistakes } = {}): Playlist | undefined {
    const spoken = heard(name)
    const limit = Math.min(Math.floor(spoken.length / 2), maxDistance)
    let nearest: { playlist: Playlist; distance: number } | undefined
    for (const playlist of this.#playlists) {
      const most = nearest ? nearest.distance - 1 : limit
      const distance = levenshteinDistance(heard(playlist.name), spoken, most)
      if (distance !== undefined) nearest = { playlist, distance }
      if (distance === 0) break
    }
    const { playlist, distance } = nearest ?? {}
    const match = distance === 0 ? 'exact match' : 'approximate match'
    const result = playlist ? `'${playlist.name}' id:${playlist.objectId} (${match})` : 'none'
    voiceLog.fine(`playlist selector --> result: ${result}`)
    return playlist
  }
}

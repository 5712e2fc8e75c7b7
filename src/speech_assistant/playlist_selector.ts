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
    let nearest: Playlist | undefined
    let most = Math.min(Math.floor(spoken.length / 2), maxDistance)
    for (const playlist of this.#playlists) {
      const distance = levenshteinDistance(heard(playlist.name), spoken, most)
      if (distance === undefined) continue
      nearest = playlist
      most = distance - 1
      if (distance === 0) break
    }
    const found = nearest ? `'${nearest.name}' id:${nearest.objectId}` : 'none'
    voiceLog.fine(`playlist selector --> result: ${found}`)
    return nearest
  }
}

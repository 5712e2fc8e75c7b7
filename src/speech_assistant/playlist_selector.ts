import { heardWords } from '#common/heard_name.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { VoiceIndex } from '#common/voice_index.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistManager } from '#src/library/playlists/playlist_manager.ts'
import { voiceLog } from './voice_log.ts'

/** How far what was said may be from a playlist's name; each also takes what those before it take. */
export type PlaylistLikeness =
  | 'exact'
  /** The numbers of "Summer 2020, vol. 1" needn't be spoken. */
  | 'withoutNumbers'
  /** Some of the words, where only one playlist has them. */
  | 'partly'
  /** Misheard. */
  | 'similar'

export interface PlaylistsCore {
  readonly playlistManager: Pick<PlaylistManager, 'browsePlaylists'>
  readonly profileManager: { readonly selectedProfile: { readonly profileId: string } | undefined }
}

/** Finds playlists by what was heard of their names; of several the one that was changed last. */
export class PlayListSelector {
  readonly #core: PlaylistsCore
  #known: readonly { readonly playlist: Playlist; readonly words: string }[] | undefined

  constructor(core: PlaylistsCore) {
    this.#core = core
  }

  /** Read when the first is looked for, and once. */
  get #playlists() {
    const { playlistManager, profileManager } = this.#core
    const all = () => playlistManager.browsePlaylists({ ordering: 'dateModified', isAscending: false })
    const listed = () => (profileManager.selectedProfile ? all() : [])
    this.#known ??= listed().map(playlist => ({ playlist, words: heardWords(playlist.name).join(' ') }))
    return this.#known
  }

  lookupPlaylist(name: string, likeness: PlaylistLikeness = 'similar'): Playlist | undefined {
    const spoken = heardWords(name).join(' ')
    if (!spoken) return undefined
    const ways: [PlaylistLikeness, () => Playlist | undefined][] = [
      ['exact', () => this.#first(words => compact(words) === compact(spoken))],
      ['withoutNumbers', () => this.#first(words => compact(words.replace(/\d+/g, '')) === compact(spoken))],
      ['partly', () => this.#only(words => ` ${words} `.includes(` ${spoken} `))],
      ['similar', () => this.#mostSimilar(name)],
    ]
    for (const [way, find] of ways) {
      const found = find()
      if (found) {
        voiceLog.fine(`playlist selector --> result: '${found.name}' id:${found.objectId} (${way})`)
        return found
      }
      if (way === likeness) break
    }
    voiceLog.fine('playlist selector --> result: none')
    return undefined
  }

  #first(matches: (words: string) => boolean): Playlist | undefined {
    return this.#playlists.find(({ words }) => matches(words))?.playlist
  }

  #only(matches: (words: string) => boolean): Playlist | undefined {
    const [found, ...others] = this.#playlists.filter(({ words }) => matches(words))
    return others.length === 0 ? found?.playlist : undefined
  }

  #mostSimilar(name: string): Playlist | undefined {
    const index = new VoiceIndex(this.#playlists, ({ playlist }) => [playlist.name])
    const [best] = sortedBy([...index.find(name)], ([, sure]) => sure, false)
    return best?.[0].playlist
  }
}

/** Where one word ends can't be heard either. */
const compact = (words: string) => words.replaceAll(' ', '')

import { Seeded } from '#dev_server/library/seeded.ts'
import type { EveningPage } from './evening_phone.tsx'
import type { LongEvening } from './long_evening.ts'

const pages: readonly EveningPage[] = [
  ...([
    'albums',
    'artists',
    'tracks',
    'compositions',
    'playlists',
    'genres',
    'downloads',
    'folders',
  ] as const),
  ...(['stations', 'later', 'settings', 'tidal', 'qobuz'] as const),
]

/** Browses, plays and edits at random, and remembers what there should be in the end. */
export class EveningUser {
  /** The tracks by the playlists' ids. */
  readonly playlists = new Map<string, string[]>()
  /** The albums by the tags' names, which are all different. */
  readonly tags = new Map<string, string[]>()
  /** Whether an album is a favourite. */
  readonly favorites = new Map<string, boolean>()
  readonly presets = new Set<string>()
  readonly #evening: LongEvening
  #chance = new Seeded(0)
  readonly #albumIds: readonly string[]
  readonly #trackIds: readonly string[]
  readonly #artistIds: readonly string[]

  constructor(evening: LongEvening) {
    this.#evening = evening
    const { albums, tracks, artists } = evening.server.musicServer.library
    const plain = [...albums.values()].filter(({ service, format }) => !service && !format)
    this.#albumIds = plain.map(({ id }) => id)
    this.#trackIds = [...tracks.keys()].slice(0, 300)
    this.#artistIds = [...artists.keys()]
  }

  async act(chance: Seeded): Promise<void> {
    this.#chance = chance
    await this.#chance.pick(this.#chance.pick([this.#edits, this.#edits, this.#music, this.#ways]))()
  }

  anAlbum(chance = this.#chance): string {
    return chance.pick(this.#albumIds)
  }

  get #aName(): string {
    return `Evening ${this.#chance.below(1e9)}`
  }

  #someOf(ids: readonly string[]): string[] {
    return Array.from({ length: this.#chance.below(4) }, () => this.#chance.pick(ids))
  }

  /** One that is there, with its tracks. */
  #onPlaylist(action: (id: string, trackIds: string[]) => Promise<unknown>) {
    return async () => {
      const playlist = this.#chance.pick([...this.playlists]) as [string, string[]] | undefined
      if (playlist) await action(...playlist)
    }
  }

  readonly #edits = [
    async () => {
      const trackIds = this.#someOf(this.#trackIds)
      this.playlists.set(await this.#evening.do('createPlaylist', this.#aName, trackIds), trackIds)
    },
    this.#onPlaylist(async (id, trackIds) => {
      const more = this.#someOf(this.#trackIds)
      await this.#evening.do('fillPlaylist', id, more)
      trackIds.push(...more)
    }),
    this.#onPlaylist(async (id, trackIds) => {
      const trackId = this.#chance.pick(trackIds) as string | undefined
      if (trackId !== undefined && (await this.#evening.do('emptyPlaylist', id, trackId)))
        trackIds.splice(trackIds.indexOf(trackId), 1)
    }),
    this.#onPlaylist(async id => {
      if (this.#chance.below(3) > 0) return
      await this.#evening.do('deletePlaylist', id)
      this.playlists.delete(id)
    }),
    async () => {
      const name = this.#aName
      const albumIds = [...new Set(this.#someOf(this.#albumIds))]
      await this.#evening.do('createTag', name, albumIds)
      this.tags.set(name, albumIds)
    },
    async () => {
      const id = this.anAlbum()
      const isFavorite = this.#chance.below(3) > 0
      if (await this.#evening.do('mark', id, isFavorite ? 'markAsFavorite' : 'unMarkAsFavorite'))
        this.favorites.set(id, isFavorite)
    },
    async () => {
      const name = await this.#evening.do('createPreset')
      if (name !== undefined) this.presets.add(name)
    },
  ]

  readonly #music = [
    () => {
      const action = this.#chance.pick(['playNow', 'playNow', 'shuffle', 'queue', 'addNext'] as const)
      return this.#evening.do('play', this.anAlbum(), action)
    },
    () => this.#evening.do('transport', this.#chance.pick(['next', 'next', 'previous', 'resume'])),
    () => this.#evening.do('pause'),
    () => this.#evening.do('shuffle', this.#chance.below(2) === 0),
    () => this.#evening.do('seek', this.#chance.below(200_000)),
    () => this.#evening.do('radio', this.anAlbum()),
    () => this.#evening.do('download', this.anAlbum()),
    () => this.#evening.do('removeDownload', this.anAlbum()),
  ]

  readonly #ways = [
    () => this.#evening.do('open', 'album', this.anAlbum()),
    () => this.#evening.do('open', 'artist', this.#chance.pick(this.#artistIds)),
    () => this.#evening.do('open', this.#chance.pick(pages)),
    () => this.#evening.do('back'),
    () => this.#evening.do('back'),
    () => this.#evening.do('search', this.#chance.pick(['glass', 'winter', 'a', 'zzz'])),
    () => this.#evening.do('lifecycle', this.#chance.pick(['resumed', 'inactive', 'paused', 'hidden'])),
  ]
}

/*
 * Acts as the person holding a phone: each `act` draws one step at random, has it done by name
 * through `LongEvening.do`, and notes what the edit should leave behind. Notes change only after
 * the phone has answered, so a step that fails or finds nothing to edit leaves them as they were.
 * Random choices come from the `Seeded` handed to `act`. Two users can be linked to share
 * playlists, each noting only its own tracks in them.
 */
import { Seeded } from '#dev_server/library/seeded.ts'
import type { EveningMark, EveningPage } from './evening_phone.tsx'
import type { LongEvening } from './long_evening.ts'

/**
 * Without `album` and `artist`, which need an id and are opened by steps of their own.
 */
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
/**
 * A favourite stands here twice to be drawn more often than the others.
 */
const marks: readonly EveningMark[] = ['favorite', 'favorite', 'banned', 'later']

const sentences = [
  ...['play winter glass', 'play some jazz', 'play foundry hours next', 'play something new', 'resume'],
  ...['shuffle my library', 'play my downloads', 'play my favourites', 'play more like this', 'play zzz'],
]

/** Browses, plays and edits at random, and remembers what there should be in the end. */
export class EveningUser {
  /** The tracks that this phone has put into playlists, by the playlists' ids. */
  readonly playlists = new Map<string, string[]>()
  /** The albums by the tags' names, which are all different. */
  readonly tags = new Map<string, string[]>()
  /** Whether an album has a mark of a profile's. */
  readonly marks = new Map<string, [mark: EveningMark, profileId: string, albumId: string, isOn: boolean]>()
  /**
   * By the names that the phone answers with, not those asked for.
   */
  readonly presets = new Set<string>()
  /** The albums that are to be on the phone. */
  readonly downloads = new Set<string>()
  readonly #evening: LongEvening
  #other: EveningUser | undefined
  /** Of two orders made at the same time only one can last, so only one phone makes any. */
  readonly #sorts: boolean
  /**
   * Replaced at the start of each `act`.
   */
  #chance = new Seeded(0)
  readonly #albumIds: readonly string[]
  readonly #trackIds: readonly string[]
  readonly #artistIds: readonly string[]

  /**
   * With an `other` phone in hand, the same person edits the same playlists. What they put there, and the albums that
   * they mark, differ from phone to phone.
   */
  constructor(evening: LongEvening, other?: EveningUser) {
    this.#evening = evening
    this.#other = other
    // Linked both ways, since the first user was made before there was another.
    if (other) other.#other = this
    this.#sorts = !other
    const { albums, tracks, artists } = evening.server.musicServer.library
    // The first user gets the even places and the second the odd ones: of a, b, c, d, one has a
    // and c, the other b and d. Neither can then undo what the other has noted. Artists are only
    // looked at, so both use all of them.
    const own = (_: unknown, index: number) => index % 2 === (other ? 1 : 0)
    const plain = [...albums.values()].filter(({ service, format }) => !service && !format)
    this.#albumIds = plain.map(({ id }) => id).filter(own)
    this.#trackIds = [...tracks.keys()].slice(0, 600).filter(own)
    this.#artistIds = [...artists.keys()]
  }

  async act(chance: Seeded): Promise<void> {
    this.#chance = chance
    // Draws a group first and then a step from it, so a step's chance depends on the size of its
    // group. Edits are listed twice among the five. The step is called without a receiver, which
    // is why the groups consist of arrow functions.
    await this.#chance.pick(
      this.#chance.pick([this.#edits, this.#edits, this.#music, this.#ways, this.#drive]),
    )()
  }

  anAlbum(chance = this.#chance): string {
    return chance.pick(this.#albumIds)
  }

  /** Whether this phone is the one that puts the track into playlists. */
  hasTrack(id: string): boolean {
    return this.#trackIds.includes(id)
  }

  get #aName(): string {
    return `Evening ${this.#chance.below(1e9)}`
  }

  /**
   * May be empty, and may name the same id twice.
   */
  #someOf(ids: readonly string[]): string[] {
    return Array.from({ length: this.#chance.below(4) }, () => this.#chance.pick(ids))
  }

  /** One that is there, with this phone's tracks. */
  #onPlaylist(action: (id: string, trackIds: string[]) => Promise<unknown>) {
    // The choice is made when the step runs, not when the lists below are built, as there are no
    // playlists yet then.
    return async () => {
      const ids = [...this.playlists.keys(), ...(this.#other?.playlists.keys() ?? [])]
      const id = this.#chance.pick(ids) as string | undefined
      // For a playlist that only the other user has noted, the action gets a new empty array.
      // Otherwise it is the noted array itself, which steps may change in place.
      if (id !== undefined) await action(id, this.playlists.get(id) ?? [])
    }
  }

  #onTag(action: (name: string, albumIds: string[]) => Promise<unknown>) {
    return async () => {
      const tag = this.#chance.pick([...this.tags]) as [string, string[]] | undefined
      if (tag) await action(...tag)
    }
  }

  readonly #edits = [
    async () => {
      const trackIds = this.#someOf(this.#trackIds)
      this.playlists.set(await this.#evening.do('createPlaylist', this.#aName, trackIds), trackIds)
    },
    this.#onPlaylist(async (id, trackIds) => {
      const more = this.#someOf(this.#trackIds)
      // Set rather than pushed to, because the array may be the new one that isn't in the map yet.
      if (await this.#evening.do('fillPlaylist', id, more)) this.playlists.set(id, [...trackIds, ...more])
    }),
    this.#onPlaylist(async (id, trackIds) => {
      const trackId = this.#chance.pick(trackIds) as string | undefined
      // Both sides take out the first occurrence: a, b, a becomes b, a without a.
      if (trackId !== undefined && (await this.#evening.do('emptyPlaylist', id, trackId)))
        trackIds.splice(trackIds.indexOf(trackId), 1)
    }),
    this.#onPlaylist(async (id, trackIds) => {
      const trackId = this.#chance.pick(trackIds) as string | undefined
      if (!this.#sorts || trackId === undefined) return
      if (!(await this.#evening.do('sortPlaylist', id, trackId))) return
      // Follows what the phone does: sorting c in a, b, c gives c, a, b. Tracks of the other user
      // in between don't matter, as the order among this user's own stays the same.
      trackIds.splice(trackIds.indexOf(trackId), 1)
      trackIds.unshift(trackId)
    }),
    this.#onPlaylist(async id => {
      // Goes on in one of three cases, so that playlists last long enough to be edited.
      if (this.#chance.below(3) > 0 || !(await this.#evening.do('deletePlaylist', id))) return
      // Either user may delete a shared playlist, so both have to forget it.
      for (const user of [this, this.#other]) user?.playlists.delete(id)
    }),
    async () => {
      // Kept in a constant, since every reading of `#aName` draws another name.
      const name = this.#aName
      // Unlike a playlist, a tag is noted with each album once.
      const albumIds = [...new Set(this.#someOf(this.#albumIds))]
      await this.#evening.do('createTag', name, albumIds)
      this.tags.set(name, albumIds)
    },
    this.#onTag(async (name, albumIds) => {
      const albumId = this.anAlbum()
      if (!albumIds.includes(albumId) && (await this.#evening.do('tag', name, albumId)))
        albumIds.push(albumId)
    }),
    this.#onTag(async (name, albumIds) => {
      const [albumId] = albumIds
      if (albumId !== undefined && (await this.#evening.do('untag', name, albumId))) albumIds.shift()
    }),
    this.#onTag(async name => {
      if (this.#chance.below(3) === 0 && (await this.#evening.do('deleteTag', name))) this.tags.delete(name)
    }),
    async () => {
      const id = this.anAlbum()
      const mark = this.#chance.pick(marks)
      const isOn = this.#chance.below(3) > 0
      const profileId = await this.#evening.do('mark', id, mark, isOn)
      // A later change to the same mark, profile and album replaces the earlier one, so the last
      // one counts. The profile comes from the phone, which may have switched it.
      if (profileId !== undefined) this.marks.set(`${mark} ${profileId} ${id}`, [mark, profileId, id, isOn])
    },
    async () => {
      const name = await this.#evening.do('createPreset', this.#aName)
      if (name !== undefined) this.presets.add(name)
    },
    () => this.#evening.do('changeProfile', this.#chance.below(2)),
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
    () => this.#changeQueue(),
    async () => {
      const albumId = this.anAlbum()
      await this.#evening.do('download', albumId)
      this.downloads.add(albumId)
    },
    async () => {
      // The extra album keeps the list from being empty, and also tries removing one that may
      // never have been downloaded.
      const albumId = this.#chance.pick([this.anAlbum(), ...this.downloads])
      await this.#evening.do('removeDownload', albumId)
      this.downloads.delete(albumId)
    },
    () => this.#evening.do('smartDownloads', this.#chance.below(2) === 0),
    () => this.#evening.do('ask', this.#chance.pick(sentences)),
  ]

  async #changeQueue(): Promise<void> {
    const change = this.#chance.pick(['clear', 'remove', 'moveToEnd'] as const)
    const { before, after, current, index } = await this.#evening.do(
      'changeQueue',
      change,
      this.#chance.below(50),
    )
    // Works out the result from the queue before. With a, b, c, d, current 0 and index 2, removing
    // leaves a, b, d, moving gives a, b, d, c, and clearing leaves a. An index past the end takes
    // nothing out, so the queue should be unchanged.
    const moved = before.splice(change === 'clear' ? current + 1 : index, change === 'clear' ? 1e9 : 1)
    const expected = change === 'moveToEnd' ? [...before, ...moved] : before
    // As text, arrays are compared by their contents rather than by identity.
    if (`${after}` !== `${expected}`)
      throw new Error(`${change} at ${index} made ${after} of the queue, not ${expected}`)
  }

  readonly #ways = [
    () => this.#evening.do('open', 'album', this.anAlbum()),
    () => this.#evening.do('open', 'artist', this.#chance.pick(this.#artistIds)),
    () => this.#evening.do('open', this.#chance.pick(pages)),
    () => this.#evening.do('back'),
    () => this.#evening.do('back'),
    () => this.#evening.do('search', this.#chance.pick(['glass', 'winter', 'a', 'zzz'])),
    () => this.#evening.do('lifecycle', this.#chance.pick(['resumed', 'inactive', 'paused', 'hidden'])),
  ]

  /**
   * Plugs in more often than it unplugs, as most other steps here do nothing without the car.
   * Positions may exceed what is shown: the phone wraps them, so 42 among 10 rows is the row at 2.
   */
  readonly #drive = [
    () => this.#evening.do('plugIn', this.#chance.below(4) > 0),
    () => this.#evening.do('openInCar', 'tab', this.#chance.below(4)),
    () => this.#evening.do('openInCar', 'row', this.#chance.below(100)),
    () => this.#evening.do('openInCar', 'row', this.#chance.below(100)),
    () =>
      this.#evening.do(
        'press',
        this.#chance.pick(['play', 'next', 'previous', 'shuffle', 'repeat', 'radio']),
      ),
    () => this.#evening.do('say', this.#chance.pick(['music', 'winter glass', 'my library', 'zzz'])),
  ]
}

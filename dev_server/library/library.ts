/*
 * Builds a whole music library in memory from the written seeds, and on request fills it up with
 * invented bands. Everything hangs together by ids: the maps hold the objects, and artists, albums
 * and compositions hold lists of ids that grow as tracks are added. Hence the order in the
 * constructor: artists, then compositions, then albums, whose tracks look up both. Lengths,
 * pitches and ages come from hashes and seeded generators, so they stay the same from run to run,
 * while import dates and the newest releases move along with the current day.
 */
import { clock } from '#common/clock.ts'
import { albums as albumSeeds } from './albums.ts'
import { artists as artistSeeds } from './artists.ts'
import {
  type AlbumSeed,
  type ArtistSeed,
  type CompositionSeed,
  type DiscSeed,
  genreTree,
} from './catalogue.ts'
import { compositions as compositionSeeds } from './compositions.ts'
import { hashOf, Seeded } from './seeded.ts'

export type Artist = ArtistSeed & {
  id: string
  /** Its number in the library, from 0. */
  place: number
  albumIds: string[]
  trackIds: string[]
  compositionIds: string[]
}

/**
 * A disc with an `albumId` repeats the titles of that album but has tracks of its own, with other
 * ids.
 */
export interface Disc {
  title?: string
  trackIds: string[]
  /** The album that is this disc alone. */
  albumId?: string
}

export type Album = Omit<AlbumSeed, 'artists' | 'discs' | 'works'> & {
  id: string
  artistIds: string[]
  /** How the artists are named together. */
  artistText: string
  /**
   * In ISO form with a time, unlike `date`, which is eight digits without separators.
   */
  importDate: string
  /** Its number in the library, from 0. */
  place: number
  discs: Disc[]
}

export interface Track {
  id: string
  title: string
  albumId: string
  /** Who performs it, the first one first. */
  artistIds: string[]
  composerIds: string[]
  /**
   * Counted from 1, as is `number`, which starts again on every disc.
   */
  disc: number
  number: number
  seconds: number
  /** The MIDI number of the tone that sounds through the whole track: 69 is 440 Hz. */
  pitch: number
  /**
   * This and `partName` are there only for a part of a composition.
   */
  compositionId?: string
  partName?: string
  hasLyrics: boolean
}

export type Composition = CompositionSeed & { id: string; composerId: string; trackIds: string[] }

// The number before the first colon tells the kind of an object.
export const idOf = {
  album: (key: string) => `47:1:${key}`,
  artist: (key: string) => `49:1:${key}`,
  track: (key: string) => `46:1:${key}`,
  composition: (key: string) => `100:1:${key}`,
  performance: (key: string) => `101:1:${key}`,
  playlist: (key: string) => `40:1:${key}`,
  playlistFolder: (key: string) => `10:1:${key}`,
  tag: (key: string) => `30:1:${key}`,
}

/**
 * In milliseconds.
 */
const day = 24 * 60 * 60 * 1000
/** Of what is called new, and how many days lie between one release and the next. */
const newAlbums = { count: 12, apart: 4 }

/** In days. Half of the albums came within the last half year, and the others in the two years before. */
const ageOf = (id: string) => 1 + Math.round((hashOf(id) % 700) ** 2 / 700)

/** A library that has grown until today: what was bought last is some days old, and so is what has just been released. */
export class Library {
  /**
   * Midnight in UTC, so that all dates stay the same for a day. As a field it is set before the
   * constructor's body runs, and the albums made there need it.
   */
  readonly #today = Math.floor(clock.now() / day) * day
  readonly artists = new Map<string, Artist>()
  readonly albums = new Map<string, Album>()
  readonly tracks = new Map<string, Track>()
  readonly compositions = new Map<string, Composition>()

  /** With a number, invented artists and albums are added until there are that many tracks. */
  constructor(trackCount = 0) {
    for (const seed of artistSeeds) this.#addArtist(seed)
    for (const seed of compositionSeeds) {
      const id = idOf.composition(seed.key)
      const composerId = idOf.artist(seed.composer)
      // The list of tracks starts empty and is filled by `#addTrack` when an album names the work.
      this.compositions.set(id, { ...seed, id, composerId, trackIds: [] })
      this.artists.get(composerId)?.compositionIds.push(id)
    }
    for (const seed of albumSeeds) this.#addAlbum(seed)
    // Before the invented albums come, so that these keep their own dates and can't push written
    // albums out of the newest ones.
    this.#releaseNewest()
    // A number below that of the written tracks removes none.
    if (trackCount > this.tracks.size) this.#addInvented(trackCount)
  }

  /** The tracks of an album, disc by disc. */
  tracksOf(album: Album): Track[] {
    return album.discs.flatMap(({ trackIds }) => trackIds.map(id => this.tracks.get(id) as Track))
  }

  secondsOf(album: Album): number {
    return this.tracksOf(album).reduce((sum, { seconds }) => sum + seconds, 0)
  }

  /** The titles of concerts say when they were. */
  #releaseNewest(): void {
    const records = [...this.albums.values()].filter(({ live }) => !live)
    const newest = records.toSorted((one, other) => other.date.localeCompare(one.date))
    // The twelve latest by date get new dates in the same order: 2 days ago, 6, 10 and so on to
    // 46. The albums are copies of their seeds, so the seeds keep the old dates. Comparing the
    // import dates as texts works because both are in ISO form.
    newest.slice(0, newAlbums.count).forEach((album, place) => {
      const released = new Date(this.#today - (2 + place * newAlbums.apart) * day).toISOString()
      album.date = released.slice(0, 10).replaceAll('-', '')
      // Nobody has it before.
      if (album.importDate < released) album.importDate = released
    })
  }

  #addArtist(seed: ArtistSeed): Artist {
    const id = idOf.artist(seed.key)
    // The size before the insertion is the place, so places follow the order in which artists are
    // added.
    const artist = { ...seed, id, place: this.artists.size, albumIds: [], trackIds: [], compositionIds: [] }
    this.artists.set(id, artist)
    return artist
  }

  #addAlbum({ artists, discs, works = [], ...seed }: AlbumSeed): void {
    const id = idOf.album(seed.key)
    const artistIds = artists.map(idOf.artist)
    // The age behind the import date is squared, which crowds it towards today: a hash that leaves
    // 350 gives 176 days, one that leaves 699 gives 699.
    const album: Album = {
      ...seed,
      id,
      artistIds,
      artistText:
        artistIds.length === 0
          ? 'Various Artists'
          : artistIds.map(artist => this.artists.get(artist)?.name ?? '').join(' / '),
      importDate: new Date(this.#today - ageOf(id) * day).toISOString(),
      place: this.albums.size,
      discs: discs.map(({ title, copyOf }) => ({
        title,
        trackIds: [],
        albumId: copyOf && idOf.album(copyOf),
      })),
    }
    this.albums.set(id, album)
    for (const artist of artistIds) this.artists.get(artist)?.albumIds.push(id)

    discs.forEach((disc, index) => {
      for (const text of titlesOf(disc)) {
        // A text may name its own performer by key before the long dash, as on a compilation;
        // otherwise the album's artists perform it. A title can't contain that dash itself.
        const [own, title] = text.includes(' — ') ? text.split(' — ') : [undefined, text]
        this.#addTrack(album, index + 1, title ?? text, own ? [idOf.artist(own)] : artistIds)
      }
    })
    works.forEach((work, index) => {
      const composition = this.compositions.get(idOf.composition(work))
      // A misspelt key stops the building of the library at once, instead of leaving an album
      // without its tracks.
      if (!composition) throw new Error(`${seed.key} names the unknown work ${work}`)
      for (const part of composition.parts) {
        // Works are spread over the discs in turn, and those left over go on the last one: three
        // works on two discs land on 1, 2 and 2. An album with works needs at least one disc.
        const disc = Math.min(index, discs.length - 1) + 1
        this.#addTrack(album, disc, `${composition.title}: ${part}`, artistIds, composition, part)
      }
    })
  }

  #addTrack(
    album: Album,
    disc: number,
    title: string,
    artistIds: string[],
    composition?: Composition,
    partName?: string,
  ): void {
    const { trackIds } = album.discs[disc - 1] as Disc
    const number = trackIds.length + 1
    // Made from the position, so inserting a title changes the ids of those after it on the disc,
    // and with them their lengths.
    const id = idOf.track(`${album.key}-${disc}-${number}`)
    const chance = new Seeded(id)
    const isShort = /interlude|skit|tuning|doors|reprise/i.test(title)
    // A work has its own composer; other tracks count as written by those of their performers who
    // compose at all.
    const composerIds = composition
      ? [composition.composerId]
      : artistIds.filter(artist => this.artists.get(artist)?.composer)
    // The pitch moves on by 5 within 13 tones, so neighbouring tracks differ: where the album's
    // hash leaves 0, tracks 1, 2 and 3 get 53, 58 and 50.
    this.tracks.set(id, {
      id,
      title,
      albumId: album.id,
      artistIds,
      composerIds,
      disc,
      number,
      seconds: Math.round(isShort ? chance.between(6, 20) : chance.between(75, 260)),
      pitch: 48 + ((hashOf(album.id) + number * 5) % 13),
      compositionId: composition?.id,
      partName,
      hasLyrics: !composition && !isShort && sung.some(genre => album.genres.includes(genre)),
    })
    trackIds.push(id)
    composition?.trackIds.push(id)
    for (const artist of artistIds) this.artists.get(artist)?.trackIds.push(id)
  }

  /** Ten tracks an album and five albums an artist: enough to fill a benchmark, quickly. */
  #addInvented(trackCount: number): void {
    const genres = Object.keys(genreTree)
    // The number of the band is the seed, so a larger library starts with the same bands as a
    // smaller one.
    for (let band = 0; this.tracks.size < trackCount; band++) {
      const chance = new Seeded(band)
      const first = firstNames[band % firstNames.length]
      const last = `${lastBeginnings[Math.floor(band / firstNames.length) % lastBeginnings.length]}${chance.pick(lastEndings)}`
      // 27 first names and 25 beginnings make 675 pairs. From band 675 on they come again, and a
      // number from 2 upwards keeps the names apart.
      const round = Math.floor(band / (firstNames.length * lastBeginnings.length))
      const name = `${first} ${last}${round > 0 ? ` ${round + 1}` : ''}`
      const genre = genres[band % genres.length] as string
      const artist = this.#addArtist({
        key: `invented-${band}`,
        name,
        lastFirst: `${last}, ${first}`,
        birthPlace: chance.pick(['Umeå', 'Porto', 'Galway', 'Kraków', 'Tartu']),
        born: `${1950 + chance.below(50)}0000`,
        country: chance.pick(['Sweden', 'Portugal', 'Ireland', 'Poland', 'Estonia']),
        genres: [genre],
        composer: 'songwriter',
        about: `${name} plays ${genre}.`,
      })
      for (let number = 1; number <= 5 && this.tracks.size < trackCount; number++) {
        // The last album takes only what is missing, so the total is met exactly: for 23 tracks
        // the albums get 10, 10 and 3. Each title becomes one track, because the invented ones
        // contain neither separator.
        const titles = Array.from({ length: Math.min(10, trackCount - this.tracks.size) }, () =>
          titleOf(chance),
        )
        this.#addAlbum({
          key: `invented-${band}-${number}`,
          artists: [artist.key],
          title: titleOf(chance),
          date: `${1975 + chance.below(50)}${String(1 + chance.below(12)).padStart(2, '0')}01`,
          genres: [genre, ...(genreTree[genre]?.slice(0, 1) ?? [])],
          label: 'Invented Records',
          discs: [{ tracks: titles.join(' · ') }],
        })
      }
    }
  }
}

/** The album's genres from the narrowest to the widest. */
export const musicGenres = (album: Album) => album.genres.toReversed()

function titlesOf({ tracks, copyOf }: DiscSeed): string[] {
  // The titles are read from the seeds, not from finished albums, so a copy may come before its
  // source. An unknown key falls back to the disc's own text, and an empty text gives no titles.
  const source = copyOf && albumSeeds.find(({ key }) => key === copyOf)
  return source ? source.discs.flatMap(titlesOf) : tracks.split(' · ').filter(Boolean)
}

/**
 * One of these among an album's genres is enough for lyrics. Like the lists below, it is set only
 * when the module has run to its end, so a library can't be built further up at the top level.
 */
const sung = [
  'Indie Pop',
  'Dream Pop',
  'Singer-Songwriter',
  'Nordic Folk',
  'Vocal Jazz',
  'Neo-Soul',
  'Son',
  'Bolero',
]

const firstNames =
  'Ada Aksel Bruna Cosmo Dalia Edvin Freya Goran Hanne Ilario Jorun Kasimir Leonie Milo Nadja Osvald Petra Quentin Runa Silvan Tilda Ugo Vera Wanda Xaver Yara Zeno'.split(
    ' ',
  )
const lastBeginnings =
  'Ahl Berg Carv Dorn Eik Falk Grim Hav Ister Jarn Kolm Lund Morv Nord Ost Pell Quar Ros Sund Tarn Ulv Vint West Ystr Zell'.split(
    ' ',
  )
const lastEndings = 'sen ström ini ova ander by holt mann elli escu ić ard'.split(' ')
const qualities =
  'Quiet Golden Second Borrowed Early Paper Northern Slow Broken Distant Little Electric Velvet Wooden Silver Late Open Empty'.split(
    ' ',
  )
const things =
  'River Window Summer Machine Letter Garden Engine Harbour Winter Mirror Station Orchard Signal Island Thunder Kitchen Avenue Moon'.split(
    ' ',
  )
/**
 * Two lists of 18 words give 324 titles, so in a large library titles repeat; only ids tell tracks
 * apart.
 */
const titleOf = (chance: Seeded) => `${chance.pick(qualities)} ${chance.pick(things)}`

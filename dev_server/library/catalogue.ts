/**
 * The demo library as written down by hand, in `artists.ts`, `compositions.ts` and `albums.ts`; `library.ts` makes
 * records of it. All names are invented. What is new goes to the end: the first albums are the most popular, and their
 * pictures go by their places.
 */

export interface ArtistSeed {
  key: string
  name: string
  lastFirst?: string
  nativeName?: string
  group?: boolean
  born?: string
  birthPlace: string
  died?: string
  deathPlace?: string
  country: string
  genres: string[]
  composer?: 'classical' | 'songwriter'
  /** What a credit says that somebody does. */
  plays?: string
  /** Of a group: the keys of those who have pages of their own. */
  members?: string[]
  relatives?: string[]
  /** The same person under another name. */
  alias?: string
  about: string
}

export interface DiscSeed {
  title?: string
  /**
   * One after the other, with " · " between them. A track's own artist stands before " — "; a work's parts are tracks of
   * their own.
   */
  tracks: string
  /** Has the tracks of this album, which is also sold alone. */
  copyOf?: string
}

/** Of an album's files. */
export type AudioFormat = 'Flac' | 'Wav' | 'Aiff' | 'Alac'

export interface AlbumSeed {
  key: string
  artists: string[]
  title: string
  version?: string
  date: string
  genres: string[]
  type?: 'Main' | 'Single' | 'ExtendedPlay' | 'Soundtrack'
  label: string
  /** `Flac` unless it says so. */
  format?: AudioFormat
  /** In hertz; that of a CD unless it says so. */
  sampleRate?: number
  /** Where it comes from; the library's own files unless it says so. */
  service?: 'TIDAL' | 'Qobuz' | 'KKBOX' | 'Nugs'
  live?: { venue: string; city: string; country: string; notes?: string[] }
  /** Not in anybody's library yet: it is found by searching, on landing pages and among recommendations. */
  outside?: boolean
  discs: DiscSeed[]
  works?: string[]
  explicit?: boolean
  pick?: boolean
  /** Nobody but its owner knows of it. */
  unidentified?: boolean
  review?: string
}

export interface CompositionSeed {
  key: string
  composer: string
  title: string
  form: string
  period: string
  instrumentation: string
  start: string
  end: string
  parts: string[]
  /** Of each part, which section of the work it belongs to, where there are such. */
  sections?: string[]
  about: string
}

/** Genres with what lies under them. */
export const genreTree: Record<string, string[]> = {
  'Pop/Rock': ['Indie Pop', 'Dream Pop', 'Post-Rock', 'Singer-Songwriter'],
  Jazz: ['Vocal Jazz', 'Modern Big Band', 'Piano Trio'],
  Electronic: ['Ambient', 'Night Bus', 'Downtempo'],
  Classical: ['Baroque', 'Chamber Music', 'Orchestral', 'Solo Piano'],
  Folk: ['Nordic Folk', 'Jam Grass'],
  'R&B': ['Neo-Soul'],
  Latin: ['Bolero', 'Son'],
  'Hip-Hop': ['Instrumental Hip-Hop'],
}

export const genreTexts: Record<string, string> = {
  'Pop/Rock': 'Guitars, choruses and everything that has been sung along to in a car.',
  Jazz: 'Music that decides where it is going while it goes there.',
  Electronic: 'From the dance floor to the small hours after it.',
  Classical: 'Four centuries of written music, from the harpsichord to the concert hall.',
  Folk: 'Old songs that new people keep singing.',
  'R&B': 'Warm voices over unhurried drums.',
  Latin: 'Rhythm first, and a story right behind it.',
  'Hip-Hop': 'Beats, samples and sharp tongues.',
}

/** Who has made a label's records sound as they do. */
export const crews: Record<string, { producer: string; engineer: string; mastering: string }> = {
  'Polar Lane': { producer: 'nils-aurbakken', engineer: 'tobias-haldenvik', mastering: 'dag-wirsenius' },
  'Casa Baixa': { producer: 'mirela-vasko', engineer: 'ines-portelha', mastering: 'dag-wirsenius' },
  'Groyne Records': { producer: 'pip-annesley', engineer: 'joss-annesley', mastering: 'dag-wirsenius' },
  'Cerro Alegre': { producer: 'ximena-luzarra', engineer: 'ines-portelha', mastering: 'ines-portelha' },
  Depot: { producer: 'ostrava-night-bus', engineer: 'ines-portelha', mastering: 'ostrava-night-bus' },
  Glockengut: { producer: 'nils-aurbakken', engineer: 'ines-portelha', mastering: 'dag-wirsenius' },
  Halte: { producer: 'nils-aurbakken', engineer: 'nils-aurbakken', mastering: 'dag-wirsenius' },
  Havnefront: { producer: 'pieter-holm', engineer: 'nils-aurbakken', mastering: 'dag-wirsenius' },
  Kammarljus: { producer: 'clara-vennholt', engineer: 'nils-aurbakken', mastering: 'dag-wirsenius' },
  Kōri: { producer: 'yuki-tanamori', engineer: 'yuki-tanamori', mastering: 'kotone-tanamori' },
  'Porch Light': { producer: 'wren-calloway', engineer: 'ezra-tollhouse', mastering: 'dag-wirsenius' },
  Quayside: { producer: 'idris-okonjo-bell', engineer: 'lena-marrowby', mastering: 'ines-portelha' },
}

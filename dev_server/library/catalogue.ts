/** The demo library as written down by hand; `library.ts` makes records of it. All names are invented. */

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

export const compositions: CompositionSeed[] = [
  {
    key: 'everling-symphony-4',
    composer: 'jonas-everling',
    title: 'Symphony No. 4 in D minor, “Lausitz”, op. 31',
    form: 'Symphony',
    period: 'Romantic',
    instrumentation: 'Orchestra',
    start: '18760000',
    end: '18760000',
    parts: ['I. Breit, wie aus der Ferne', 'II. Scherzo. Sehr rasch', 'III. Langsam', 'IV. Finale. Frisch'],
    about:
      'Written in six weeks after a walk from Görlitz to Zittau, and it still sounds out of breath at the end.',
  },
  {
    key: 'everling-intermezzi',
    composer: 'jonas-everling',
    title: 'Six Intermezzi for Piano, op. 44',
    form: 'Character Piece',
    period: 'Romantic',
    instrumentation: 'Piano',
    start: '18880000',
    end: '18890000',
    parts: [
      'No. 1 in A minor',
      'No. 2 in F major',
      'No. 3 in B-flat minor',
      'No. 4 in E major',
      'No. 5 in C-sharp minor',
      'No. 6 in A major',
    ],
    about: 'Late pieces for himself to play. The fifth was found in a cookery book.',
  },
  {
    key: 'everling-quartet',
    composer: 'jonas-everling',
    title: 'String Quartet in G minor, op. 18',
    form: 'String Quartet',
    period: 'Romantic',
    instrumentation: 'String Quartet',
    start: '18690000',
    end: '18710000',
    parts: ['I. Allegro moderato', 'II. Andante con moto', 'III. Vivace', 'IV. Allegro'],
    about: 'His first success, written between two organ services a day.',
  },
  {
    key: 'daubrac-suite-bakers',
    composer: 'clemence-daubrac',
    title: 'Suite “Les Boulangers” in G major',
    form: 'Suite',
    period: 'Baroque',
    instrumentation: 'Harpsichord',
    start: '17040000',
    end: '17040000',
    parts: ['Prélude', 'Allemande', 'Courante', 'Sarabande “La Farine”', 'Gigue'],
    about: 'Dedicated to the guild that fed her through the winter of 1703.',
  },
  {
    key: 'august-nocturnes',
    composer: 'august-everling',
    title: 'Four Nocturnes, op. 7',
    form: 'Character Piece',
    period: 'Romantic',
    instrumentation: 'Piano',
    start: '18980000',
    end: '19010000',
    parts: ['No. 1 in D-flat major', 'No. 2 in F minor', 'No. 3 in B major', 'No. 4 in E-flat minor'],
    about: 'Never louder than piano: his father was asleep next door, and was not to know.',
  },
  {
    key: 'brentazzi-minuccia',
    composer: 'ottavia-brentazzi',
    title: 'Violin Concerto in A major, “La Minuccia”',
    form: 'Concerto',
    period: 'Baroque',
    instrumentation: 'Violin and Strings',
    start: '17240000',
    end: '17240000',
    parts: ['I. Allegro', 'II. Largo (al sole)', 'III. Presto'],
    about: 'For the smallest of her cats. The slow movement is to be played in the sun.',
  },
  {
    key: 'brentazzi-generale',
    composer: 'ottavia-brentazzi',
    title: 'Violin Concerto in D minor, “Il Generale”',
    form: 'Concerto',
    period: 'Baroque',
    instrumentation: 'Violin and Strings',
    start: '17310000',
    end: '17310000',
    parts: ['I. Maestoso, ma non troppo presto', 'II. Adagio', 'III. Allegro pesante'],
    about:
      'The general was a ginger tom who weighed nine kilos. His march is the heaviest thing that she wrote.',
  },
  {
    key: 'lindqvarn-kattegat',
    composer: 'hedda-lindqvarn',
    title: 'Telegraph Pieces for Orchestra',
    form: 'Suite',
    period: 'Modern',
    instrumentation: 'Orchestra',
    start: '19380000',
    end: '19460000',
    parts: ['I. Line Open', 'II. Kattegat, Wind Northwest', 'III. Night Rate', 'IV. Line Closed'],
    sections: ['Before midnight', 'Before midnight', 'After midnight', 'After midnight'],
    about:
      'Written over eight years in the pauses of the night shift. The woodwinds send real messages; the third one is a birthday greeting to her sister.',
  },
]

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

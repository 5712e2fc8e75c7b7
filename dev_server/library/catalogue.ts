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
  about: string
}

export interface DiscSeed {
  title?: string
  tracks: string[]
}

export interface AlbumSeed {
  key: string
  artists: string[]
  title: string
  version?: string
  date: string
  genres: string[]
  type?: 'Main' | 'Single' | 'ExtendedPlay' | 'Soundtrack'
  label: string
  format?: 'Flac' | 'Wav'
  /** Where it comes from; the library's own files unless it says so. */
  service?: 'TIDAL' | 'Qobuz' | 'KKBOX' | 'Nugs'
  live?: { venue: string; city: string; country: string; notes?: string[] }
  /** Not in anybody's library yet: it is found by searching, on landing pages and among recommendations. */
  outside?: boolean
  /** A track's own artist stands before " — "; a work's parts are tracks of their own. */
  discs: DiscSeed[]
  works?: string[]
  explicit?: boolean
  pick?: boolean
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

export const artists: ArtistSeed[] = [
  {
    key: 'halden-winter',
    name: 'Halden & the Long Winter',
    group: true,
    born: '20090000',
    birthPlace: 'Tromsø',
    country: 'Norway',
    genres: ['Folk', 'Nordic Folk'],
    composer: 'songwriter',
    about:
      'Five friends from Tromsø who began playing in a net loft because it was the only room with a stove. Their songs are full of weather, ferries and people who wait for both.',
  },
  {
    key: 'mirela-vasko',
    name: 'Mirela Vasko',
    lastFirst: 'Vasko, Mirela',
    born: '19840317',
    birthPlace: 'Plovdiv',
    country: 'Bulgaria',
    genres: ['Jazz', 'Vocal Jazz', 'Piano Trio'],
    composer: 'songwriter',
    about:
      'Singer and pianist. She trained as a choir conductor, and it shows: even her ballads breathe in parts. Lives in Lisbon and records mostly at night.',
  },
  {
    key: 'saltmarsh-radio',
    name: 'Saltmarsh Radio',
    group: true,
    born: '20140000',
    birthPlace: 'Southwold',
    country: 'United Kingdom',
    genres: ['Pop/Rock', 'Indie Pop', 'Dream Pop'],
    composer: 'songwriter',
    about:
      'An indie pop trio from the Suffolk coast, named after a pirate station that one of their grandfathers may or may not have run.',
  },
  {
    key: 'ostrava-night-bus',
    name: 'Ostrava Night Bus',
    born: '19910811',
    birthPlace: 'Ostrava',
    country: 'Czechia',
    genres: ['Electronic', 'Night Bus', 'Downtempo'],
    composer: 'songwriter',
    about:
      'The project of a former tram driver who recorded the city before sunrise and built tracks around the doors, bells and brakes.',
  },
  {
    key: 'idris-okonjo-bell',
    name: 'Idris Okonjo-Bell',
    lastFirst: 'Okonjo-Bell, Idris',
    born: '19881102',
    birthPlace: 'Bristol',
    country: 'United Kingdom',
    genres: ['R&B', 'Neo-Soul'],
    composer: 'songwriter',
    about:
      'A voice like a well-kept secret. He wrote for others for ten years before his mother told him to stop giving the good ones away.',
  },
  {
    key: 'yuki-tanamori',
    name: 'Yuki Tanamori',
    lastFirst: 'Tanamori, Yuki',
    nativeName: '棚森 ゆき',
    born: '19790526',
    birthPlace: 'Matsumoto',
    country: 'Japan',
    genres: ['Electronic', 'Ambient'],
    composer: 'songwriter',
    about:
      'Makes slow music from glass, tape and field recordings of the Japanese Alps. Each album is recorded in one season and named after it.',
  },
  {
    key: 'faroles-de-abril',
    name: 'Los Faroles de Abril',
    group: true,
    born: '20030000',
    birthPlace: 'Valparaíso',
    country: 'Chile',
    genres: ['Latin', 'Bolero', 'Son'],
    composer: 'songwriter',
    about:
      'Seven musicians, two of them always late. Boleros for dancing slowly and sones for not going home.',
  },
  {
    key: 'brass-foundry-nine',
    name: 'Brass Foundry Nine',
    group: true,
    born: '20110000',
    birthPlace: 'Leipzig',
    country: 'Germany',
    genres: ['Jazz', 'Modern Big Band'],
    composer: 'songwriter',
    about: 'A nonet that rehearses in a disused bell foundry and writes for its echo.',
  },
  {
    key: 'wren-calloway',
    name: 'Wren Calloway',
    lastFirst: 'Calloway, Wren',
    born: '19950219',
    birthPlace: 'Asheville',
    country: 'United States',
    genres: ['Pop/Rock', 'Singer-Songwriter', 'Folk'],
    composer: 'songwriter',
    about: 'One guitar, one notebook, very few adjectives.',
  },
  {
    key: 'quiet-kilometre',
    name: 'Quiet Kilometre',
    group: true,
    born: '20060000',
    birthPlace: 'Ghent',
    country: 'Belgium',
    genres: ['Pop/Rock', 'Post-Rock'],
    composer: 'songwriter',
    about:
      'Long roads, long tracks, no singer. They have never played an encore, and nobody has ever left early.',
  },
  {
    key: 'hollow-pines-revival',
    name: 'The Hollow Pines Revival',
    group: true,
    born: '19980000',
    birthPlace: 'Missoula',
    country: 'United States',
    genres: ['Folk', 'Jam Grass'],
    composer: 'songwriter',
    about: 'They have played more than nine hundred shows and no song the same way twice.',
  },
  {
    key: 'dj-marzipan',
    name: 'DJ Marzipan',
    born: '19930704',
    birthPlace: 'Lübeck',
    country: 'Germany',
    genres: ['Hip-Hop', 'Instrumental Hip-Hop'],
    composer: 'songwriter',
    about: 'Sweet samples, rude drums.',
  },
  {
    key: 'jonas-everling',
    name: 'Jonas Everling',
    lastFirst: 'Everling, Jonas',
    born: '18410906',
    birthPlace: 'Görlitz',
    died: '19020114',
    deathPlace: 'Dresden',
    country: 'Germany',
    genres: ['Classical', 'Orchestral', 'Solo Piano'],
    composer: 'classical',
    about:
      'Organist, letter writer and reluctant symphonist. He burnt his first three symphonies and then wrote the fourth in six weeks.',
  },
  {
    key: 'clemence-daubrac',
    name: 'Clémence d’Aubrac',
    lastFirst: 'Aubrac, Clémence d’',
    born: '16720000',
    birthPlace: 'Rodez',
    died: '17310302',
    deathPlace: 'Paris',
    country: 'France',
    genres: ['Classical', 'Baroque'],
    composer: 'classical',
    about:
      'Harpsichordist at a small court that could not pay her, which is why so many of her suites are dedicated to bakers.',
  },
  {
    key: 'teodora-mahr',
    name: 'Teodora Mahr',
    lastFirst: 'Mahr, Teodora',
    born: '19760129',
    birthPlace: 'Graz',
    country: 'Austria',
    genres: ['Classical', 'Solo Piano'],
    about: 'Pianist with a soft spot for forgotten composers and a hard one for bad pianos.',
  },
  {
    key: 'rota-vespera',
    name: 'Rota Vespera Quartet',
    group: true,
    born: '20010000',
    birthPlace: 'Turin',
    country: 'Italy',
    genres: ['Classical', 'Chamber Music'],
    about: 'A string quartet that changes its seating for every piece.',
  },
  {
    key: 'nordhavn-chamber',
    name: 'Nordhavn Chamber Orchestra',
    group: true,
    born: '19870000',
    birthPlace: 'Copenhagen',
    country: 'Denmark',
    genres: ['Classical', 'Orchestral'],
    about: 'Thirty-four players and a harbour view.',
  },
  {
    key: 'pieter-holm',
    name: 'Pieter Holm',
    lastFirst: 'Holm, Pieter',
    born: '19680530',
    birthPlace: 'Aarhus',
    country: 'Denmark',
    genres: ['Classical', 'Orchestral'],
    about: 'Conductor. Counts in Danish, sings in Italian.',
  },
]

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
]

export const albums: AlbumSeed[] = [
  {
    key: 'net-loft',
    artists: ['halden-winter'],
    title: 'The Net Loft',
    date: '20110923',
    genres: ['Folk', 'Nordic Folk'],
    label: 'Polar Lane',
    pick: true,
    review:
      'Ten songs recorded around one microphone and one stove. You can hear both. The harmonies lean on each other like people on a ferry deck, and “Last Boat to Skjervøy” is the sort of chorus that a whole harbour could sing.',
    discs: [
      {
        tracks: [
          'Stove Song',
          'Last Boat to Skjervøy',
          'Eleven Words for Rain',
          'The Net Loft',
          'Polar Night, Kitchen Light',
          'Interlude with Kettle',
          'Your Brother’s Coat',
          'Harbour Master',
          'A Map of the Ice',
          'Sun Day',
        ],
      },
    ],
  },
  {
    key: 'net-loft-anniversary',
    artists: ['halden-winter'],
    title: 'The Net Loft',
    version: 'Tenth Anniversary Edition',
    date: '20210924',
    genres: ['Folk', 'Nordic Folk'],
    label: 'Polar Lane',
    discs: [
      {
        title: 'The Album',
        tracks: [
          'Stove Song',
          'Last Boat to Skjervøy',
          'Eleven Words for Rain',
          'The Net Loft',
          'Polar Night, Kitchen Light',
          'Interlude with Kettle',
          'Your Brother’s Coat',
          'Harbour Master',
          'A Map of the Ice',
          'Sun Day',
        ],
      },
      {
        title: 'Demos and Kitchens',
        tracks: [
          'Stove Song (first take)',
          'Harbour Master (two guitars)',
          'The Ferryman’s Daughter',
          'Sun Day (in the stairwell)',
        ],
      },
    ],
  },
  {
    key: 'far-side-of-the-fjord',
    artists: ['halden-winter'],
    title: 'Far Side of the Fjord',
    date: '20180209',
    genres: ['Folk', 'Nordic Folk'],
    label: 'Polar Lane',
    discs: [
      {
        tracks: [
          'Far Side',
          'Lantern Year',
          'Snow Fence',
          'Two Dogs and a Radio',
          'The Ferryman’s Daughter',
          'Northbound, Eventually',
          'Salt Cod Waltz',
          'What the Tide Returned',
        ],
      },
    ],
  },
  {
    key: 'after-the-last-tram',
    artists: ['mirela-vasko'],
    title: 'After the Last Tram',
    date: '20160415',
    genres: ['Jazz', 'Vocal Jazz'],
    label: 'Casa Baixa',
    pick: true,
    review:
      'Vasko sings as if the room were asleep. Bass and drums walk on tiptoe; the piano turns on small lamps. Made for headphones and for people who missed the last tram on purpose.',
    discs: [
      {
        tracks: [
          'After the Last Tram',
          'Blue Tiles',
          'Somebody Else’s Umbrella',
          'Plovdiv in Minor',
          'Slow Elevator',
          'If You Must Whistle',
          'The Moon Over Alcântara',
          'Good Night, Cutlery',
        ],
      },
    ],
  },
  {
    key: 'seven-rooms',
    artists: ['mirela-vasko', 'brass-foundry-nine'],
    title: 'Seven Rooms',
    date: '20220603',
    genres: ['Jazz', 'Modern Big Band', 'Vocal Jazz'],
    label: 'Casa Baixa',
    service: 'Qobuz',
    outside: true,
    discs: [
      {
        tracks: [
          'Hallway',
          'The Room with the Piano',
          'The Room Nobody Heats',
          'Pantry Rumba',
          'Study, 3 a.m.',
          'The Room with the Echo',
          'Balcony',
        ],
      },
    ],
  },
  {
    key: 'foundry-hours',
    artists: ['brass-foundry-nine'],
    title: 'Foundry Hours',
    date: '20150130',
    genres: ['Jazz', 'Modern Big Band'],
    label: 'Glockengut',
    format: 'Wav',
    discs: [
      {
        tracks: [
          'Six O’Clock Whistle',
          'Molten',
          'Lunch Break Shuffle',
          'Nine Men, One Ladder',
          'Bell No. 4',
          'The Foreman’s Ballad',
          'Clocking Off',
        ],
      },
    ],
  },
  {
    key: 'shipping-forecast',
    artists: ['saltmarsh-radio'],
    title: 'Songs for the Shipping Forecast',
    date: '20170519',
    genres: ['Pop/Rock', 'Indie Pop'],
    label: 'Groyne Records',
    pick: true,
    review:
      'Bright guitars, damp socks. Saltmarsh Radio write choruses that arrive like weather: you see them coming and still get soaked.',
    discs: [
      {
        tracks: [
          'Good, Occasionally Poor',
          'Lifeboat Tuesdays',
          'Marram',
          'Paddling Pool Nationals',
          'The Year the Pier Blew Down',
          'Chips in the Rain',
          'Variable Three or Four',
          'Groyne',
          'Long Wave',
          'Losing Its Identity',
        ],
      },
    ],
  },
  {
    key: 'neon-estuary',
    artists: ['saltmarsh-radio'],
    title: 'Neon Estuary',
    date: '20200828',
    genres: ['Pop/Rock', 'Dream Pop'],
    label: 'Groyne Records',
    discs: [
      {
        tracks: [
          'Neon Estuary',
          'Petrol Station Flowers',
          'Soft Shoulder',
          'Herons',
          'Every Light in Felixstowe',
          'Half Tide',
          'Your Name in Sodium',
          'Tomorrow’s Weather, Today',
        ],
      },
    ],
  },
  {
    key: 'chips-in-the-rain',
    artists: ['saltmarsh-radio'],
    title: 'Chips in the Rain',
    date: '20170310',
    genres: ['Pop/Rock', 'Indie Pop'],
    type: 'Single',
    label: 'Groyne Records',
    discs: [{ tracks: ['Chips in the Rain', 'Windbreak'] }],
  },
  {
    key: 'linka-911',
    artists: ['ostrava-night-bus'],
    title: 'Linka 911',
    date: '20190111',
    genres: ['Electronic', 'Night Bus'],
    label: 'Depot',
    discs: [
      {
        tracks: [
          'Doors Closing',
          'Hlavní nádraží, 00:42',
          'Condensation',
          'Request Stop',
          'Blast Furnace Skyline',
          'Lost Property',
          'Conductor’s Lamp',
          'Terminus',
          'First Bread',
        ],
      },
    ],
  },
  {
    key: 'depot-tapes',
    artists: ['ostrava-night-bus'],
    title: 'Depot Tapes',
    date: '20210701',
    genres: ['Electronic', 'Downtempo'],
    type: 'ExtendedPlay',
    label: 'Depot',
    format: 'Wav',
    discs: [{ tracks: ['Washing Line', 'Sand for the Rails', 'Pantograph', 'Spare Driver'] }],
  },
  {
    key: 'the-good-ones',
    artists: ['idris-okonjo-bell'],
    title: 'The Good Ones',
    date: '20191018',
    genres: ['R&B', 'Neo-Soul'],
    label: 'Quayside',
    service: 'TIDAL',
    pick: true,
    review:
      'Ten years of saving the best for others end here. The rhythm section sits so far back that it could be next door, and Okonjo-Bell fills the space with the kindest voice in Bristol.',
    discs: [
      {
        tracks: [
          'Keep the Good Ones',
          'Sunday Voice',
          'Clifton in August',
          'Slow to Anger',
          'Mother’s Advice',
          'Butter Knife',
          'Upstairs Neighbour',
          'Say It Plain',
          'Low Light, Long Table',
        ],
      },
    ],
  },
  {
    key: 'winter-glass',
    artists: ['yuki-tanamori'],
    title: 'Winter Glass',
    date: '20130118',
    genres: ['Electronic', 'Ambient'],
    label: 'Kōri',
    discs: [
      {
        tracks: [
          'Frost Drawing',
          'Breath on the Pane',
          'Kamikōchi, Closed for the Season',
          'Icicle Clock',
          'Thaw',
        ],
      },
    ],
  },
  {
    key: 'summer-tape',
    artists: ['yuki-tanamori'],
    title: 'Summer Tape',
    date: '20180720',
    genres: ['Electronic', 'Ambient'],
    label: 'Kōri',
    discs: [
      {
        tracks: [
          'Cicada Engine',
          'Water over Stones',
          'A Fan in the Other Room',
          'Barley Tea',
          'Festival, Far Away',
          'Heat Lightning',
        ],
      },
    ],
  },
  {
    key: 'no-volver-temprano',
    artists: ['faroles-de-abril'],
    title: 'No volver temprano',
    date: '20120504',
    genres: ['Latin', 'Son', 'Bolero'],
    label: 'Cerro Alegre',
    discs: [
      {
        tracks: [
          'Son del ascensor',
          'La llave en la maceta',
          'Bolero de la lluvia fina',
          'Dos siempre tarde',
          'Farolera',
          'Café con sal',
          'No volver temprano',
          'Despedida a las seis',
        ],
      },
    ],
  },
  {
    key: 'few-adjectives',
    artists: ['wren-calloway'],
    title: 'Few Adjectives',
    date: '20210305',
    genres: ['Pop/Rock', 'Singer-Songwriter'],
    label: 'Porch Light',
    discs: [
      {
        tracks: [
          'Notebook',
          'County Line',
          'Wren, Age Nine',
          'Borrowed Truck',
          'The Plain Truth',
          'Screen Door',
          'Ohio by Morning',
          'My Father’s Handwriting',
          'Amen, I Guess',
        ],
      },
    ],
  },
  {
    key: 'ring-road',
    artists: ['quiet-kilometre'],
    title: 'Ring Road',
    date: '20100917',
    genres: ['Pop/Rock', 'Post-Rock'],
    label: 'Halte',
    discs: [
      { tracks: ['On-Ramp', 'Ring Road (clockwise)', 'Services', 'Ring Road (anticlockwise)', 'Exit 0'] },
    ],
  },
  {
    key: 'pines-red-barn',
    artists: ['hollow-pines-revival'],
    title: '2019/08/03 Red Barn Fairgrounds, Missoula',
    date: '20190803',
    genres: ['Folk', 'Jam Grass'],
    label: 'Pinecone Tapes',
    service: 'Nugs',
    live: {
      venue: 'Red Barn Fairgrounds',
      city: 'Missoula',
      country: 'United States',
      notes: [
        'The second night of the **Red Barn Weekend**, played under the roof while a thunderstorm went over the fairgrounds.\n',
        'The power failed twice during *Whiskey Creek Breakdown*; the band went on without it, and so does the recording, from a single pair of microphones at the edge of the stage.\n',
        'First *Nine Hundred Nights* since the spring tour. The reprise of *Hollow Pines* was asked for by a dog named Biscuit, who was on the stage from the second set on and can be heard at the end of it.',
      ],
    },
    discs: [
      {
        title: 'Set One',
        tracks: ['Tuning & Weather Report', 'Hollow Pines', 'Whiskey Creek Breakdown', 'Long Way to Lolo'],
      },
      {
        title: 'Set Two',
        tracks: ['Railroad Cat', 'Nine Hundred Nights', 'Hollow Pines (reprise)', 'Goodnight, Missoula'],
      },
    ],
  },
  {
    key: 'pines-harbour-hall',
    outside: true,
    artists: ['hollow-pines-revival'],
    title: '2022/11/12 Harbour Hall, Seattle',
    date: '20221112',
    genres: ['Folk', 'Jam Grass'],
    label: 'Pinecone Tapes',
    service: 'Nugs',
    live: { venue: 'Harbour Hall', city: 'Seattle', country: 'United States' },
    discs: [
      { title: 'Set One', tracks: ['Long Way to Lolo', 'Saltwater Mandolin', 'Railroad Cat'] },
      { title: 'Set Two', tracks: ['Whiskey Creek Breakdown', 'Nine Hundred Nights', 'Ferry Hymn'] },
    ],
  },
  {
    key: 'rude-drums',
    artists: ['dj-marzipan'],
    title: 'Sweet Samples, Rude Drums',
    date: '20200214',
    genres: ['Hip-Hop', 'Instrumental Hip-Hop'],
    label: 'Holstentor Beats',
    explicit: true,
    discs: [
      {
        tracks: [
          'Almond',
          'Sugar Police',
          'Grandma’s Turntable',
          'No Refunds',
          'Skit: The Landlord',
          'Confectioner’s Revenge',
          'Crumbs',
        ],
      },
    ],
  },
  {
    key: 'everling-lausitz',
    artists: ['nordhavn-chamber', 'pieter-holm'],
    title: 'Everling: Symphony No. 4',
    date: '20140822',
    genres: ['Classical', 'Orchestral'],
    label: 'Havnefront',
    discs: [{ tracks: [] }],
    works: ['everling-symphony-4'],
    review:
      'Holm takes the first movement broader than anybody before him and is right to. The finale, at last, is played as written: too fast.',
  },
  {
    key: 'everling-piano',
    artists: ['teodora-mahr'],
    title: 'Everling: Late Piano Works',
    date: '20110225',
    genres: ['Classical', 'Solo Piano'],
    label: 'Havnefront',
    discs: [{ tracks: [] }],
    works: ['everling-intermezzi'],
  },
  {
    key: 'everling-chamber',
    artists: ['rota-vespera', 'teodora-mahr'],
    title: 'Everling & d’Aubrac: Candlelight',
    date: '20191108',
    genres: ['Classical', 'Chamber Music', 'Baroque'],
    label: 'Havnefront',
    discs: [
      { title: 'Everling', tracks: [] },
      { title: 'D’Aubrac', tracks: [] },
    ],
    works: ['everling-quartet', 'daubrac-suite-bakers'],
  },
  {
    key: 'everling-intermezzi-live',
    service: 'Qobuz',
    outside: true,
    artists: ['teodora-mahr'],
    title: 'Live in Graz',
    date: '20230317',
    genres: ['Classical', 'Solo Piano'],
    label: 'Havnefront',
    live: { venue: 'Minoritensaal', city: 'Graz', country: 'Austria' },
    discs: [{ tracks: [] }, { tracks: [] }],
    works: ['daubrac-suite-bakers', 'everling-intermezzi'],
  },
  {
    key: 'lighthouse-keepers',
    artists: ['quiet-kilometre', 'yuki-tanamori'],
    title: 'The Lighthouse Keepers',
    version: 'Original Motion Picture Score',
    date: '20160909',
    genres: ['Electronic', 'Ambient', 'Pop/Rock'],
    type: 'Soundtrack',
    label: 'Halte',
    discs: [
      {
        tracks: [
          'Main Title',
          'The Supply Boat',
          'A Quarrel About Sugar',
          'Fog',
          'Fog, Again',
          'The Lamp Goes Out',
          'End Credits',
        ],
      },
    ],
  },
  {
    key: 'kitchen-dance',
    service: 'KKBOX',
    outside: true,
    artists: [],
    title: 'Kitchen Dance Party, Vol. 3',
    date: '20221201',
    genres: ['Pop/Rock', 'Electronic', 'Latin'],
    label: 'Halte',
    discs: [
      {
        tracks: [
          'saltmarsh-radio — Lifeboat Tuesdays',
          'faroles-de-abril — Farolera',
          'dj-marzipan — Almond',
          'idris-okonjo-bell — Butter Knife',
          'ostrava-night-bus — Request Stop',
          'brass-foundry-nine — Lunch Break Shuffle',
          'halden-winter — Salt Cod Waltz',
        ],
      },
    ],
  },
]

export const lyricLines = [
  'The kettle knows the time before I do',
  'You left a window open in the rain',
  'And every lamp along the harbour blew',
  'A little smoke and lit itself again',
  'I counted all the stations on the line',
  'The last one had your name without the end',
  'We said that we would both of us be fine',
  'And one of us was only being kind',
  'So hold the door, the night is running late',
  'There’s bread enough for anyone who came',
  'The morning doesn’t mind if you should wait',
  'It only ever asks you for your name',
  'Oh, sing it low, the neighbours are asleep',
  'Oh, sing it slow, the road is far from done',
  'Some promises are easier to keep',
  'When two of us are walking home as one',
]

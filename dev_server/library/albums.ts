/*
 * Holds the invented albums of the library as plain data, with no logic of its own. Entries lean
 * on each other and on other tables by key: artists and works are named by theirs, and a disc can
 * point to another album through `copyOf`. Track titles are packed into one string per disc, with
 * " · " between them. A disc whose music comes from a work or from another album has an empty
 * string there. Changing a key or a title here can therefore break a reference or a match
 * elsewhere in the list.
 */
import type { AlbumSeed } from './catalogue.ts'

/**
 * Keys are unique and identify an album where the title can't: "The Net Loft" stands here twice.
 * Dates are eight digits, so "20110923" is 23 September 2011, and concert titles that open with a
 * date repeat it. Albums with `works` have as many works as discs, in the same order: in
 * "everling-chamber" the quartet belongs to the first disc and the suite to the second. Where
 * `artists` is empty, each track reads "artist key — title", and that title also stands on an
 * album of that artist, so rename both together. Every entry marked `outside` names a `service`,
 * but "the-good-ones" has a service without being outside.
 */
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
        tracks:
          'Stove Song · Last Boat to Skjervøy · Eleven Words for Rain · The Net Loft · Polar Night, Kitchen Light · Interlude with Kettle · Your Brother’s Coat · Harbour Master · A Map of the Ice · Sun Day',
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
    review:
      'The stove is ten years older and so are they. The second disc is the reason to come back: four songs before anybody had told them how they go.',
    discs: [
      {
        title: 'The Album',
        copyOf: 'net-loft',
        tracks: '',
      },
      {
        title: 'Demos and Kitchens',
        tracks:
          'Stove Song (first take) · Harbour Master (two guitars) · The Ferryman’s Daughter · Sun Day (in the stairwell)',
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
    review:
      'The difficult second album, written on the easy side of the water. It is slower than the first and stays longer.',
    discs: [
      {
        tracks:
          'Far Side · Lantern Year · Snow Fence · Two Dogs and a Radio · The Ferryman’s Daughter · Northbound, Eventually · Salt Cod Waltz · What the Tide Returned',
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
        tracks:
          'After the Last Tram · Blue Tiles · Somebody Else’s Umbrella · Plovdiv in Minor · Slow Elevator · If You Must Whistle · The Moon Over Alcântara · Good Night, Cutlery',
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
    review: 'A singer walks through a house with nine brass players in it. In the pantry they dance.',
    discs: [
      {
        tracks:
          'Hallway · The Room with the Piano · The Room Nobody Heats · Pantry Rumba · Study, 3 a.m. · The Room with the Echo · Balcony',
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
    review:
      'A working day in seven pieces, from the whistle to the bicycle. The echo of the hall plays a solo in “Bell No. 4”.',
    discs: [
      {
        tracks:
          'Six O’Clock Whistle · Molten · Lunch Break Shuffle · Nine Men, One Ladder · Bell No. 4 · The Foreman’s Ballad · Clocking Off',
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
        tracks:
          'Good, Occasionally Poor · Lifeboat Tuesdays · Marram · Paddling Pool Nationals · The Year the Pier Blew Down · Chips in the Rain · Variable Three or Four · Groyne · Long Wave · Losing Its Identity',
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
    review:
      'The guitars have been out all night and come home in borrowed coats. Their most beautiful record, and the one without a single joke.',
    discs: [
      {
        tracks:
          'Neon Estuary · Petrol Station Flowers · Soft Shoulder · Herons · Every Light in Felixstowe · Half Tide · Your Name in Sodium · Tomorrow’s Weather, Today',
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
    format: 'Aiff',
    review: 'Two minutes and forty seconds, vinegar included.',
    discs: [{ tracks: 'Chips in the Rain · Windbreak' }],
  },
  {
    key: 'linka-911',
    artists: ['ostrava-night-bus'],
    title: 'Linka 911',
    date: '20190111',
    genres: ['Electronic', 'Night Bus'],
    label: 'Depot',
    review: 'The last bus, stop by stop. Most of the drums are doors.',
    discs: [
      {
        tracks:
          'Doors Closing · Hlavní nádraží, 00:42 · Condensation · Request Stop · Blast Furnace Skyline · Lost Property · Conductor’s Lamp · Terminus · First Bread',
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
    unidentified: true,
    review: 'What was left on the tape when the album was done: four tracks with sand on the rails.',
    discs: [{ tracks: 'Washing Line · Sand for the Rails · Pantograph · Spare Driver' }],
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
        tracks:
          'Keep the Good Ones · Sunday Voice · Clifton in August · Slow to Anger · Mother’s Advice · Butter Knife · Upstairs Neighbour · Say It Plain · Low Light, Long Table',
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
    review: 'She breathes on a window and records how it clears. It is as thin as that, and as exact.',
    discs: [
      {
        tracks: 'Frost Drawing · Breath on the Pane · Kamikōchi, Closed for the Season · Icicle Clock · Thaw',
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
    review:
      'A fan, a river and a festival three valleys away. The tape was left in the sun, and one hears it gladly.',
    discs: [
      {
        tracks:
          'Cicada Engine · Water over Stones · A Fan in the Other Room · Barley Tea · Festival, Far Away · Heat Lightning',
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
    review:
      '“Don’t come home early”: the title is the whole programme. The trumpet is late in the second number and right in all the others.',
    discs: [
      {
        tracks:
          'Son del ascensor · La llave en la maceta · Bolero de la lluvia fina · Dos siempre tarde · Farolera · Café con sal · No volver temprano · Despedida a las seis',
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
    review:
      'Nine songs and hardly a word too many. “My Father’s Handwriting” needs three chords and will need you to sit down.',
    discs: [
      {
        tracks:
          'Notebook · County Line · Wren, Age Nine · Borrowed Truck · The Plain Truth · Screen Door · Ohio by Morning · My Father’s Handwriting · Amen, I Guess',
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
    review: 'Forty minutes once round a town. Nothing happens, in the most exciting way.',
    discs: [{ tracks: 'On-Ramp · Ring Road (clockwise) · Services · Ring Road (anticlockwise) · Exit 0' }],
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
    review: 'The night of the thunderstorm. Listen to the roof in the second set.',
    discs: [
      {
        title: 'Set One',
        tracks: 'Tuning & Weather Report · Hollow Pines · Whiskey Creek Breakdown · Long Way to Lolo',
      },
      {
        title: 'Set Two',
        tracks: 'Railroad Cat · Nine Hundred Nights · Hollow Pines (reprise) · Goodnight, Missoula',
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
    review: 'Their first night by the sea. The new “Ferry Hymn” has been the end of every show since.',
    discs: [
      { title: 'Set One', tracks: 'Long Way to Lolo · Saltwater Mandolin · Railroad Cat' },
      { title: 'Set Two', tracks: 'Whiskey Creek Breakdown · Nine Hundred Nights · Ferry Hymn' },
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
    review: 'A box of chocolates with a brick in it. The skit is best heard once.',
    discs: [
      {
        tracks:
          'Almond · Sugar Police · Grandma’s Turntable · No Refunds · Skit: The Landlord · Confectioner’s Revenge · Crumbs',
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
    discs: [{ tracks: '' }],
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
    sampleRate: 96_000,
    label: 'Havnefront',
    review: 'Six late pieces, played on an instrument of the composer’s own time. It creaks where he did.',
    discs: [{ tracks: '' }],
    works: ['everling-intermezzi'],
  },
  {
    key: 'everling-chamber',
    artists: ['rota-vespera', 'teodora-mahr'],
    title: 'Everling & d’Aubrac: Candlelight',
    date: '20191108',
    genres: ['Classical', 'Chamber Music', 'Baroque'],
    label: 'Havnefront',
    review: 'Recorded by candlelight, because the fuse had gone. They kept the candles.',
    discs: [
      { title: 'Everling', tracks: '' },
      { title: 'D’Aubrac', tracks: '' },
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
    review:
      'An evening in Graz. Someone drops a programme in the fifth intermezzo, and the pianist waits for it.',
    discs: [{ tracks: '' }, { tracks: '' }],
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
    review: 'Music for a film in which two men quarrel about sugar. One needn’t have seen it.',
    discs: [
      {
        tracks:
          'Main Title · The Supply Boat · A Quarrel About Sugar · Fog · Fog, Again · The Lamp Goes Out · End Credits',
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
    review: 'Seven songs for people who cook with their hips. Mind the pan.',
    discs: [
      {
        tracks:
          'saltmarsh-radio — Lifeboat Tuesdays · faroles-de-abril — Farolera · dj-marzipan — Almond · idris-okonjo-bell — Butter Knife · ostrava-night-bus — Request Stop · brass-foundry-nine — Lunch Break Shuffle · halden-winter — Salt Cod Waltz',
      },
    ],
  },
  {
    key: 'winters-box',
    artists: ['halden-winter'],
    title: 'Winters: Everything So Far',
    date: '20231110',
    genres: ['Folk', 'Nordic Folk'],
    label: 'Polar Lane',
    review:
      'Both albums, all the kitchens and a concert in a fish hall, in a box that smells faintly of tar. Whoever has the records needs it for the last disc; whoever hasn’t needs all of it.',
    discs: [
      { title: 'The Net Loft', copyOf: 'net-loft', tracks: '' },
      { title: 'Far Side of the Fjord', copyOf: 'far-side-of-the-fjord', tracks: '' },
      {
        title: 'Demos and Kitchens',
        tracks:
          'Stove Song (first take) · Harbour Master (two guitars) · Sun Day (in the stairwell) · Snow Fence (with Maren’s mother)',
      },
      {
        title: 'At the Fish Hall, Skjervøy',
        tracks:
          'Doors · Last Boat to Skjervøy · Two Dogs and a Radio · Eleven Words for Rain · Salt Cod Waltz · Everybody Home',
      },
    ],
  },
  {
    key: 'keeper-of-the-lamp',
    artists: ['maren-skjelvik'],
    title: 'Keeper of the Lamp',
    date: '20200417',
    genres: ['Folk', 'Nordic Folk', 'Singer-Songwriter'],
    label: 'Polar Lane',
    pick: true,
    review: 'A fiddle, a voice, and every twelve seconds, if you listen closely, the lamp going round.',
    discs: [
      {
        tracks:
          'Twelve Seconds · Oilskin · The Supply Boat Brought a Letter · Grandmother’s Bow · Fog Signal · Nobody’s Island · Keeper of the Lamp · Ashore',
      },
    ],
  },
  {
    key: 'the-attic',
    artists: ['clara-vennholt'],
    title: 'The Attic',
    date: '20100319',
    genres: ['Pop/Rock', 'Indie Pop'],
    label: 'Kammarljus',
    review:
      'Recorded under a roof in Malmö with the rain as a second drummer. All that came later is in here already, in a cardboard box.',
    discs: [
      {
        tracks:
          'Roof Window · Cardboard Piano · Summer Coat · Moths · My Sister’s Diary · Ladder · Everything We Kept',
      },
    ],
  },
  {
    key: 'the-hallway',
    artists: ['clara-vennholt'],
    title: 'The Hallway',
    date: '20120511',
    genres: ['Pop/Rock', 'Indie Pop'],
    label: 'Kammarljus',
    service: 'TIDAL',
    outside: true,
    review: 'Eight songs about leaving, and one about having forgotten the keys.',
    discs: [
      {
        tracks:
          'Shoes by the Door · Don’t Ring Twice · Umbrella Stand · Malmö Central · Goodbye, Doormat · Keys · Coats · The Long Mirror · Out',
      },
    ],
  },
  {
    key: 'the-kitchen',
    artists: ['clara-vennholt'],
    title: 'The Kitchen',
    date: '20140425',
    genres: ['Pop/Rock', 'Indie Pop', 'Electronic'],
    label: 'Kammarljus',
    pick: true,
    review:
      'The one that everybody has. “Radio On” is three minutes of pure morning, and after it the record has the courage to become quiet.',
    discs: [
      {
        tracks:
          'Radio On · Salt · Nine Minutes for an Egg · The Neighbours Are Dancing · Blue Flame · Crumbs · Who Left the Light On · Table for One and a Half · Dishes',
      },
    ],
  },
  {
    key: 'the-ballroom',
    artists: ['clara-vennholt'],
    title: 'The Ballroom',
    date: '20160902',
    genres: ['Pop/Rock', 'Indie Pop', 'Electronic'],
    label: 'Kammarljus',
    service: 'Qobuz',
    review: 'Forty people and two lorries. It should be too much, and for eleven songs it is exactly enough.',
    discs: [
      {
        tracks:
          'Chandelier · Left Foot First · Velvet Rope · Applause Machine · Slow One · The Band Wants to Go Home · Confetti · Parquet · Encore, Reluctantly · Cloakroom · Night Cleaner',
      },
    ],
  },
  {
    key: 'the-cellar',
    artists: ['clara-vennholt'],
    title: 'The Cellar',
    date: '20181012',
    genres: ['Pop/Rock', 'Indie Pop', 'Downtempo'],
    label: 'Kammarljus',
    service: 'TIDAL',
    outside: true,
    explicit: true,
    review:
      'The lamps are off. A dark, funny, rather rude record about money, with the best bass of her life.',
    discs: [
      { tracks: 'Fuse Box · Potatoes · Rat King · Overdue · What the Boiler Said · Jam, 1974 · Stairs' },
    ],
  },
  {
    key: 'the-garden',
    artists: ['clara-vennholt'],
    title: 'The Garden',
    date: '20210528',
    genres: ['Pop/Rock', 'Indie Pop'],
    label: 'Kammarljus',
    review: 'Strictly speaking not a room. She says that it was raining so much that it felt like one.',
    discs: [
      {
        tracks:
          'Gate · Peas · Late Frost · Somebody Else’s Apples · Hose · Wasps at the Table · Swing · Evening, Watering Can',
      },
    ],
  },
  {
    key: 'radio-on',
    artists: ['clara-vennholt'],
    title: 'Radio On',
    date: '20140221',
    genres: ['Pop/Rock', 'Indie Pop', 'Electronic'],
    type: 'Single',
    label: 'Kammarljus',
    service: 'TIDAL',
    outside: true,
    review: 'Three minutes of morning, and six of the night before.',
    discs: [{ tracks: 'Radio On · Radio On (Ostrava Night Bus Remix)' }],
  },
  {
    key: 'hay-and-feedback',
    artists: ['velvet-tractors'],
    title: 'Hay & Feedback',
    date: '20130705',
    genres: ['Pop/Rock', 'Indie Pop'],
    label: 'Groyne Records',
    service: 'Qobuz',
    outside: true,
    review: 'Four cousins, one amplifier. The amplifier wins on points.',
    discs: [
      {
        tracks:
          'First Gear · Hay & Feedback · The Vicar’s Moped · Cider Legs · Hedge · Our Cousin in Swindon · Gate’s Open · Mud',
      },
    ],
  },
  {
    key: 'tractors-long-meadow',
    artists: ['velvet-tractors'],
    title: '2018/07/21 Long Meadow, Hereford',
    date: '20180721',
    genres: ['Pop/Rock', 'Indie Pop'],
    label: 'Barn Tapes',
    service: 'Nugs',
    outside: true,
    live: {
      venue: 'Long Meadow',
      city: 'Hereford',
      country: 'United Kingdom',
      notes: [
        'Played from the back of a trailer. At the end of the first set the trailer was needed elsewhere.',
      ],
    },
    review: 'Played from a trailer, to four hundred people and a horse. The horse stays to the end.',
    discs: [
      { title: 'Set One', tracks: 'First Gear · Cider Legs · Hedge · The Vicar’s Moped' },
      { title: 'Set Two', tracks: 'Our Cousin in Swindon · Hay & Feedback · Mud' },
    ],
  },
  {
    key: 'tractors-corn-exchange',
    artists: ['velvet-tractors'],
    title: '2023/12/09 Corn Exchange, Ghent',
    date: '20231209',
    genres: ['Pop/Rock', 'Indie Pop'],
    label: 'Barn Tapes',
    service: 'Nugs',
    outside: true,
    live: { venue: 'Corn Exchange', city: 'Ghent', country: 'Belgium' },
    review: 'Their first night abroad. “Waffles” was written on the way from the station.',
    discs: [
      { title: 'Set One', tracks: 'Gate’s Open · First Gear · Cider Legs · Waffles (new song)' },
      { title: 'Encore', tracks: 'Mud · Hay & Feedback' },
    ],
  },
  {
    key: 'pines-old-mill',
    artists: ['hollow-pines-revival'],
    title: '2009/06/20 The Old Mill, Asheville',
    date: '20090620',
    genres: ['Folk', 'Jam Grass'],
    label: 'Pinecone Tapes',
    service: 'Nugs',
    outside: true,
    live: {
      venue: 'The Old Mill',
      city: 'Asheville',
      country: 'United States',
      notes: [
        'The shortest night of the year, and the longest *Railroad Cat*: thirty-one minutes, of which nine are here.',
      ],
    },
    review: 'The oldest recording that they admit to. A mill wheel keeps time in the first set.',
    discs: [
      { title: 'Set One', tracks: 'Hollow Pines · Millstone · Long Way to Lolo' },
      { title: 'Set Two', tracks: 'Railroad Cat · Whiskey Creek Breakdown · Goodnight, Asheville' },
    ],
  },
  {
    key: 'pines-red-barn-2024',
    artists: ['hollow-pines-revival'],
    title: '2024/08/02 Red Barn Fairgrounds, Missoula',
    date: '20240802',
    genres: ['Folk', 'Jam Grass'],
    label: 'Pinecone Tapes',
    service: 'Nugs',
    outside: true,
    live: {
      venue: 'Red Barn Fairgrounds',
      city: 'Missoula',
      country: 'United States',
      notes: ['Five years after the storm. The barn has a lightning conductor now; it was given a song.'],
    },
    review: 'Back under the roof of the thunderstorm. The sky is clear, and they almost seem to miss it.',
    discs: [
      {
        title: 'Set One',
        tracks: 'Tuning & Weather Report · Lightning Rod · Saltwater Mandolin · Long Way to Lolo',
      },
      { title: 'Set Two', tracks: 'Nine Hundred Nights · Biscuit’s Reel · Hollow Pines · Ferry Hymn' },
    ],
  },
  {
    key: 'first-light-second-coffee',
    artists: ['glass-harbour'],
    title: 'First Light, Second Coffee',
    date: '20190315',
    genres: ['Pop/Rock', 'Dream Pop'],
    label: 'Polar Lane',
    service: 'TIDAL',
    outside: true,
    review: 'Music for standing at a window. It is over an hour long and asks for nothing.',
    discs: [
      {
        tracks:
          'First Light · Tram Wires · Seven Hills, Seven Umbrellas · Second Coffee · Slow Ferry · Harbour Glass · Wet Wool',
      },
    ],
  },
  {
    key: 'an-attempt',
    artists: ['long-name-society'],
    title:
      'An Attempt to Finish in One Afternoon All Nine Songs That Were Found in the Piano Stool of the Late Mrs. Van der Eecken, with an Introduction and Two Apologies',
    date: '20170224',
    genres: ['Pop/Rock', 'Singer-Songwriter'],
    label: 'Halte',
    review: 'The title takes longer than the first song. Both are worth it.',
    discs: [
      {
        tracks:
          'Introduction · A Song That Begins Very Well, Goes On Rather Well, and Then Was Interrupted by a Telephone Call from the Gas Company in the Spring of 1961 · Waltz without a Middle · First Apology · Untitled (Coffee Stain) · Untitled (Other Coffee Stain) · The Last Verse Only · Second Apology · Fin',
      },
    ],
  },
  {
    key: 'thank-you-gerald',
    artists: ['lena-marrowby'],
    title: 'Thank You, Gerald',
    date: '20220408',
    genres: ['R&B', 'Neo-Soul'],
    label: 'Quayside',
    pick: true,
    review:
      'Named after the singer who did not come. Low notes first, words later, and not one too many of either.',
    discs: [
      {
        tracks:
          'Where’s Gerald · Four Strings · Rent Day · Honest Weather · Bassline for My Aunt · Slow Lift · You Could Have Called · Thank You, Gerald',
      },
    ],
  },
  {
    key: 'harbourside',
    artists: ['idris-okonjo-bell', 'lena-marrowby'],
    title: 'Harbourside',
    date: '20230922',
    genres: ['R&B', 'Neo-Soul'],
    type: 'ExtendedPlay',
    label: 'Quayside',
    service: 'TIDAL',
    outside: true,
    review: 'Two neighbours, one microphone, four songs. One hopes for more neighbours like that.',
    discs: [{ tracks: 'Harbourside · Your Washing on My Line · Two Kettles · Quarter to Always' }],
  },
  {
    key: 'missing-key',
    artists: ['sundial-choir'],
    title: 'The Missing Key',
    date: '20140613',
    genres: ['R&B', 'Folk'],
    label: 'Porch Light',
    service: 'Qobuz',
    outside: true,
    review: 'Eleven voices walk around an F sharp that isn’t there, and one begins to hear it.',
    discs: [
      {
        tracks:
          'Morning, Everybody · Sundial · Around the F Sharp · River Gets Its Way · Carry the Chairs · Shade Moves On · Amen with Handclaps',
      },
    ],
  },
  {
    key: 'las-tias',
    artists: ['ximena-luzarra'],
    title: 'Las tías',
    date: '20190215',
    genres: ['Latin', 'Bolero'],
    label: 'Cerro Alegre',
    review: 'Ten boleros, learnt at an ironing board. The steam is real.',
    discs: [
      {
        tracks:
          'Plancha y vapor · Carta sin sello · Tía Rosaura · Media luz, media voz · El último tranvía · Tía Inés no perdona · Naranjas · Buenas noches, radio',
      },
    ],
  },
  {
    key: 'escalera-de-noche',
    artists: ['orquesta-medianoche'],
    title: 'Escalera de noche',
    date: '20080118',
    genres: ['Latin', 'Son'],
    label: 'Cerro Alegre',
    service: 'TIDAL',
    outside: true,
    review:
      'Recorded on the steps themselves. In the third number somebody comes home and is greeted by the trombones.',
    discs: [
      {
        tracks:
          'Peldaño uno · Son del vecino · Llega Don Ernesto · Gato en la baranda · La subida · Doce y pico · Baja conmigo',
      },
    ],
  },
  {
    key: 'weekday-weekend',
    artists: ['paper-crane-district'],
    title: 'Weekday / Weekend',
    date: '20210416',
    genres: ['Hip-Hop', 'Instrumental Hip-Hop'],
    label: 'Kōri',
    service: 'KKBOX',
    outside: true,
    review: 'One side each. The weekend wins, but Wednesday has the better drums.',
    discs: [
      { title: 'Weekday', tracks: 'Monday Sampler · Bento · Platform 4 · Wednesday’s Drums' },
      { title: 'Weekend', tracks: 'Lie In · Crane Folding · Arcade · 日曜日の夜' },
    ],
  },
  {
    key: 'service-not-included',
    artists: ['tall-order'],
    title: 'Service Not Included',
    date: '20240315',
    genres: ['Hip-Hop'],
    label: 'Quayside',
    explicit: true,
    pick: true,
    review:
      'Four years of bad tips, paid back with interest. Do not play it in a restaurant; do play it after one.',
    discs: [
      {
        tracks:
          'Table Nine · Still or Sparkling · Skit: The Sommelier · Well Done · Split the Bill · Chef’s Hands · Table for Two, Sir? · Service Not Included',
      },
    ],
  },
  {
    key: 'three-chairs',
    artists: ['trio-halbmond'],
    title: 'Three Chairs',
    date: '20180511',
    genres: ['Jazz', 'Piano Trio'],
    label: 'Glockengut',
    review: 'They listen to each other as others play. The pauses alone are worth the price.',
    discs: [
      {
        tracks:
          'Triangle · Left Chair · Right Chair · The One by the Window · Halbmond · Tea for the Drummer · Lamp Off',
      },
    ],
  },
  {
    key: 'half-past-blue',
    artists: ['trio-halbmond', 'mirela-vasko'],
    title: 'Half Past Blue',
    date: '20211105',
    genres: ['Jazz', 'Vocal Jazz', 'Piano Trio'],
    label: 'Glockengut',
    service: 'Qobuz',
    outside: true,
    review: 'A fourth chair, for a singer. She hardly sits down.',
    discs: [
      {
        tracks:
          'Half Past Blue · Borrowed Key · Lisbon, Leipzig · A Chair for Mirela · Whistle It Anyway · Last Train, First Bakery',
      },
    ],
  },
  {
    key: 'night-on-the-roof',
    artists: ['sea-shadows'],
    title: 'ليلة على السطح',
    date: '20190906',
    genres: ['Electronic', 'Downtempo'],
    label: 'Depot',
    format: 'Alac',
    review:
      'A night on the roof, from the evening breeze to the first boats. The oud leads, the machine follows, the harbour does what it likes.',
    discs: [
      { tracks: 'نسيم المساء · ليلة على السطح · قارب صغير · شاي بالنعناع · أضواء الميناء · قبل الفجر' },
    ],
  },
  {
    key: 'ice-goes-out',
    artists: ['slow-rivers-choir'],
    title: 'Ледоход',
    date: '20050408',
    genres: ['Classical', 'Folk'],
    label: 'Havnefront',
    service: 'Qobuz',
    outside: true,
    review:
      '“The Ice Goes Out”: songs for the week in which a river begins to move, sung by thirty people who have waited for it.',
    discs: [{ tracks: 'Тихая вода · Ледоход · Песня паромщика · Белая ночь · Берег · Домой' }],
  },
  {
    key: 'sideways',
    artists: ['crab-disco'],
    title: '↔️ Sideways 🌊🌊🌊',
    date: '20220401',
    genres: ['Electronic', 'Downtempo'],
    label: 'Kammarljus',
    review: 'It is hard to review a crab. One dances, in one direction.',
    discs: [{ tracks: '🦀 · Pinch Me · Low Tide Lounge 🌙 · Sideways · Ten Legs, No Plan · 🪩🪩🪩' }],
  },
  {
    key: 'depot-at-rest',
    artists: ['linka-nula'],
    title: 'Depot at Rest',
    date: '20200103',
    genres: ['Electronic', 'Ambient'],
    label: 'Depot',
    service: 'TIDAL',
    outside: true,
    review: 'Forty parked trams, recorded while they cooled.',
    discs: [{ tracks: 'Row One · Row Two · Somebody Left the Heating On · Row Three' }],
  },
  {
    key: 'sisters',
    artists: ['yuki-tanamori', 'kotone-tanamori'],
    title: 'Sisters, with River',
    date: '20220610',
    genres: ['Electronic', 'Ambient', 'Chamber Music'],
    label: 'Kōri',
    pick: true,
    review:
      'Koto and tape, upstream and downstream. The river was recorded last and plays as if it had known the piece for years.',
    discs: [
      {
        tracks:
          'Upstream · Thirteen Strings · Stepping Stones · The Bridge at Noon · Younger Sister · Downstream',
      },
    ],
  },
  {
    key: 'everling-nocturnes',
    artists: ['teodora-mahr'],
    title: 'August Everling: Nocturnes from Next Door',
    date: '20210122',
    genres: ['Classical', 'Solo Piano'],
    label: 'Havnefront',
    discs: [{ tracks: '' }],
    works: ['august-nocturnes'],
    review: 'Mahr plays as if somebody were asleep behind the wall, which is how it was.',
  },
  {
    key: 'cat-concertos',
    artists: ['rota-vespera', 'nordhavn-chamber'],
    title: 'Brentazzi: Concertos for Seven Cats',
    date: '20170929',
    genres: ['Classical', 'Baroque'],
    label: 'Havnefront',
    service: 'Qobuz',
    outside: true,
    discs: [{ tracks: '' }, { tracks: '' }],
    works: ['brentazzi-minuccia', 'brentazzi-generale'],
    review: 'Two of the seven are here, the fast one and the fat one. Gut strings, naturally.',
  },
  {
    key: 'telegraph-pieces',
    artists: ['nordhavn-chamber', 'pieter-holm'],
    title: 'Lindqvarn: Telegraph Pieces · Everling: Symphony No. 4',
    date: '20190405',
    genres: ['Classical', 'Orchestral'],
    label: 'Havnefront',
    discs: [{ tracks: '' }, { tracks: '' }],
    works: ['lindqvarn-kattegat', 'everling-symphony-4'],
    review:
      'Holm’s second recording of the symphony is faster by four minutes. He says that he has learnt to trust the horns.',
  },
  {
    key: 'harbour-songs',
    artists: [],
    title: 'Harbour Songs: Twelve Towns, One Tide',
    date: '20161021',
    genres: ['Folk', 'Latin', 'Jazz'],
    label: 'Polar Lane',
    review:
      'Everybody was asked for a song about the nearest harbour. The band from Missoula chose a river and was allowed to.',
    discs: [
      {
        tracks:
          'halden-winter — Harbour Master · faroles-de-abril — Farolera · saltmarsh-radio — Half Tide · glass-harbour — Slow Ferry · mirela-vasko — The Moon Over Alcântara · maren-skjelvik — Oilskin · hollow-pines-revival — Ferry Hymn · sea-shadows — أضواء الميناء',
      },
    ],
  },
]

// Names that stand for no real artist, as tags and catalogues have them.
const otherNames = [
  'various',
  'various artists',
  'various artist',
  'unknown artist',
  'artisti vari',
  'v.a.',
  'va',
  'artistes divers',
  'artistas variados',
  'blandade artister',
  'diverse artists',
  'multiple artists',
  'various recording',
  'various recordings',
  'various composers',
  'various soundtrack',
  'misc',
  'sampler',
  'karaoke',
  'compilation',
  'unknown',
  'verschillende artiesten',
  'unknown composer',
  'anon.',
  'anonymous',
  'anonymous composer',
  'traditional',
  'traditional argentinian',
  'traditional bluegrass',
  'traditional german chorale',
  'traditional german liturgy',
  'traditional lullaby',
  'traditional spiritual',
  'traditional tajik / uzbek / bukharan jewish',
  'caribbeantraditional',
]
/** Each as "irish traditional". */
const traditions = `
  irish, afghan / tajik, afghan, african, albanian, algerian, american, appalachian, arabic,
  arabic-andalusian, armenian, australian, austrian, balinese, balkan, basque, belarusian, belgian,
  berber, bohemian, bolivian, brazilian, breton, british isles, buddhist, bulgarian, burundi,
  byzantine, canadian, carpatho-rusyns (ruthenian), catalan, celtic, chanukah, cherokee, chilean,
  chinese, christmas, cornish, corsican, croatian, cuban, czech, danish, dutch, ecuadoran, egyptian,
  english, estonian, ethiopian, faroese, finnish, flamenco, flemish, french, gaelic, galician,
  georgian, german, greek, guadeloupe, guernsey, gypsy, haitian, hawaiian, hungarian, icelandic,
  indian, indonesian, iranian / afghan, iranian, israeli, italian, japanese, javanese, jewish,
  kazakh / mongol, kazakh, klezmer, korean, kyrgyz, latvian, lebanese, lithuanian, luxembourgish,
  macedonian, malian, maori, mexican, moldavian, mongolian, moravian, native american, neapolitan,
  norwegian, nova scotia, occitan, paraguayan, persian, peruvian, philippine, polish, puerto rican,
  qaraqalpak, qawwal, quaker, quebecois, romanian, russian, sardinian, scottish, senegalese,
  sephardic, serbian, shaker, shetland islands, siberian, sicilian, silesian, slovak, slovenian,
  south american, spanish, sufi, sundanese, swedish, swiss, syrian orthodox, syrian, taiwanese,
  tatar, tibetan, tongan, tunisian, tur'abdin, turkish, tuvan, tyrolean, ukrainian, uruguyan,
  uyghur, uzbek / tajik, uzbek, venezuelan, vietnamese, welsh, yemeni, yugoslavian, zimbabwe`

const names = new Set([
  ...otherNames,
  ...traditions.split(',').map(place => `${place.trim().replace(/\s+/g, ' ')} traditional`),
])

/** "Various Artists", "Traditional" and their like. */
export const isNameOnlyArtistName = (name: string): boolean => names.has(name.toLowerCase())

/** What is sung: verses of four lines with a refrain between them, for songs of one kind or another. */
interface Book {
  /** For albums with one of these genres; the last book is for all others. */
  genres?: string[]
  /**
   * Each inner array is one verse. songFor takes three neighbouring verses from a random starting
   * place and wraps round at the end, so a book needs at least three for a song without a repeated
   * verse. The shortest books here have four.
   */
  verses: string[][]
  /**
   * One of these is drawn for a song and comes back after each of its verses. The list must not be
   * empty: there would be nothing to draw, and the cast in songFor would let undefined through as
   * a refrain.
   */
  refrains: string[][]
}

/**
 * Order matters, because songFor searches from the front and takes the first book that fits. A
 * song tagged both 'Jazz' and 'Latin' gets the Latin book, whichever tag comes first. The book
 * without genres fits everything, so it has to stay last; a book placed after it would never be
 * reached. Genre names are compared whole, so 'Vocal Jazz' alone does not match 'Jazz' and falls
 * through to the last book.
 */
const books: Book[] = [
  {
    genres: ['Latin'],
    verses: [
      [
        'La luz del puerto se quedó dormida',
        'y el café se enfría junto al mar',
        'tú dijiste «vuelvo en seguida»',
        'y el reloj no supo qué contar',
      ],
      [
        'Dejé la llave bajo la maceta',
        'por si un día te cansas de viajar',
        'la escalera guarda tu silueta',
        'y el gato no te quiere olvidar',
      ],
      [
        'Pasó el tranvía con las puertas abiertas',
        'nadie bajó, nadie quiso subir',
        'las ventanas se quedan despiertas',
        'cuando la ciudad se va a dormir',
      ],
      [
        'Mi tía dice que el amor se plancha',
        'con paciencia y con un poco de vapor',
        'que la noche es larga y es muy ancha',
        'y que siempre queda sitio alrededor',
      ],
    ],
    refrains: [
      [
        'Ay, no vuelvas temprano',
        'que la noche acaba de empezar',
        'dame la mano, dame la mano',
        'que el farol ya sabe bailar',
      ],
      [
        'Farolera, farolera',
        'déjame una luz en la escalera',
        'si no vuelvo en primavera',
        'volveré cuando se pueda',
      ],
    ],
  },
  {
    genres: ['Folk', 'Nordic Folk'],
    verses: [
      [
        'The ferry has a bench for those who linger',
        'The kiosk sells the weather by the cup',
        'You wrote the hour of sailing on your finger',
        'And washed your hands before the boat came up',
      ],
      [
        'My brother’s coat still has the sea inside it',
        'A ticket and a button and some sand',
        'He said that if I’m cold I shouldn’t hide it',
        'And put the other glove into my hand',
      ],
      [
        'There are eleven words for rain, she told me',
        'And one for when it stops, which no one needs',
        'I had a roof, I had a stove to hold me',
        'A kettle and a box of garden seeds',
      ],
      [
        'They hung the nets up where the light comes slanting',
        'And someone tuned a fiddle by the door',
        'We hadn’t planned on singing or on chanting',
        'We’d only come to mend what the nets wore',
      ],
      [
        'The snow fence leans the way that old men listen',
        'The road behind it doesn’t come from far',
        'All night I watched the harbour ice-light glisten',
        'And took a trawler’s lantern for a star',
      ],
    ],
    refrains: [
      [
        'Oh, hold the boat, hold the boat',
        'There’s one more on the hill',
        'With half a song and half a coat',
        'And running, running still',
      ],
      [
        'So leave a light on in the kitchen',
        'And I will know the way',
        'The night is long but I am stitching',
        'The edges to the day',
      ],
    ],
  },
  {
    genres: ['R&B', 'Jazz'],
    verses: [
      [
        'You talk like Sunday, slow and in no hurry',
        'You stir your tea as if it were the sea',
        'And everything I’d saved up for my worry',
        'Gets up and puts its hat on, quietly',
      ],
      [
        'The moon came late and blamed it on the tramline',
        'The waiter yawned and turned the chairs around',
        'You said one more, and I said that’s a damn fine',
        'Idea, and the bass player sat down',
      ],
      [
        'I know your step three landings from the doorway',
        'I know your keys, I know the way they fall',
        'I’ve loved you in the plain and in the poor way',
        'The way you love a window in a wall',
      ],
      [
        'Somebody else’s umbrella on my shoulder',
        'Somebody else’s song inside my head',
        'I’m not so young, but darling, I’ve been older',
        'On mornings when I should have stayed in bed',
      ],
    ],
    refrains: [
      [
        'Say it plain, say it plain',
        'I don’t need it twice',
        'Warm as bread and soft as rain',
        'Plain is very nice',
      ],
      [
        'Stay a while, the lamp is low',
        'The kettle’s on its way',
        'There’s nowhere that we have to go',
        'Till some time after May',
      ],
    ],
  },
  {
    verses: [
      [
        'The kettle knows the time before I do',
        'You left a window open in the rain',
        'And every lamp along the harbour blew',
        'A little smoke and lit itself again',
      ],
      [
        'I counted all the stations on the line',
        'The last one had your name without the end',
        'We said that we would both of us be fine',
        'And one of us was only being kind',
      ],
      [
        'So hold the door, the night is running late',
        'There’s bread enough for anyone who came',
        'The morning doesn’t mind if you should wait',
        'It only ever asks you for your name',
      ],
      [
        'We parked beside the pier and ate from paper',
        'The gulls were better dressed than you and I',
        'You said that you’d explain it to me later',
        'And then it rained, and no one wondered why',
      ],
      [
        'There’s petrol-station flowers on the dashboard',
        'A map of somewhere neither of us went',
        'I kept the change, I kept the broken passcard',
        'I kept the part of every word you meant',
      ],
      [
        'The radio is talking to the dishes',
        'The neighbours’ boy is learning how to drum',
        'I’ve got a list of very modest wishes',
        'And you are standing next to number one',
      ],
    ],
    refrains: [
      [
        'Oh, sing it low, the neighbours are asleep',
        'Oh, sing it slow, the road is far from done',
        'Some promises are easier to keep',
        'When two of us are walking home as one',
      ],
      [
        'Turn it up, turn it up',
        'There’s a little left of the night',
        'Half a moon in a paper cup',
        'And every signal green or bright',
      ],
      [
        'And I’ll be good, occasionally poor',
        'Variable, three or four',
        'Losing my way to your front door',
        'And finding it once more',
      ],
    ],
  },
]

/** The lines of a song, with an empty one after each verse. */
export function songFor(genres: readonly string[], chance: { below(limit: number): number }): string[][] {
  // The book's own list is renamed so that it does not hide the parameter of the same name. An
  // empty genres list matches none of the named books and ends at the last one, which has no list.
  // That last book is also why the cast holds: find can't come back empty-handed while it is
  // there.
  const book = books.find(({ genres: own }) => !own || own.some(genre => genres.includes(genre))) as Book
  // The verse is drawn before the refrain, and both draws advance the same chance. Swapping them,
  // or adding a draw in between, would give other words for the same seed.
  const first = chance.below(book.verses.length)
  // Drawn once, outside the loop below, so that all three refrains of a song are the same. The
  // arrays are handed out as they stand in books, not copied; a caller that changed a line would
  // change it for later songs too.
  const refrain = book.refrains[chance.below(book.refrains.length)] as string[]
  // Gives six blocks of lines, verse and refrain by turns; flatMap removes just the outer level,
  // so each block stays an array. With four verses and first at 3, the verses are 3, 0 and 1: the
  // remainder brings 4 and 5 back to the start of the book, where a plain index would run past its
  // end.
  return [0, 1, 2].flatMap(number => [
    book.verses[(first + number) % book.verses.length] as string[],
    refrain,
  ])
}

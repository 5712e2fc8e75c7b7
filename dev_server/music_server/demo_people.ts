/*
 * Fills the demo server with two people and their past: library, favorites, ratings, playlists,
 * tags, things to listen to later, recents and plays. It writes into the user data that phones
 * later read and edit, partly through the same calls that edits use and partly straight into the
 * tables, where keys must be built as the edits build them. Times are counted back from the shared
 * clock, so the history looks recent at each start. Random choices come from generators seeded
 * with fixed texts, not from chance at run time.
 */
import { clock } from '#common/clock.ts'
import { idOf, type Library, type Track } from '../library/library.ts'
import { hashOf, Seeded } from '../library/seeded.ts'
import { inLibraryWith } from './edits.ts'
import { imageUri, musicFolder } from './metadata.ts'
import { listenLaterKey, type UserData } from './user_data.ts'

/** The two people of the demo server. */
export const profileIds = {
  ada: '2b1f0c52-6d7e-4c3a-8a55-0f1f6a3f9e01',
  family: '9c7e4d10-3b2a-4f6b-b1d8-7a5c2e8d4f02',
}
const { ada, family } = profileIds

/**
 * Takes minutes, so days have to be given as 60 * 24 times their number.
 */
const ago = (minutes: number) => new Date(clock.now() - minutes * 60_000).toISOString()

/** What they have been doing so far. */
export function furnish(userData: UserData, library: Library): void {
  const { all } = userData
  // Phones show the latest one first.
  for (const [profileId, name] of [
    [family, 'Family'],
    [ada, 'Ada'],
  ] as const)
    all.profiles.set(profileId, { profileId, name, imageUri: imageUri.other('profile', profileId) })
  all.locations.set(musicFolder, { locationId: musicFolder, name: 'Music', isAvailable: true })
  fillLibraries(userData, library)
  addMarks(userData)
  addPlaylists(userData, library)
  addTags(userData)
  addListenLater(userData)
  addRecents(userData, library)
  addPlays(userData, library)
}

/** Phones play whole collections by the tracks that they know; to fetch 100,000 would keep them busy for long. */
const knownTracks = ({ albums, tracks }: Library): readonly Track[] =>
  [...tracks.values()].slice(0, 500).filter(({ albumId }) => !albums.get(albumId)?.outside)

/**
 * Gives both people the same library. Albums from outside are passed over, and so are their
 * tracks, which knownTracks leaves out already.
 */
function fillLibraries(userData: UserData, library: Library): void {
  for (const album of library.albums.values()) {
    if (album.outside) continue
    for (const profileId of [ada, family]) {
      userData.mark({ objectType: 'album', objectId: album.id, marker: 'library', profileId })
    }
  }
  // Keyed by object id, so an artist heard on thirty tracks is marked once for each person instead
  // of thirty times.
  const kept = new Map(knownTracks(library).flatMap(track => [...inLibraryWith(track)]))
  for (const [objectId, objectType] of kept) {
    for (const profileId of [ada, family])
      userData.mark({ objectType, objectId, marker: 'library', profileId })
  }
}

/**
 * Each row names the person, the marker, the kind of object and its keys. The kind also picks the
 * function of idOf that turns a key into an id, so a key has to stand in a row of its own kind.
 */
const marks = [
  [ada, 'favorite', 'album', ['net-loft', 'after-the-last-tram', 'linka-911', 'everling-lausitz']],
  [ada, 'favorite', 'artist', ['mirela-vasko', 'saltmarsh-radio', 'jonas-everling']],
  [
    ada,
    'favorite',
    'track',
    ['net-loft-1-2', 'shipping-forecast-1-6', 'few-adjectives-1-8', 'winter-glass-1-5'],
  ],
  [family, 'banned', 'track', ['rude-drums-1-5']],
  [family, 'favorite', 'album', ['the-kitchen', 'no-volver-temprano', 'sideways']],
  [family, 'favorite', 'artist', ['clara-vennholt', 'halden-winter', 'crab-disco']],
  [family, 'favorite', 'track', ['the-kitchen-1-1', 'rude-drums-1-1', 'net-loft-1-1']],
] as const

function addMarks(userData: UserData): void {
  for (const [profileId, marker, objectType, keys] of marks) {
    for (const key of keys) userData.mark({ objectType, objectId: idOf[objectType](key), marker, profileId })
  }
  for (const [key, rating] of [
    ['net-loft', 10],
    ['neon-estuary', 8],
    ['ring-road', 5],
  ] as const) {
    const albumId = idOf.album(key)
    // The key is the profile, a space and the album, just as applyEdit writes it. A new rating
    // from a phone thus replaces this one instead of standing beside it.
    userData.all.albumRatings.set(`${ada} ${albumId}`, { albumId, profileId: ada, rating })
  }
  for (const relativePath of ['Brass Foundry Nine', 'Wren Calloway/Few Adjectives']) {
    // The order of these fields matters, because their values joined make the key: location, path,
    // profile, mark. applyEdit joins them in the same order; with another one here, a phone
    // couldn't take the favorite away again.
    const entry = { locationId: musicFolder, relativePath, profileId: ada, mark: 'favorite' } as const
    userData.all.folderMarks.set(Object.values(entry).join(' '), entry)
  }
}

function addPlaylists(userData: UserData, library: Library): void {
  const root = idOf.playlistFolder('root')
  const evenings = idOf.playlistFolder('evenings')
  const guests = idOf.playlistFolder('guests')
  // The folders nest: Evenings lies in the root and With Guests in Evenings, so phones get a
  // playlist that is three folders deep.
  userData.setFolder({ playlistFolderId: root, name: 'root', parentId: null })
  userData.setFolder({ playlistFolderId: evenings, name: 'Evenings', parentId: root })
  userData.setFolder({ playlistFolderId: guests, name: 'With Guests', parentId: evenings })
  const own = { profileId: ada, curatedBy: null, coverImageUri: null, type: 'tarn', focusFilterBlob: null }
  const rights = { canEdit: true, canDelete: true, isDownloadSupported: true }
  for (const [key, name, parentId, count, genres] of [
    ['sunday-breakfast', 'Sunday Breakfast', root, 14, ['Nordic Folk', 'Singer-Songwriter', 'Vocal Jazz']],
    ['rain-on-the-window', 'Rain on the Window', evenings, 12, ['Ambient', 'Solo Piano', 'Dream Pop']],
    ['washing-up', 'Washing Up, Loudly', evenings, 16, ['Indie Pop', 'Son', 'Instrumental Hip-Hop']],
    ['long-way-north', 'The Long Way North', root, 60, ['Folk', 'Pop/Rock', 'Electronic', 'Jazz']],
    ['table-for-eight', 'Table for Eight', guests, 20, ['Vocal Jazz', 'Neo-Soul', 'Bolero']],
  ] as const) {
    // The items come without ids of their own, like new entries from a phone.
    const items = chosenFrom(library, genres, count)
    userData.setPlaylist({ ...own, ...rights, playlistId: idOf.playlist(key), name, parentId, items })
  }
}

function chosenFrom(library: Library, genres: readonly string[], count: number) {
  // Seeded with the joined genre names, so the selection depends on those and on the library, not
  // on the playlist's name. Each matching track draws one number and is sorted by it, which
  // shuffles the list; one genre in common is enough to match. If fewer than `count` tracks match,
  // the playlist is just shorter.
  const chance = new Seeded(genres.join())
  return knownTracks(library)
    .filter(({ albumId }) => library.albums.get(albumId)?.genres.some(genre => genres.includes(genre)))
    .map(({ id }) => ({ id, order: chance.next() }))
    .sort((one, other) => one.order - other.order)
    .slice(0, count)
    .map(({ id }) => ({ playlistItemId: null, trackId: id }))
}

function addTags(userData: UserData): void {
  for (const [key, name, albumKeys] of [
    ['on-the-shelf', 'On the vinyl shelf', ['foundry-hours', 'ring-road', 'no-volver-temprano']],
    ['lent', 'Lent to Joss', ['the-attic', 'neon-estuary']],
    ['sleep', 'For falling asleep', ['winter-glass', 'everling-nocturnes', 'sisters', 'keeper-of-the-lamp']],
  ] as const) {
    const items = albumKeys.map(idOf.album).map(objectId => ({
      objectType: 'album',
      objectId,
      imageUri: imageUri.album(objectId),
    }))
    userData.setTag({ tagId: idOf.tag(key), profileId: ada, name, items })
  }
}

function addListenLater(userData: UserData): void {
  for (const [index, [objectType, objectId]] of [
    ['album', idOf.album('summer-tape')],
    ['album', idOf.album('seven-rooms')],
    ['artist', idOf.artist('glass-harbour')],
    ['album', idOf.album('three-chairs')],
    ['track', idOf.track('las-tias-1-3')],
    // Of a kind that only later phones know.
    ['podcast', '200:1:below-deck'],
  ].entries() as ArrayIterator<[number, [string, string]]>) {
    // Both people get the same list, in entries of their own, so one can remove an item without
    // the other losing it.
    for (const profileId of [ada, family]) {
      const object = { objectType, objectId, profileId }
      // The entries lie 900 minutes, or 15 hours, apart: the first is from now, the second from 15
      // hours ago, the sixth from 75 hours ago. The ending turns from Z into +00, another way to
      // write UTC.
      const timestamp = ago(index * 900).replace('Z', '+00')
      userData.all.listenLaterItems.set(listenLaterKey(object), {
        ...object,
        timestamp,
        status: 'listenLater',
      })
    }
  }
}

function addRecents(userData: UserData, { albums }: Library): void {
  // Oldest first: the first entry is set 8000 minutes back, the eighth 8000 - 7 * 900 = 1700. What
  // is added at the end becomes the most recent, and from a ninth further entry on the time would
  // lie in the future.
  const played: [string, object][] = [
    ['album', { albumId: idOf.album('the-good-ones') }],
    ['artist', { artistId: idOf.artist('clara-vennholt') }],
    ['album', { albumId: idOf.album('linka-911') }],
    ['album', { albumId: idOf.album('harbour-songs') }],
    ['composition', { compositionId: idOf.composition('everling-symphony-4') }],
    ['album', { albumId: idOf.album('winter-glass') }],
    ['album', { albumId: idOf.album('thank-you-gerald') }],
    ['album', { albumId: idOf.album('far-side-of-the-fjord') }],
  ]
  for (const profileId of [ada, family]) {
    for (const [index, [kind, object]] of played.entries())
      userData.addRecent({ profileId, type: 'play', [kind]: object }, ago(8000 - index * 900))
    // Searches follow the same pattern, at 600, 400 and 200 minutes ago, and so are newer than the
    // plays above.
    for (const [index, text] of ['wedding songs', 'ferry', 'slow piano'].entries())
      userData.addRecent({ profileId, type: 'search', text }, ago(600 - index * 200))
  }
  // Looks at the first 60 albums and not at the whole library. Filtering makes a new list, so the
  // sort in place below leaves the library's order alone.
  const added = [...albums.values()].slice(0, 60).filter(({ outside }) => !outside)
  added.sort((one, other) => other.importDate.localeCompare(one.importDate))
  // The eight newest imports, under no profile, as applyEdit does it when an album is added.
  for (const { id: albumId, importDate } of added.slice(0, 8))
    userData.addRecent({ profileId: null, type: 'add_to_library', album: { albumId } }, importDate)
}

/** Everybody has some artists to whom they come back all the time. */
function addPlays(userData: UserData, library: Library): void {
  const heard = knownTracks(library)
  for (const profileId of [ada, family]) {
    // One generator for each person, seeded with the profile id. The calls below draw from it in
    // turn, so an additional draw anywhere in the loop changes all the plays after it.
    const chance = new Seeded(profileId)
    // The hash takes in the person and the track's first artist, so an artist's tracks are loved
    // together or not at all, and each person has favorites of their own. The remainder keeps
    // about one artist in four.
    const loved = heard.filter(({ artistIds }) => hashOf(`${profileId}${artistIds[0]}`) % 4 === 0)
    for (let count = 0; count < 400; count++) {
      // About six draws in ten go to the loved tracks; the others go to everything heard, loved
      // ones included. If a quarter of the tracks is loved, that gives them 0.6 + 0.4 * 0.25 = 0.7
      // of the plays.
      const { id: trackId, seconds: playedSeconds } = chance.pick(chance.next() < 0.6 ? loved : heard)
      // Half of it within the last weeks, the rest within a year.
      const timestamp = ago(chance.below(60 * 24 * (count % 2 === 0 ? 28 : 365)))
      // The play counts as complete, with the track's whole length.
      userData.addPlay({ profileId, trackId, playedSeconds, startedAt: timestamp, timestamp })
    }
  }
}

const albums = new Set([47, 62, 103, 121, 166, 190, 195, 200, 205, 219])
const artists = new Set([49, 94, 99, 104, 122, 167, 191, 201, 220])
const compositions = new Set([100, 106, 116, 124, 174, 193])

/** An id of the server begins with a number that tells its kind; the rest is the server's own business. */
const typeOf = (objectId: string): number => {
  const [first = ''] = objectId.split(':')
  return /^\d+$/.test(first) ? Number(first) : Number.NaN
}

/** Tells the kind of an object where only its id is at hand. */
export const Kestid = {
  isAlbum: (objectId: string): boolean => albums.has(typeOf(objectId)),
  isArtist: (objectId: string): boolean => artists.has(typeOf(objectId)),
  isComposition: (objectId: string): boolean => compositions.has(typeOf(objectId)),
}

/*
 * Stores four kinds of marks that share one shape: a profile, an object and a key joined from
 * both. The constructor derives the key, the `get` methods build the same key again to find a
 * record through `storedMark`, and `markedObjectIds` cuts the object ids back out of it. All three
 * therefore depend on `keyOf`, and a change to its format would leave stored records unfindable.
 */
import type { Box } from '#platform/object_store/box.ts'
import { entity, type Given, hashIndex, integer, naturalKey, optional, text } from './entity.ts'

/**
 * Without a profile the word null takes its place: an undefined profile and object `a-1` give
 * `null-a-1`, while profile `p` gives `p-a-1`. With an empty object id it yields just the prefix,
 * `p-`, whose length of 2 tells `markedObjectIds` where to cut. Cutting by length leaves hyphens
 * within the ids alone.
 */
const keyOf = (profileId: string | undefined, objectId: string) => `${profileId ?? null}-${objectId}`

type MarkFields = Given<Mark, 'objectId'>

/** A profile's mark on a library object, as the server last reported it. */
class Mark {
  id = 0
  profileId: string | undefined
  objectId = ''
  /** One mark per profile and object. */
  key = ''

  /**
   * The key is set once, from the two ids. Changing `profileId` or `objectId` afterwards doesn't
   * renew it, and a mark made without fields keeps an empty key.
   */
  constructor(fields?: MarkFields) {
    if (!fields) return
    this.profileId = fields.profileId
    this.objectId = fields.objectId
    this.key = keyOf(fields.profileId, fields.objectId)
  }
}

/** Their keys tell what a profile has marked: with a hundred thousand, that takes a tenth of the time of reading them. */
export const markedObjectIds = (marks: Box<Mark>, profileId: string | undefined): string[] =>
  marks
    .query({ profileId })
    .values('key')
    .map(key => key.slice(keyOf(profileId, '').length))

/**
 * The lookup behind the `get` methods. The caller passes a function for the error, so it is made
 * only on a miss and each kind can throw its own class.
 */
function storedMark<Kind extends Mark>(
  marks: Box<Kind>,
  profileId: string,
  objectId: string,
  notFound: (key: string) => Error,
): Kind {
  const key = keyOf(profileId, objectId)
  // With `Kind` still open, the query is typed against the base class, which is where `key` is
  // declared. The cast back below holds because the box contains nothing but `Kind`.
  const mark = (marks as Box<Mark>).query({ key }).findFirst()
  if (!mark) throw notFound(key)
  return mark as Kind
}

export class FavoriteNotFound extends Error {
  override name = 'FavoriteNotFound'
}
export class LibraryItemNotFound extends Error {
  override name = 'LibraryItemNotFound'
}
export class BannedItemNotFound extends Error {
  override name = 'BannedItemNotFound'
}

export class Favorite extends Mark {
  static get(profileId: string, objectId: string, favorites: Box<Favorite>): Favorite {
    const notFound = () => new FavoriteNotFound(`Favorite for ${profileId} ${objectId} not found`)
    return storedMark(favorites, profileId, objectId, notFound)
  }
}

/** The object is in the library. */
export class LibraryItem extends Mark {
  static get(profileId: string, objectId: string, items: Box<LibraryItem>): LibraryItem {
    const notFound = (key: string) => new LibraryItemNotFound(`Library item with key ${key} not found`)
    return storedMark(items, profileId, objectId, notFound)
  }
}

export class BannedItem extends Mark {
  static get(profileId: string, objectId: string, items: Box<BannedItem>): BannedItem {
    const notFound = (key: string) => new BannedItemNotFound(`Banned item with key ${key} not found`)
    return storedMark(items, profileId, objectId, notFound)
  }
}

export class AlbumRating extends Mark {
  rating: number | undefined

  /**
   * The base constructor knows nothing of ratings, so the value is added after it. A rating of 0
   * is kept as 0; only a missing one is undefined.
   */
  constructor(fields?: MarkFields & { rating: number | undefined }) {
    super(fields)
    this.rating = fields?.rating
  }
}

/**
 * The natural key on `key` stands for profile and object together, so `objectId` needs no index.
 * The one on `profileId` serves `markedObjectIds`.
 */
export const favoriteEntity = entity(import.meta.url, Favorite, 30, '362601680537437172', [
  integer('id', 1, '9101958704671154613'),
  text('profileId', 2, '4438153751446560944', hashIndex(39, '2784743678716385582'), optional),
  text('objectId', 3, '1952471028662748120'),
  text('key', 4, '5037784780684456240', naturalKey(40, '6953185408200228957')),
])

export const libraryItemEntity = entity(import.meta.url, LibraryItem, 31, '5778489333048505173', [
  integer('id', 1, '1049106241936266359'),
  text('profileId', 2, '2230602346750790412', hashIndex(41, '7340832446269491345'), optional),
  text('objectId', 3, '8340530717007551565'),
  text('key', 4, '8281853785203270210', naturalKey(42, '5545647206892801942')),
])

export const bannedItemEntity = entity(import.meta.url, BannedItem, 42, '4770273918153062804', [
  integer('id', 1, '5359583410921177971'),
  text('profileId', 2, '9045072126914200514', hashIndex(60, '5450400897001945976'), optional),
  text('objectId', 3, '3214731950028292620'),
  text('key', 4, '1294490625131544652', naturalKey(61, '3348329366977414864')),
])

export const albumRatingEntity = entity(import.meta.url, AlbumRating, 43, '1472067816135225891', [
  integer('id', 1, '8832368479184681902'),
  text('profileId', 2, '1377984247810475380', hashIndex(62, '5788616151916162330'), optional),
  text('objectId', 3, '1490420999916925594'),
  integer('rating', 4, '7235119671912362913', optional),
  text('key', 5, '2281449836715168558', naturalKey(63, '3850432864027660621')),
])

/*
 * Describes two related record classes, and the model that maps their fields to stored properties,
 * for the store's test programs. Each entity ties a class to named properties, and the store makes
 * a box for each listed class. An album refers to its artist through a ToOne, of which the model
 * stores only the target's id.
 */
import { type EntityModel, PropertyFlag, PropertyType, type StoreModel } from '../model.ts'
import { ToOne } from '../to_one.ts'

export class Artist {
  id = 0
  name = ''
}

export class Album {
  id = 0
  albumId = ''
  title = ''
  year: number | undefined
  isLive = false
  addedAt: Date | undefined
  genres: string[] = []
  details: Record<string, unknown> | undefined
  readonly artist = new ToOne(Artist)

  /**
   * The model stores this text instead of `details`. It is serialized anew on each read, so
   * changes made inside the object count. An empty object gives "{}", and only missing details
   * give undefined.
   */
  get dbDetails(): string | undefined {
    return this.details && JSON.stringify(this.details)
  }

  /**
   * Text that isn't JSON makes this throw. A Date inside the details comes back as a string, since
   * JSON has no dates.
   */
  set dbDetails(text: string | undefined) {
    this.details = text === undefined ? undefined : JSON.parse(text)
  }
}

const { boolean, date, integer, text, texts, toOne } = PropertyType
/**
 * Used for `albumId` alone: an artist's name is unique too, but without `replaceOnConflict`.
 */
const naturalKey = PropertyFlag.hashIndex | PropertyFlag.unique | PropertyFlag.replaceOnConflict

export const artistEntity: EntityModel<Artist> = {
  name: 'Artist',
  type: Artist,
  id: 1,
  uid: '7463076453019332001',
  lastProperty: { id: 2, uid: '7463076453019332003' },
  properties: [
    { name: 'id', id: 1, uid: '7463076453019332002', type: integer, flags: PropertyFlag.id },
    {
      name: 'name',
      id: 2,
      uid: '7463076453019332003',
      type: text,
      flags: PropertyFlag.hashIndex | PropertyFlag.unique,
    },
  ],
}

export const albumEntity: EntityModel<Album> = {
  name: 'Album',
  type: Album,
  id: 3,
  uid: '7463076453019332004',
  lastProperty: { id: 12, uid: '7463076453019332016' },
  properties: [
    { name: 'id', id: 1, uid: '7463076453019332005', type: integer, flags: PropertyFlag.id },
    { name: 'albumId', id: 2, uid: '7463076453019332006', type: text, flags: naturalKey },
    {
      name: 'title',
      id: 3,
      uid: '7463076453019332007',
      type: text,
      flags: PropertyFlag.valueIndex,
      index: { id: 4, uid: '7463076453019332014' },
    },
    { name: 'year', id: 4, uid: '7463076453019332008', type: integer, optional: true, queried: true },
    { name: 'isLive', id: 5, uid: '7463076453019332009', type: boolean, queried: true },
    { name: 'addedAt', id: 7, uid: '7463076453019332010', type: date, optional: true, queried: true },
    { name: 'genres', id: 8, uid: '7463076453019332011', type: texts, queried: true },
    { name: 'dbDetails', id: 9, uid: '7463076453019332012', type: text, optional: true, queried: 'presence' },
    {
      name: 'artistId',
      id: 10,
      uid: '7463076453019332013',
      type: toOne,
      flags: PropertyFlag.valueIndex | PropertyFlag.indexWithoutZero,
      relation: 'artist',
      target: 'Artist',
    },
  ],
}

/**
 * The uid in `lastIndex` repeats that of the index on `title`, so the two must change together.
 */
export const libraryModel: StoreModel = {
  lastEntity: { id: 3, uid: albumEntity.uid },
  lastIndex: { id: 4, uid: '7463076453019332014' },
  entities: [artistEntity, albumEntity],
}

/** What a property holds. The codes stand in stored models. */
export const PropertyType = {
  boolean: 1,
  /** A whole number within the safe range. */
  integer: 6,
  text: 9,
  /** A `Date`. */
  date: 10,
  /** A `ToOne`. */
  toOne: 11,
  /** A list of texts. */
  texts: 30,
} as const
export type PropertyType = (typeof PropertyType)[keyof typeof PropertyType]

/** Bits of a property's `flags`. */
export const PropertyFlag = {
  id: 1,
  valueIndex: 8,
  unique: 32,
  /** The application gives the ids of this entity, not the store. */
  assignedId: 128,
  indexWithoutZero: 512,
  hashIndex: 2048,
  /** A put that meets a unique value of another record removes that record. */
  replaceOnConflict: 32768,
} as const

/** An id and a uid are given once and for ever; the uid also stays through renames. Uids are decimal texts: they exceed 2^53. */
export interface IdUid {
  readonly id: number
  readonly uid: string
}

export interface PropertyModel extends IdUid {
  /** The member of the entity class; for a to-one relation a name of its own. */
  readonly name: string
  readonly type: PropertyType
  /** The sum of its `PropertyFlag`s. */
  readonly flags?: number
  readonly index?: IdUid
  /** Reads as undefined where a record lacks it, not as "", 0, false, [] or the epoch. */
  readonly optional?: boolean
  /**
   * Queries may use it; those with an index always may. 'presence' for a large text of which queries only ask whether
   * it is there; 'often' where they are to be as fast as with an index, which the model doesn't have.
   */
  readonly queried?: boolean | 'presence' | 'often'
  /** For a to-one relation: the member that holds the `ToOne`, and the name of the entity it leads to. */
  readonly relation?: string
  readonly target?: string
}

/** A class whose instances can be made without arguments, to be filled from a record. */
export type EntityClass<T extends object> = new () => T

export interface EntityModel<T extends object = object> extends IdUid {
  readonly name: string
  readonly type: EntityClass<T>
  /** The highest property id ever given out, though that property may be gone. */
  readonly lastProperty: IdUid
  /** In ascending order of ids. */
  readonly properties: readonly PropertyModel[]
}

export interface StoreModel {
  readonly lastEntity: IdUid
  readonly lastIndex: IdUid
  readonly entities: readonly EntityModel[]
}

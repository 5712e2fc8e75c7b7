import {
  type EntityClass,
  type EntityModel,
  type IdUid,
  PropertyFlag,
  type PropertyModel,
  PropertyType,
} from '#platform/object_store/model.ts'
import { registerRecords } from '#platform/threads/codec.ts'

// How the stored objects are described. Ids and uids are for ever: a new entity, property or index takes the next id
// above the last one ever given out in `store_model.ts` or its entity, and a random uid; those of removed ones stay
// used up. A stored row of an earlier version lacks what came later, which then reads as absent.

/** What a new object is made from: these fields, and any others. Without an argument it is made for the store to fill. */
export type Given<T, Needed extends keyof T = never> = Pick<T, Needed> & Partial<T>

/** Sets the fields that are given. One that is undefined keeps its default. */
export function fill(object: object, fields: object | undefined): void {
  for (const [name, value] of Object.entries(fields ?? {})) {
    if (value !== undefined) (object as Record<string, unknown>)[name] = value
  }
}

type Trait = Partial<PropertyModel>

const property =
  (type: PropertyType) =>
  (name: string, id: number, uid: string, ...traits: Trait[]): PropertyModel =>
    Object.assign({ name, id, uid, type }, ...traits)

export const boolean = property(PropertyType.boolean)
export const integer = property(PropertyType.integer)
export const text = property(PropertyType.text)
export const texts = property(PropertyType.texts)
export const date = property(PropertyType.date)
export const toOne = property(PropertyType.toOne)

export const optional: Trait = { optional: true }
/** For a condition or an order; what has an index has it already. */
export const queried: Trait = { queried: true }
/** For one that few objects share, in a large box: the store finds them without looking at all. */
export const queriedOften: Trait = { queried: 'often' }
export const queriedForPresence: Trait = { queried: 'presence' }

/** The application gives the ids, not the store. */
export const assignedId: Trait = { flags: PropertyFlag.assignedId }

const indexed =
  (flags: number) =>
  (id: number, uid: string): Trait => ({ flags, index: { id, uid } })

const { hashIndex: hash, unique, replaceOnConflict, valueIndex: value, indexWithoutZero } = PropertyFlag
export const hashIndex = indexed(hash)
export const valueIndex = indexed(value)
export const relationIndex = indexed(value | indexWithoutZero)
/** A put fails when another object has the value. */
export const uniqueKey = indexed(hash | unique)
/** A put removes the other object that has the value. */
export const naturalKey = indexed(hash | unique | replaceOnConflict)

export const relatedBy = (relation: string, target: string): Trait => ({ relation, target })

/**
 * Describes the objects of one class and lets them travel between threads. The first property is the store's id;
 * `lastProperty` is needed where the last one given out is gone.
 */
export function entity<T extends object>(
  module: string,
  type: EntityClass<T>,
  id: number,
  uid: string,
  properties: readonly PropertyModel[],
  lastProperty: IdUid = properties.at(-1)!,
): EntityModel<T> {
  registerRecords(module, type)
  const [first, ...others] = properties as [PropertyModel, ...PropertyModel[]]
  const idProperty = { ...first, flags: (first.flags ?? 0) | PropertyFlag.id }
  return {
    name: type.name,
    type,
    id,
    uid,
    lastProperty: { id: lastProperty.id, uid: lastProperty.uid },
    properties: [idProperty, ...others],
  }
}

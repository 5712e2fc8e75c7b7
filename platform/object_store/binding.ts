/*
 * Turns entity objects into lists of values and then bytes, and back, with the entity's model as
 * the guide. On the way out each member is checked against its property's type before the codec
 * writes the list; on the way in the codec's list is set member by member on a new object. Both
 * ways share one convention: a value's place in the list is its property's index in the model,
 * with the id at 0. The constructor compares the model with a sample object, so a mismatch shows
 * before any record is read or written.
 */
import { StoreError } from './errors.ts'
import { type EntityModel, PropertyFlag, type PropertyModel, PropertyType } from './model.ts'
import { RecordCodec, type StoredValue } from './record_codec.ts'
import { type TargetSource, ToOne } from './to_one.ts'

type Members = Record<string, unknown>

/** What an absent property reads as. */
export function absentValue({ type, optional }: PropertyModel): StoredValue {
  if (optional) return undefined
  switch (type) {
    case PropertyType.boolean:
      return false
    case PropertyType.text:
      return ''
    case PropertyType.texts:
      return []
    // A required date gets 0 too, which `objectOf` turns into the start of 1970.
    default:
      return 0
  }
}

/** How the objects of one entity class become records and back, driven by its model alone. */
export class EntityBinding<T extends object> {
  readonly entity: EntityModel<T>
  readonly idName: string
  readonly codec: RecordCodec
  readonly #relations: readonly string[]
  /** Stored forms come last: their setters may build on the plain members. */
  readonly #settingOrder: readonly number[]

  constructor(entity: EntityModel<T>) {
    this.entity = entity
    const { properties } = entity
    // `Box` takes the first value of a list for the id, so no other property may stand there.
    const first = properties[0]
    if (!first || !((first.flags ?? 0) & PropertyFlag.id)) {
      throw new StoreError(`The first property of ${entity.name} isn't its id`)
    }
    this.idName = first.name
    this.codec = new RecordCodec(entity)
    this.#relations = properties.flatMap(({ relation }) => relation ?? [])
    const isStoredForm = ({ name }: PropertyModel) => /^db[A-Z]/.test(name)
    const order = properties.map((_, index) => index)
    // Only the order of setting changes, not the places in the list: id, dbKind, name are set as
    // 0, 2, 1.
    this.#settingOrder = [
      ...order.filter(index => !isStoredForm(properties[index]!)),
      ...order.filter(index => isStoredForm(properties[index]!)),
    ]
    // The class must allow construction without arguments. `in` also finds accessors of the
    // prototype and fields that hold undefined.
    const sample = new entity.type()
    for (const { name, relation } of properties) {
      if (!((relation ?? name) in sample)) {
        throw new StoreError(`${entity.name} has no member ${relation ?? name}`)
      }
    }
  }

  idOf(object: T): number {
    return (object as Members)[this.idName] as number
  }

  setId(object: T, id: number): void {
    ;(object as Members)[this.idName] = id
  }

  get hasRelations(): boolean {
    return this.#relations.length > 0
  }

  /** In the order of their properties. */
  relationsOf(object: T): ToOne<object>[] {
    return this.#relations.map(name => (object as Members)[name] as ToOne<object>)
  }

  /** In the order of the model. */
  valuesOf(object: T): StoredValue[] {
    return this.entity.properties.map(property => this.#stored(property, object as Members))
  }

  #stored({ name, type, relation, optional }: PropertyModel, object: Members): StoredValue {
    // Null counts as not set, like undefined.
    const value = object[relation ?? name] ?? undefined
    if (value === undefined) {
      if (optional) return undefined
      throw new TypeError(`${this.entity.name}.${name} isn't set`)
    }
    switch (type) {
      case PropertyType.date:
        if (value instanceof Date && !Number.isNaN(value.getTime())) return value.getTime()
        break
      case PropertyType.toOne:
        // A target without an id would give 0 here, so `Box` puts new targets before it asks for
        // the values.
        if (value instanceof ToOne) return value.targetId
        break
      case PropertyType.integer:
        // Refuses 1.5, NaN and 2 ** 53, which a number can't hold as an exact integer.
        if (Number.isSafeInteger(value)) return value as number
        break
      case PropertyType.boolean:
        if (typeof value === 'boolean') return value
        break
      case PropertyType.text:
        if (typeof value === 'string') return value
        break
      case PropertyType.texts:
        if (Array.isArray(value)) return value
        break
    }
    // Reached when the value doesn't fit the property's type.
    throw new TypeError(
      `${this.entity.name}.${name} can't hold ${typeof value} ${String(value).slice(0, 50)}`,
    )
  }

  objectOf(values: readonly StoredValue[], source: TargetSource): T {
    const object = new this.entity.type() as Members
    for (const index of this.#settingOrder) {
      const property = this.entity.properties[index]!
      const value = values[index] ?? absentValue(property)
      if (property.type === PropertyType.toOne) {
        const relation = object[property.relation!] as ToOne<object>
        relation.targetId = value as number
        relation.attach(source)
      } else {
        // An absent optional date stays undefined; `new Date(undefined)` would be an invalid date.
        object[property.name] =
          property.type === PropertyType.date && value !== undefined ? new Date(value as number) : value
      }
    }
    return object as T
  }

  write(object: T): Uint8Array {
    return this.codec.write(this.valuesOf(object))
  }

  read(bytes: Uint8Array, source: TargetSource): T {
    return this.objectOf(this.codec.read(bytes), source)
  }
}

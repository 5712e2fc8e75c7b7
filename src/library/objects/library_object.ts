/*
 * Ties a shared, observable object to the `Core` it belongs to and gives it the form that
 * `ModelObject` asks for. Subclasses supply `id` and `objectType`, from which the object's
 * reference is built.
 */
import type { MetadataObject } from '#src/records/metadata.ts'
import type { ModelObjectType } from '#src/records/model_object_type.ts'
import type { ObjectId } from '#src/records/object_id.ts'
import { CoreObject } from './core_object.ts'
import type { ModelObject } from './model_object.ts'
import { type ObjectCore, selectedProfileId } from './object_core.ts'

/** A library object with a `Core`, which menus, edits and the play queue can deal in. */
export abstract class LibraryObject<State, Metadata extends MetadataObject>
  extends CoreObject<State, Metadata>
  implements ModelObject
{
  readonly core: ObjectCore
  abstract readonly objectType: ModelObjectType

  constructor(core: ObjectCore, state: State) {
    super(state)
    this.core = core
  }

  get objectId(): string {
    return this.id
  }

  /**
   * Asked of the core at each access rather than kept from construction.
   */
  get profileId(): string {
    return selectedProfileId(this.core)
  }

  toObjectId(): ObjectId {
    return { objectId: this.id, objectType: this.objectType }
  }
}

import type { Ratable as RatableObject } from '#src/library/objects/behaviours.ts'
import type { ClassOf, ModelObject } from '#src/library/objects/model_object.ts'

export function Ratable<Base extends ClassOf<ModelObject>>(base: Base) {
  abstract class Rated extends base implements RatableObject {
    get rating(): number | undefined {
      return this.core.albumRatingManager.rating(this.objectId)
    }
  }
  return Rated
}

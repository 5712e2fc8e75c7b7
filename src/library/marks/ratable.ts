/*
 * Mixes in a `rating` that is asked of `albumRatingManager` by object id on each read.
 */
import type { ClassOf, ModelObject } from '#src/library/objects/model_object.ts'

export function Ratable<Base extends ClassOf<ModelObject>>(base: Base) {
  abstract class Rated extends base {
    get rating(): number | undefined {
      return this.core.albumRatingManager.rating(this.objectId)
    }
  }
  return Rated
}

import type { Listenable } from '#common/change_notifier.ts'
import type { ModelObjectType } from '#src/records/model_object_type.ts'
import type { ObjectCore } from './object_core.ts'

/** What every behaviour can count on in the object that has it, be it an album or a playlist. */
export interface ModelObject extends Listenable {
  readonly objectId: string
  readonly objectType: ModelObjectType
  readonly core: ObjectCore
  /** The selected profile. Fails when there is none. */
  readonly profileId: string
  notifyListeners(): void
}

/**
 * A class that a behaviour can be added to. A behaviour is a function from class to class,
 * `export function Markable<Base extends ClassOf<ModelObject>>(base: Base)`.
 */
// biome-ignore lint/suspicious/noExplicitAny: the compiler asks this of classes that are extended this way
export type ClassOf<T> = abstract new (...args: any[]) => T

import { unawaited } from '#common/failures.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import type { ModelObject } from '#src/library/objects/model_object.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { MutationType } from '#src/records/edits/mutation_type.ts'
import type { EditOptions } from './mutations_manager.ts'

type Details = Partial<Omit<PendingMutation, 'id' | 'objectId' | 'objectType' | 'profileId' | 'mutationType'>>

/** Stores an edit at once; the server hears of it when it can. */
export function recordMutation(
  { mutationsManager }: Pick<ObjectCore, 'mutationsManager'>,
  mutation: PendingMutation,
  options?: EditOptions,
): void {
  unawaited(mutationsManager.handleMutation(mutation, options), `synchronising of ${mutation.mutationType}`)
}

/** An edit by the selected profile, of which those who show the object are told. */
export function editObject(
  object: ModelObject,
  mutationType: MutationType,
  details: Details = {},
  options?: EditOptions,
): void {
  const { core, objectId, objectType, profileId } = object
  recordMutation(
    core,
    new PendingMutation({ ...details, objectId, objectType, profileId, mutationType }),
    options,
  )
  object.notifyListeners()
}

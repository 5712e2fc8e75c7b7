import { ChangeNotifier } from '#common/change_notifier.ts'
import type { ModelObjectType } from '#src/records/model_object_type.ts'
import type { ModelObject } from './model_object.ts'
import { type ObjectCore, selectedProfileId } from './object_core.ts'

/** What has no state of its own kind, but can have the behaviours of library objects. */
export abstract class ObjectWithCore extends ChangeNotifier implements ModelObject {
  readonly core: ObjectCore
  abstract readonly objectId: string
  abstract readonly objectType: ModelObjectType

  constructor(core: ObjectCore) {
    super()
    this.core = core
  }

  get profileId(): string {
    return selectedProfileId(this.core)
  }
}

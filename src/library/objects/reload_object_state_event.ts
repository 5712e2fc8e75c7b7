import { Event } from '#src/events/event_bus.ts'
import type { ObjectId } from '#src/records/object_id.ts'

/** The server has said something new of an object; those who show it want to know. */
export class ReloadObjectStateEvent extends Event<ObjectId> {
  constructor(object: ObjectId) {
    super('core.reloadObjectState', object)
  }
}

/*
 * Gives a class of library objects its listen-later methods, as a mixin over any model object
 * class. The status isn't kept in the object but asked of the manager each time. Adding and
 * removing first change the manager's pending entries and then record the edit for the server;
 * adding also emits an event that says where the user was.
 */
import { bus, Event } from '#src/events/event_bus.ts'
import { editObject } from '#src/library/edits/edit_object.ts'
import type { EditOptions } from '#src/library/edits/mutations_manager.ts'
import type { ClassOf, ModelObject } from '#src/library/objects/model_object.ts'
import type { ListenLaterStatus } from '#src/records/listen_later_status.ts'

export interface ListenLaterStatusChange {
  readonly object: ModelObject
  /** Where the user was. */
  readonly routeName: string | undefined
  readonly routeTargetId: string | undefined
}

/** The user has put something on the listen-later list. */
export class ListenLaterStatusChangeEvent extends Event<ListenLaterStatusChange> {
  constructor(change: ListenLaterStatusChange) {
    super('listenLater.status.change', change)
  }
}

export interface ListenLaterObject {
  getStatus(): ListenLaterStatus | undefined
  /** With where the user was. */
  addToListenLater(routeName: string | undefined, routeTargetId: string | undefined): void
  removeFromListenLater(options?: EditOptions): void
  markAsUnplayed(sync: boolean): void
}

export function ListenLaterObject<Base extends ClassOf<ModelObject>>(base: Base) {
  // Abstract, so that what the base leaves open is still up to the class that extends the result.
  abstract class Listed extends base implements ListenLaterObject {
    getStatus(): ListenLaterStatus | undefined {
      return this.core.listenLaterManager.getStatus(this.objectId, this.objectType)
    }

    addToListenLater(routeName: string | undefined, routeTargetId: string | undefined): void {
      // Comes before the edit, so that whatever the edit sets off already reads the new status.
      this.core.listenLaterManager.pendingAddToListenLater(this.objectId, this.objectType, this.profileId)
      editObject(this, 'addListenLaterItem')
      bus.emit(new ListenLaterStatusChangeEvent({ object: this, routeName, routeTargetId }))
    }

    removeFromListenLater(options?: EditOptions): void {
      this.core.listenLaterManager.pendingRemoveFromListenLater(
        this.objectId,
        this.objectType,
        this.profileId,
      )
      editObject(this, 'removeListenLaterItem', {}, options)
    }

    markAsUnplayed(sync: boolean): void {
      // Adding the entry again is what resets it. The manager isn't told, so the caller must
      // adjust the status it holds, as `markAllAsUnplayed` does.
      editObject(this, 'addListenLaterItem', {}, { sync })
    }
  }
  return Listed
}

/*
 * Describes what a profile has put aside for later and how that is stored. Fields go to the store
 * as they are, except the status, which passes through `dbStatus` so that it is checked when read
 * back. Object, type and profile each have an index, so items can be looked up by any of the
 * three.
 */
import { ListenLaterStatus } from '#src/records/listen_later_status.ts'
import { date, entity, fill, type Given, hashIndex, integer, text } from './entity.ts'

/** An object on a profile's listen-later list. */
export class ListenLaterItem {
  id = 0
  objectId = ''
  objectType = ''
  profileId = ''
  /** When it was put there. */
  timestamp = new Date(0)
  status: ListenLaterStatus = 'listenLater'

  constructor(fields?: Given<ListenLaterItem, 'objectId' | 'objectType' | 'profileId' | 'timestamp'>) {
    fill(this, fields)
  }

  get dbStatus(): string {
    return this.status
  }
  /**
   * Throws for a name that isn't a known status, so such a record fails on loading instead of
   * carrying the wrong text along.
   */
  set dbStatus(name: string) {
    this.status = ListenLaterStatus.parse(name)
  }
}

export const listenLaterEntity = entity(import.meta.url, ListenLaterItem, 56, '141791038757077398', [
  integer('id', 1, '2350945606819172002'),
  text('objectId', 2, '1208545053584677167', hashIndex(105, '4897366211202837450')),
  text('objectType', 3, '9045559488841228240', hashIndex(106, '4507788719268791526')),
  text('profileId', 4, '5136652837859360595', hashIndex(107, '2855360077897545027')),
  date('timestamp', 5, '2510309517370082215'),
  text('dbStatus', 6, '206299642665640208'),
])

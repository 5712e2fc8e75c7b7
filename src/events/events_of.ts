import { fromEventPattern, type Observable } from 'rxjs'
import { bus, type Event } from './event_bus.ts'

/** The events whose name begins with that. The bus is listened to only while somebody listens here. */
export const eventsOf = (name: string): Observable<Event> =>
  fromEventPattern<Event>(
    listener => bus.addEventHandler(name, listener),
    listener => bus.removeEventHandler(name, listener),
  )

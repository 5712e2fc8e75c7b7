/*
 * Passes the scroll notifications that rise from its children to one rxjs subject, which the same
 * children can inherit and subscribe to.
 */
import { type ReactNode, useRef } from 'react'
import { Subject } from 'rxjs'
import { Inherited, inheritedKey, NotificationListener } from '#toolkit/tree/inherited.tsx'
import { ScrollNotification } from '#toolkit/views/scroll_view.tsx'

/** Everything that scrolls on any page, for what points at a place there. */
export const scrollChangesKey = inheritedKey<Subject<ScrollNotification>>('scroll changes')

export function ScrollChangeNotifier({ children }: { children?: ReactNode }) {
  // The first subject is kept for good, so subscribers stay connected across renders. It replays
  // nothing to late ones.
  const changes = useRef(new Subject<ScrollNotification>()).current
  return (
    <NotificationListener of={ScrollNotification} onNotification={change => changes.next(change)}>
      <Inherited of={scrollChangesKey} value={changes}>
        {children}
      </Inherited>
    </NotificationListener>
  )
}

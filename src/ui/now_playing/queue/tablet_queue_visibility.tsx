import { type ReactNode, useState } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'

const tabletQueueKey = inheritedKey<ValueNotifier<boolean>>('queue of the player’s page')

/** The player's page of tablets has the queue in a panel of its own, which all its views know to be open or closed. */
export function TabletQueueVisibility({
  initiallyOpen,
  children,
}: {
  initiallyOpen: boolean
  children?: ReactNode
}) {
  const [isOpen] = useState(() => new ValueNotifier(initiallyOpen))
  return (
    <Inherited of={tabletQueueKey} value={isOpen}>
      {children}
    </Inherited>
  )
}

/** Whether the panel is open, to be read, changed and followed. None outside that page. */
export function useTabletQueue(): ValueNotifier<boolean> | undefined {
  const isOpen = useInherited(tabletQueueKey)
  useListenable(isOpen)
  return isOpen
}

import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { carried } from '#toolkit/views/carried.tsx'

/** Where the main application finds the `Core` of the bound server. */
export const coreKey = carried(inheritedKey<Core>('core'))

export function CoreScope({ core, children }: { core: Core; children?: ReactNode }) {
  return (
    <Inherited of={coreKey} value={core}>
      {children}
    </Inherited>
  )
}

/** For views of the main application. Those that show what changes in the `Core` follow it with `useListenable`. */
export function useCore(): Core {
  const core = useInherited(coreKey)
  if (!core) throw new Error('There is no Core above this view')
  return core
}

import type { Bit } from '#src/bits/bit.ts'
import { Bits } from '#src/bits/bits.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { useListenable } from '#toolkit/tree/follow.ts'

/** The remotely set value of this name, and its changes. */
export function useBit(name: string): Bit {
  const bit = Bits.get(name)
  useListenable(bit)
  return bit
}

/** Whether there are layouts for tablets, and its changes: for views that ask `WideScreenLayout` themselves. */
export function useTabletLayoutsEnabled(): boolean {
  useBit('tarnmobile.tablet_layouts.enabled.prod')
  return LumoFeatureFlags.tabletLayoutsEnabled
}

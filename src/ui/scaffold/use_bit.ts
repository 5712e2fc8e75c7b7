import type { Bit } from '#src/bits/bit.ts'
import { Bits } from '#src/bits/bits.ts'
import { useListenable } from '#toolkit/tree/follow.ts'

/** The remotely set value of this name, and its changes. */
export function useBit(name: string): Bit {
  const bit = Bits.get(name)
  useListenable(bit)
  return bit
}

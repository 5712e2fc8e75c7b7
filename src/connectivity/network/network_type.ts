import type { NetworkKind } from '#platform/network_state/network_state.ts'
import type { NetworkType } from './facts.ts'

/** What a list of the phone's networks comes down to. A tunnel alone tells of none. */
export function networkTypeOf(kinds: readonly NetworkKind[]): NetworkType {
  if (kinds.includes('mobile')) return 'cellular'
  return kinds.some(kind => kind === 'wifi' || kind === 'ethernet' || kind === 'bluetooth') ? 'wifi' : 'none'
}

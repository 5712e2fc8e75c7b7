import { inheritedKey } from '#toolkit/tree/inherited.tsx'
import type { ConnectivityLockoutGate } from './connectivity_lockout_gate.ts'

/** Where views of the application's frame find what locks it. */
export const lockoutGateKey = inheritedKey<ConnectivityLockoutGate>('lockout gate')

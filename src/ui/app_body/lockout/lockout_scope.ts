import { inheritedKey } from '#toolkit/tree/inherited.tsx'
import type { LockoutGate } from './lockout_gate.ts'

/** Where views of the application's frame find what locks it. */
export const lockoutGateKey = inheritedKey<LockoutGate>('lockout gate')

import { PlainPage } from '../plain_page.tsx'
import type { LockoutGate } from './lockout_gate.ts'

export function LockoutPageChoice({ gate }: { gate: LockoutGate }) {
  return <PlainPage name={[...gate.types].join()} />
}

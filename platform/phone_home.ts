import { chmodSync, mkdirSync, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

/**
 * The one folder that holds everything the phone keeps: `LUMO_HOME`, by default outside the checkout. Only its owner looks
 * into it.
 */
export function phoneHome(): string {
  const home = process.env['LUMO_HOME'] || join(homedir(), '.tarn-lumo')
  mkdirSync(home, { recursive: true, mode: 0o700 })
  closeToOthers(home)
  return home
}

/** Earlier versions made it open to everybody. */
function closeToOthers(home: string): void {
  const { mode, uid } = statSync(home)
  // Where all may write, as in the temporary folder, or a group with whom it is shared, others have things of their own.
  const isShared = (mode & 0o1000) !== 0 || (mode & 0o2020) === 0o2020
  if ((mode & 0o077) === 0 || isShared || uid !== process.getuid?.()) return
  try {
    chmodSync(home, mode & 0o700)
  } catch {
    // Some cards know no owners.
  }
}

import { mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

/** The one folder that holds everything the phone keeps: `LUMO_HOME`, by default outside the checkout. */
export function phoneHome(): string {
  const home = process.env['LUMO_HOME'] || join(homedir(), '.tarn-lumo')
  mkdirSync(home, { recursive: true })
  return home
}

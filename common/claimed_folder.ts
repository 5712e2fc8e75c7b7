import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'

const busy = 5
/** Whoever was ended a moment ago may still store what it has. */
const patience = 5000

const claims: DatabaseSync[] = []

/** By the setting that says where the folder is: the phone and the development server may share one. */
const files = { LUMO_HOME: 'in_use', DEV_SERVER_HOME: 'dev_server_in_use' }

/**
 * Keeps a folder to this process until that ends, however it does, or opens and closes the same file once more. Where
 * another process has it, the answer is what to tell whoever has started this one.
 */
export function claimFolder(folder: string, setting: keyof typeof files): string | undefined {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    const claim = new DatabaseSync(join(folder, files[setting]), { timeout: patience })
    claims.push(claim)
    claim.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE')
  } catch (error) {
    // Where the file can't be made, there is nothing to go by.
    if ((error as { errcode?: number }).errcode !== busy) return undefined
    return `The files in ${folder} are taken by this program, started twice. End the other one, or set ${setting} to another folder.`
  }
  return undefined
}

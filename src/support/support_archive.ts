/*
 * Packs log files and texts into one zip file on disk. The zip hands over its output piece by
 * piece and each piece is written at once, so the package is not held in memory as a whole. An
 * entry that can't be included is noted and doesn't stop the rest. The notes become the last
 * entry, which is why it is added after everything else has been tried.
 */
import { closeSync, openSync, readSync, writeSync } from 'node:fs'
import { basename } from 'node:path'
import { Zip, ZipDeflate } from 'fflate'
import { threadFunction } from '#platform/threads/codec.ts'

/** A text that goes into the package as a file. */
export interface TextEntry {
  readonly name: string
  readonly contents: string
}

interface ArchiveContent {
  readonly path: string
  readonly logFiles: readonly string[]
  readonly extraTextEntries: readonly TextEntry[]
  readonly systemInfo?: string
  /** What went wrong while all this was gathered. */
  readonly failure?: string
}

const systemInfoName = 'system_info.txt'
const errorsName = 'ERROR_GETTING_FILES.txt'
/**
 * How much of a log file is read at a time, in bytes.
 */
const chunkSize = 2 ** 20

/**
 * Other characters become underscores: "a/b.txt" gives "a_b.txt", so a name can't lead into
 * another folder.
 */
export const cleanName = (name: string): string => name.replace(/[^0-9A-Za-z_\-.,()[\]=+]/g, '_')

/** Each name is taken once; `leftOut` gets a line for each text that comes too late. */
function namedTexts(entries: readonly TextEntry[], leftOut: string[]): Map<string, string> {
  const texts = new Map<string, string>()
  for (const { name, contents } of entries) {
    // A name that is empty or consists of dots becomes "_", as with "..".
    const clean = cleanName(name).replace(/^\.*$/, '_')
    // The two names the package uses itself are refused even when it ends up without those
    // entries.
    if (clean === systemInfoName || clean === errorsName || texts.has(clean))
      leftOut.push(`${name}: the name ${clean} is already taken`)
    else texts.set(clean, contents)
  }
  return texts
}

/** Packs everything into a new file. Works without a pause, so it has a thread of its own. */
export const writeSupportPackage = threadFunction(
  import.meta.url,
  'writeSupportPackage',
  ({ path, logFiles, extraTextEntries, systemInfo, failure }: ArchiveContent): void => {
    // "wx" fails if the path exists, so no earlier package is overwritten. The mode lets just the
    // owner read it.
    const output = openSync(path, 'wx', 0o600)
    try {
      const zip = new Zip((error, chunk) => {
        if (error) throw error
        writeSync(output, chunk)
      })
      const leftOut: string[] = []
      const texts = namedTexts(extraTextEntries, leftOut)
      // Added last to the map, so it follows the callers' texts in the package.
      if (systemInfo !== undefined) texts.set(systemInfoName, systemInfo)
      for (const logFile of logFiles) {
        try {
          addFile(zip, logFile)
        } catch (error) {
          leftOut.push(`${basename(logFile)}: ${error}`)
        }
      }
      for (const [name, text] of texts) addText(zip, name, text)
      const notes = leftOut.length > 0 ? ['these entries were left out:', ...leftOut].join('\n') : undefined
      const errors = [failure, notes].filter(part => part !== undefined)
      if (errors.length > 0) addText(zip, errorsName, errors.join('\n\n'))
      zip.end()
    } finally {
      closeSync(output)
    }
  },
)

function addText(zip: Zip, name: string, text: string): void {
  const entry = new ZipDeflate(name)
  zip.add(entry)
  entry.push(Buffer.from(text), true)
}

function addFile(zip: Zip, path: string): void {
  // Opened before the entry is added, so a file that can't be opened leaves no empty entry.
  const file = openSync(path, 'r')
  try {
    const entry = new ZipDeflate(`TarnLogs/${basename(path)}`)
    zip.add(entry)
    const chunk = Buffer.alloc(chunkSize)
    let length = 0
    try {
      // Copied, since the next read overwrites `chunk`.
      while ((length = readSync(file, chunk)) > 0) entry.push(Uint8Array.from(chunk.subarray(0, length)))
    } finally {
      // Ends the entry even if a read failed: the zip writes entries in order, and an unfinished
      // one would hold up those after it.
      entry.push(new Uint8Array(), true)
    }
  } finally {
    closeSync(file)
  }
}

/*
 * Prints the faults that `catalogFaults` finds in one language's catalog, given as a language code
 * or a .json path, and ends with status 1 if there are any.
 */
import { basename } from 'node:path'
import { catalogFaults } from '#src/l10n/testing/catalog_faults.ts'

const [catalog] = process.argv.slice(2)
if (!catalog)
  throw new Error(
    'Which language? For instance: node scripts/check_catalog.ts de, or a path such as /tmp/de.json',
  )
const isPath = catalog.endsWith('.json')
const language = basename(catalog, '.json')
const faults = catalogFaults(language, isPath ? catalog : undefined)
console.log([...faults, `${language}: ${faults.length || 'no'} faults`].join('\n'))
process.exitCode = faults.length > 0 ? 1 : 0

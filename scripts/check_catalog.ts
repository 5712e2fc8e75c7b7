import { catalogFaults } from '#src/l10n/testing/catalog_faults.ts'

const languages = process.argv.slice(2)
if (languages.length === 0) console.error('Which language? For instance: node scripts/check_catalog.ts de')
for (const language of languages) {
  const faults = catalogFaults(language)
  console.log([...faults, `${language}: ${faults.length || 'no'} faults`].join('\n'))
  if (faults.length > 0) process.exitCode = 1
}

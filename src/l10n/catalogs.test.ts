import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { catalogPath } from './catalog.ts'
import { translatedLocales } from './messages_all.ts'
import { catalogFaults } from './testing/catalog_faults.ts'

test.each(translatedLocales)('%s has every text', localeName => {
  if (existsSync(catalogPath(localeName))) expect(catalogFaults(localeName)).toEqual([])
})

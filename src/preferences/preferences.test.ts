import { expect, test } from 'vitest'
import { Preferences } from '#platform/preferences/preferences.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PreferencesManager } from './preferences_manager.ts'

const app = givenTestApp({ HEADPHONE_PRESETS_BASE_URL: 'https://presets.example/' })

test('every preference survives being read and stored as it is', () => {
  const manager = new PreferencesManager(app.preferences)
  const namespaces = Object.values(manager).filter(value => !(value instanceof Preferences))
  expect([namespaces.length, manager.allPreferenceNamespaces().length]).toEqual([40, 36])
  for (const { fieldList } of namespaces) {
    for (const field of fieldList) {
      const { value } = field
      field.value = value
      expect(field.value, field.key).toEqual(value)
    }
  }
})

/*
 * Checks that the application's name goes together with the words that lead to it, while a lone
 * `turn luna` and a missing text stay as they are.
 */
import { expect, test } from 'vitest'
import { cleanUpAssistantString } from './assistant_noise.ts'

test.each([
  ['play jazz on Tarn Lumo', 'play jazz'],
  ['jazz using tarn lumo', 'jazz'],
  ['Tarn Lumo', ''],
  ['jazz in the app tarnlumo', 'jazz'],
  ['Mozart auf Tarn Lumo ab', 'Mozart'],
  ['música en la aplicación tarn luna', 'música'],
  ['Latin Tarn Lumo', 'Latin'],
  ['turn luna', 'turn luna'],
  [undefined, undefined],
])('%s is heard as %s', (heard, meant) => {
  expect(cleanUpAssistantString(heard)).toBe(meant)
})

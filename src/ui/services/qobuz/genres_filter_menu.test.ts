/*
 * Pins the wording of genresLabel over four genres, whose ids are the same as their names to keep
 * the cases short.
 */
import { expect, test } from 'vitest'
import { genresLabel } from './genres_filter_menu.tsx'

test('the filter names few genres and counts the others', () => {
  const texts = { allGenres: 'All', genres: 'Genres', xAndY: (a: string, b: string) => `${a} and ${b}` }
  const available = ['Rock', 'jazz', 'Blues', 'Folk'].map(name => ({ id: name, name }))
  const label = (...chosen: string[]) => genresLabel(texts, available, chosen)
  // Nothing chosen, everything chosen and a chosen id that is not available ("gone") read the
  // same.
  expect([label(), label('Rock', 'jazz', 'Blues', 'Folk'), label('jazz', 'gone')]).toEqual([
    'All',
    'All',
    'All',
  ])
  expect([label('jazz'), label('jazz', 'Blues'), label('Rock', 'jazz', 'Blues')]).toEqual([
    'Genres: jazz',
    'Genres: Blues and jazz',
    'Genres: Blues, jazz, +1',
  ])
})

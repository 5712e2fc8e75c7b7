import { expect, test } from 'vitest'
import { S } from '#src/l10n/s.ts'
import { trackMetadata } from '../objects/testing/test_core.ts'
import { recordingFacts, recordingTitle } from './recording_texts.ts'

const credit = (type: string, name: string) => ({ type, role: type, artist: { artistId: name, name } })
const album = { albumId: 'a', title: 'Sea Wall', albumArtist: 'Various Artists', originalReleaseDate: '1969' }
const s = new S()
const factsOf = (...tracks: object[]) =>
  recordingFacts(
    s,
    tracks.map(track => trackMetadata('t', { album, ...track })),
    'releaseDate',
  ).map(({ label, value }) => `${label}: ${value}`)

test('a recording says who played what, when and where, as far as anybody knows', () => {
  const performers = [credit('MainPerformer', 'Ida'), credit('Performer', 'Oskar')]
  const usual = ['Release date: 1969', 'Appears on: Sea Wall']
  const [released, appears] = usual
  expect(factsOf({})).toEqual([released, 'Performed by: Various Artists', appears])
  expect(factsOf({ credits: performers.slice(0, 1) }, { credits: performers })).toEqual([
    released,
    'Performed by: Ida, Oskar',
    appears,
  ])
  const when = { performanceStartDate: '19991203', performanceEndDate: '19991205' }
  expect(
    factsOf({
      credits: [...performers, credit('Ensemble', 'Choir')],
      ...when,
      performanceLocation: 'Boulder',
    }),
  ).toEqual([
    released,
    'Performed by: Choir',
    appears,
    'Featuring: Ida, Oskar',
    'Performed: 3 Dec 1999 - 5 Dec 1999, Boulder',
  ])
  expect(factsOf({ performanceLocation: 'Boulder' }).at(-1)).toBe('Performed at: Boulder')
  expect(factsOf()).toHaveLength(3)
})

test('several tracks go by the work that they are parts of', () => {
  const composition = { compositionId: 'c', title: 'Symphony', composers: [] }
  const part = (title: string) => trackMetadata(title, { title, composition })
  expect(recordingTitle([part('Allegro'), part('Presto')])).toBe('Symphony')
  expect(recordingTitle([part('Allegro')])).toBe('Allegro')
})

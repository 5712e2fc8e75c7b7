/*
 * Checks how the text that credits an album is cut into plain pieces and pieces that lead to an
 * artist. A small cast of artists goes into the matching, and the pieces come back as one string
 * in which links are bracketed, so a row of the table shows wording, spacing and links at once.
 * Links that the text already carries are tested on their own.
 */
import { expect, test } from 'vitest'
import type { ArtistLite } from '#src/records/artist_records.ts'
import { artistLinksOfCredit, hasArtistLinks, markedArtistLinks } from './album_artist_links.ts'

/**
 * The id equals the name. It must not be empty, since shown brackets a piece only if its id is
 * truthy.
 */
const artists: Record<string, ArtistLite> = Object.fromEntries(
  ['Moss', 'Fern', 'Moss & Fern', 'Reed and the Cutters', 'Ida (of [Ode])'].map(name => [
    name,
    { artistId: name, name, isNameOnly: false } as ArtistLite,
  ]),
)
const voice = { artistId: 'voice', name: 'Voice', isNameOnly: true } as ArtistLite

/** Links stand in angle brackets. */
const shown = (credit: string, ...names: string[]) =>
  artistLinksOfCredit(credit, [...names.map(name => artists[name]!), voice])
    .map(({ text, artistId }) => (artistId ? `<${text}>` : text))
    .join('')

// These calls run while the table is built, before a test starts. "Reed and the Cutters; Fern"
// splits into five parts; the first three together match the artist, and the separator gets a
// space on either side, hence " ;".
test.each([
  ['two artists', shown('Moss/Fern', 'Moss', 'Fern'), '<Moss> / <Fern>'],
  ['a duo of that name', shown('Moss & Fern', 'Moss', 'Fern', 'Moss & Fern'), '<Moss & Fern>'],
  ['a duo and another', shown('moss & fern with Moss', 'Moss & Fern', 'Moss'), '<moss & fern> with <Moss>'],
  [
    'a name with a separator in it',
    shown('Reed and the Cutters; Fern', 'Reed and the Cutters'),
    '<Reed and the Cutters> ; Fern',
  ],
  ['whom the album has not', shown('Moss y Ash', 'Moss'), '<Moss> y Ash'],
  ['who has no page', shown('Voice and Moss', 'Moss'), 'Voice and <Moss>'],
  ['brackets', shown('Ida (of [Ode]) & Fern', 'Ida (of [Ode])'), '<Ida (of [Ode])> & Fern'],
  ['nobody', shown(''), ''],
])('an album names %s', (_, actual, expected) => {
  expect(actual).toBe(expected)
})

test('the server may mark the links itself', () => {
  const credit = 'With [[0a1|Ida]] at the organ'
  expect(markedArtistLinks(credit)).toEqual([
    { text: 'With ' },
    { text: 'Ida', artistId: '0a1' },
    { text: ' at the organ' },
  ])
  expect([credit, 'Ida', '', undefined].map(hasArtistLinks)).toEqual([true, false, false, false])
})

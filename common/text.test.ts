/*
 * Pins down what the character classes, the sort keys and the text filter give, mostly as tables
 * of input and expected result. The classes are checked by counting over all 65,536 code units,
 * the keys by their literal text, and the filter by whether a typed text finds a name.
 */
import { describe, expect, test } from 'vitest'
import { SortKey } from './sort_key.ts'
import { TextFilter } from './text_filter.ts'
import { Unicode } from './unicode.ts'

test('the classes of characters are those of Unicode 13', () => {
  const counts = [Unicode.isLetter, Unicode.isSymbol, Unicode.isPunctuation].map(isOf => {
    const members = Array.from({ length: 0x10000 }, (_, codeUnit) => isOf(codeUnit))
    // How many members a class has, and in how many unbroken runs. Before the first code unit
    // there is `undefined`, so a run that begins at 0 would count too.
    return [members.filter(Boolean).length, members.filter((is, at) => is && !members[at - 1]).length]
  })
  expect(counts).toEqual([
    [48909, 380],
    [3822, 148],
    [611, 132],
  ])
  // The dollar sign is a symbol, and U+061D became punctuation only in Unicode 14.
  expect([...'¿«$\u061d'].map(one => Unicode.isPunctuation(one.charCodeAt(0)))).toEqual([
    true,
    true,
    false,
    false,
  ])
})

describe('sort keys', () => {
  test.each([
    ['The Blue Hour', 'blue hour the'],
    ['Theatre', 'theatre'],
    ['the', 'the'],
    ['Hello, World!', 'hello world  ,!'],
    ["don't", 'dont'],
    ["80's", "80 s '"],
    ['...And Then', 'and then ...'],
    ['-Intro', 'intro'],
    ['  Œuvres\u0085', 'oeuvres'],
    ['Straße', 'strasse'],
    ['µ-Tone', 'mu tone -'],
    ['Ǖ Ŵ Ž', 'u w z'],
    ['   ', '_'],
  ])('%s sorts as %s', (name, key) => expect(SortKey.get(name)).toBe(key))

  test('a path keeps its slashes', () => {
    expect(SortKey.get('Music\\Rock/Live-Set', { isPath: true })).toBe('music/rock/live set -')
    // Without the option both slashes part words, and go to the end with the dash.
    expect(SortKey.get('Music\\Rock/Live-Set')).toBe('music rock live set \\/-')
  })

  test('spellings of one name merge', () => {
    expect(['R/B Unit', 'r b unit', 'R.B. Unit'].map(SortKey.defaultMergeKey)).toEqual(
      Array(3).fill('rbunit'),
    )
  })

  test('names are put in order, equal ones as they came', () => {
    // "The Ark" and "ark the" share the key "ark the", so they keep the order given here.
    const names = ['zebra', 'The Ark', 'Élan', 'ark the', 'Eland']
    expect(SortKey.sorted(names, name => name)).toEqual(['The Ark', 'ark the', 'Élan', 'Eland', 'zebra'])
  })
})

describe('text filter', () => {
  // "rocknroll" skips the apostrophes of "Rock'n'Roll" but not spaces, since only punctuation may
  // stand between typed letters. "AE" misses "æ" because ligatures are looked up in lower case.
  // The 60 typed letters are cut to 50, so a name of 50 is found.
  test.each([
    ['cafe', 'Café', true],
    ['Café', 'CAFE', true],
    ['rock n roll', "Rock'n'Roll", true],
    ['rocknroll', "Rock'n'Roll", true],
    ['rocknroll', 'Rock n Roll', false],
    ['aether', 'Æther', true],
    ['strasse', 'Straße', true],
    ['don’t', "Don't", true],
    ['AE', 'æ', false],
    ['z', 'Second Engine', false],
    ['wazer', 'Waſer', true],
    ['c++ (live)', 'C++ (Live)', true],
    ['한국', '한국 노래', true],
    ['🎵 b', 'A 🎵 by B', true],
    ['x'.repeat(60), 'x'.repeat(50), true],
    ['  ', 'anything', true],
  ])('%s finds %s: %s', (typed, name, expected) => expect(new TextFilter(typed).matches(name)).toBe(expected))
})

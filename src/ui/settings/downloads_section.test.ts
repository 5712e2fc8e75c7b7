/*
 * Checks the two pure helpers of the downloads section with plain objects for the storage and its
 * cards: which places are listed, by which names, and when a higher limit is offered.
 */
import { expect, test } from 'vitest'
import { englishMessages } from '#src/l10n/messages_en.ts'
import { downloadPlaces, offersHigherLimit } from './downloads_section.tsx'

test('downloads can be in the phone, on its cards, and on a card that has been taken out', () => {
  type Cards = Parameters<typeof downloadPlaces>[2]
  const namesOf = (target: string | undefined, isAvailable: boolean, cards: Cards, keptName = '') => {
    const { all, current } = downloadPlaces(englishMessages, { target, isAvailable }, cards, keptName)
    return { all: all.map(({ name }) => name), current: current.name }
  }
  const unnamed = ['/a', '/b'].map(path => ({ path, name: undefined }))
  const quay = [{ path: '/a', name: 'Quay' }]
  expect(namesOf(undefined, true, [])).toEqual({ all: ['Internal Storage'], current: 'Internal Storage' })
  expect(namesOf(undefined, true, unnamed).all).toEqual(['Internal Storage', 'SD card 1', 'SD card 2'])
  expect(namesOf('/a', true, quay, 'Ferry').current).toBe('Quay')
  // The path isn't among the cards, so it is added behind them and named by what was kept. In the
  // next case nothing was kept, and the general name has to do.
  expect(namesOf('/gone', false, [], 'Ferry').current).toBe('Ferry (not inserted)')
  expect(namesOf('/gone', false, quay).all).toEqual(['Internal Storage', 'Quay', 'SD card (not inserted)'])
})

test('a higher limit is offered when there is room for more than twice the present one', () => {
  const limit = 5 * 2 ** 30
  // Half of `2 * limit` is exactly the limit, which isn't above it; one more byte is enough.
  const offers = [undefined, 2 * limit, 2 * limit + 1].map(free => offersHigherLimit(limit, free))
  expect(offers).toEqual([false, false, true])
})

/*
 * Compares the computed places of the player's page with fixed numbers, for one upright and one
 * landscape page, each with the queue closed and open. It then checks which pages are too small.
 * Only the boxes a case names are compared, so a piece left out of the table isn't covered.
 */
import { expect, test } from 'vitest'
import {
  type Box,
  type TabletNowPlayingGeometry,
  tabletNowPlayingFits,
  tabletNowPlayingGeometry,
} from './tablet_now_playing_geometry.ts'

const insets = { top: 24, bottom: 16 }
/**
 * The places come from fractions of the page, such as 56 / 1080 of 1280 = 66.37, so they are
 * compared to a tenth of a pixel, here 66.4.
 */
const corners = ({ left, top, right, bottom }: Box) =>
  [left, top, right, bottom].map(length => Math.round(length * 10) / 10)
const boxesOf = (geometry: TabletNowPlayingGeometry, names: readonly (keyof TabletNowPlayingGeometry)[]) =>
  Object.fromEntries(names.map(name => [name, corners(geometry[name] as Box)]))

/**
 * The two styles are for the closed and the open queue. On the landscape page, opening lowers the
 * controls by 760 - 12 - 652 = 96, which takes the top of seek from 421.5 to 517.5.
 */
const cases = [
  {
    size: { width: 800, height: 1280 },
    style: ['centred', 'mini'],
    closed: {
      art: [147.2, 166.4, 652.8, 672],
      details: [0, 726, 800, 997],
      seek: [32, 1007, 768, 1065],
      transport: [32, 1074, 768, 1162],
      actions: [124.2, 1219, 675.8, 1263],
      close: [17.5, 43, 61.5, 87],
      signalPath: [378, 43, 422, 87],
      dsp: [741.5, 43, 785.5, 87],
      queuePanel: [48, 24, 752, 900],
      playerPanel: [0, 916, 800, 1280],
    },
    open: { art: [32, 936, 80, 984], details: [92, 936, 768, 984] },
  },
  {
    size: { width: 1280, height: 800 },
    style: ['wrapping', 'centred'],
    closed: {
      art: [66.4, 180, 538.4, 652],
      details: [633.2, 180, 1213.6, 411.5],
      seek: [633.2, 421.5, 1213.6, 479.5],
      transport: [633.2, 497.6, 1213.6, 585.6],
      actions: [676.7, 608, 1170.1, 652],
      queuePanel: [66.4, 40, 538.4, 760],
    },
    open: {
      art: [778.3, 99.3, 1068.5, 389.5],
      details: [601.2, 411.5, 1245.6, 507.5],
      seek: [633.2, 517.5, 1213.6, 575.5],
      actions: [676.7, 704, 1170.1, 748],
      signalPath: [1121.6, 40, 1165.6, 84],
    },
  },
]

test.each(cases)('all pieces have their places on a page of $size', ({ size, style, closed, open }) => {
  const keys = (boxes: object) => Object.keys(boxes) as (keyof TabletNowPlayingGeometry)[]
  const geometry = tabletNowPlayingGeometry(size, insets)
  const withQueue = tabletNowPlayingGeometry(size, insets, { queueOpen: true })
  expect(boxesOf(geometry, keys(closed))).toEqual(closed)
  expect(boxesOf(withQueue, keys(open))).toEqual(open)
  expect([geometry.detailsStyle, withQueue.detailsStyle]).toEqual(style)
  expect(tabletNowPlayingFits(size, insets)).toBe(true)
})

test('a page that is too low or too narrow is left to the layout of phones', () => {
  expect(tabletNowPlayingGeometry({ width: 600, height: 600 }, insets)).toMatchObject({
    isLandscape: false,
    art: { top: 115 },
  })
  // At 600 by 700 the cover gets 683 - 115 - 416 = 152, short of the 288 an upright page needs.
  for (const [width, height] of [
    [600, 600],
    [1280, 400],
    [600, 700],
  ] as const)
    expect(tabletNowPlayingFits({ width, height }, insets)).toBe(false)
})

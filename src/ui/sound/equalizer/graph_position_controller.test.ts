/*
 * Checks where the controller scrolls and how far it zooms for a band in the middle, at either
 * end, and for an unknown one.
 */
import { expect, test } from 'vitest'
import { ScrollPosition } from '#toolkit/views/scroll_handle.ts'
import type { BandLocusEntry } from './band_rules.ts'
import { DspEqualizerGraphScrollViewPositionController, graphOverhang } from './graph_position_controller.ts'

test('a band comes into the middle of its graph, as far as that reaches', () => {
  const controller = new DspEqualizerGraphScrollViewPositionController({ duration: 0 })
  const bands = [20, 1000, 22_000].map((frequency, index) => ({
    id: String(index),
    frequency,
  })) as unknown as BandLocusEntry[]
  // With no scroll position attached yet, nothing is zoomed.
  controller.setPositionByBandId(bands, { bandId: '1' })
  expect(controller.zoomFactor).toBe(1)

  const position = new ScrollPosition(true)
  // Less the overhang, 360 are visible, so the graph is 720 wide at a factor of 2.
  position.window = 360 + 2 * graphOverhang
  controller.scroller.attach(position)
  const offsetAfter = (bandId: string, options = {}) => {
    controller.setPositionByBandId(bands, { bandId, ...options })
    return Math.round(position.offset)
  }
  // 1000 Hz lies at ln(50) / ln(1100) = 0.559 of the width, about 402; less half the window, 180,
  // that is 222.
  expect([offsetAfter('1'), controller.zoomFactor]).toEqual([222, 2])
  // The ends would need -180 and 540 and are held to 0 and 360.
  expect(['0', '2', 'none'].map(id => offsetAfter(id))).toEqual([0, 360, 0])
  expect(offsetAfter('1', { useAnimation: false })).toBe(222)
  controller.setZoomed()
  expect([position.offset, controller.zoomFactor]).toEqual([0, 1])
  expect(offsetAfter('none')).toBe(180)
})

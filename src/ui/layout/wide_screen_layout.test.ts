/*
 * Checks layout measures through `uiConfigurationFor` and on `WideScreenLayout` itself, mostly at
 * the widths where they change. Both tests hang on one shared bit: the first switches the tablet
 * layouts off midway, and the hook unsets the bit afterwards, so that the second has them again.
 */
import { afterEach, expect, test } from 'vitest'
import { Bits } from '#src/bits/bits.ts'
import { uiConfigurationFor } from './app_ui_configuration.ts'
import { WideScreenLayout } from './wide_screen_layout.ts'

const tabletLayouts = Bits.get('tarnmobile.tablet_layouts.enabled.prod')
afterEach(() => tabletLayouts.unset())

test('a screen is wide by its shortest side, and only while tablets have layouts of their own', () => {
  const isWide = (width: number, height: number) => uiConfigurationFor({ width, height }).isWideScreen
  // 900 by 400 is not wide, since its shortest side is below 600; 600 itself is enough.
  expect([isWide(800, 1280), isWide(900, 400), isWide(600, 600)]).toEqual([true, false, true])
  // The footer takes 92 + (34 - 22) = 104, the sheet min(724, 800 - 96) = 704.
  expect(uiConfigurationFor({ width: 800, height: 1280 }, 34)).toMatchObject({
    nowPlayingBarTotalHeight: 104,
    contentStartInset: 80,
    sheetMaxWidth: 704,
  })

  tabletLayouts.set(false)
  expect(uiConfigurationFor({ width: 1280, height: 800 })).toEqual({
    isWideScreen: false,
    isSmallScreen: false,
    isLowScreen: false,
    // These go by the width alone.
    pageMargin: 48,
    pagePadding: 24,
    nowPlayingBarTotalHeight: 86,
    contentStartInset: 0,
    sheetMaxWidth: undefined,
    showsColumnsSideBySide: true,
  })
  // `minWideExtent` is infinite now, so even 1000 is not wide and the minimums stand.
  expect(WideScreenLayout.columnCountFor(3, 1000, 240, 16)).toBe(3)
  expect(WideScreenLayout.albumColumnCountFor(1000, 16)).toBe(2)
})

test('measures change at their widths', () => {
  const at = (width: number) => {
    const { pageMargin, pagePadding } = uiConfigurationFor({ width, height: 900 })
    return [pageMargin, pagePadding]
  }
  // 744 still belongs to the narrow step, while 1100 and 1480 already belong to the next.
  expect([744, 745, 1100, 1480].map(at)).toEqual([
    [16, 16],
    [32, 24],
    [48, 24],
    [64, 32],
  ])
  const smallest = [375, 376].map(width => uiConfigurationFor({ width, height: 667 }).isSmallScreen)
  expect(smallest).toEqual([true, false])
  expect(WideScreenLayout.columnCountFor(2, 1000, 240, 16)).toBe(4)
  // 700 fits floor(716 / 160) = 4 and 1000 fits floor(1016 / 184) = 5; 1414 would fit 7, but 5 is
  // the most.
  expect([700, 1000, 1414].map(extent => WideScreenLayout.albumColumnCountFor(extent, 16))).toEqual([4, 5, 5])
  // From 900 on there are 6 columns with 5 gaps: (900 - 120) / 6 = 130.
  expect([899, 900].map(WideScreenLayout.tabletAlbumTileExtentFor)).toEqual([(899 - 72) / 4, 130])
  // Five beside each other, between the margins.
  expect(WideScreenLayout.tabletTileExtentFor(800, 32)).toBe(128)
})

import type { Size } from '#platform/window/window.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import { crossAxisCountFor } from '#src/design_system/controls/tiles/tile_grids.tsx'

/** The widths from which on pages have more room around and between what they show. */
const roomy = 744
const large = 1100
const huge = 1480

const footerHeight = 92
/** As much of the space for the phone's own bar lies behind the footer's lower edge. */
const footerOverlap = 22

const mostAlbumColumns = 5

/** Lengths and numbers of columns that go by a width: that of the screen, or of the part that is to be filled. */
export const WideScreenLayout = {
  /** Nothing is wide while the layouts for tablets are switched off. */
  get minWideExtent(): number {
    return LumoFeatureFlags.tabletLayoutsEnabled ? 600 : Number.POSITIVE_INFINITY
  },

  /** Beside what a page shows. */
  pageMarginFor({ width }: Size): number {
    if (width <= roomy) return 16
    if (width < large) return 32
    return width < huge ? 48 : 64
  },

  /** Between the things that a page shows. */
  pagePaddingFor({ width }: Size): number {
    if (width <= roomy) return 16
    return width < huge ? 24 : 32
  },

  showsColumnsSideBySide: ({ width }: Size): boolean => width >= large,

  footerTotalHeight: (bottomInset: number): number => footerHeight + Math.max(0, bottomInset - footerOverlap),

  /** None: sheets take the full width. */
  sheetMaxWidthFor({ width }: Size): number | undefined {
    return width < WideScreenLayout.minWideExtent ? undefined : Math.min(724, width - 96)
  },

  /** As many columns as keep every tile from growing wider than `maxTileExtent`. */
  columnCountFor: (minimum: number, extent: number, maxTileExtent: number, spacing: number): number =>
    crossAxisCountFor(minimum, extent, spacing, maxTileExtent, WideScreenLayout.minWideExtent),

  albumColumnCountFor(extent: number, spacing: number): number {
    if (!Number.isFinite(extent) || extent < WideScreenLayout.minWideExtent) return 2
    return WideScreenLayout.fittingAlbumColumnCount(extent, { minimum: 2, spacing })
  },

  fittingAlbumColumnCount(
    extent: number,
    { minimum, spacing }: { minimum: number; spacing: number },
  ): number {
    let tileExtent = 196
    if (extent < 1000) tileExtent = 144
    else if (extent < 1200) tileExtent = 168
    else if (extent <= 1414) tileExtent = 180
    return WideScreenLayout.fittingColumnCount(minimum, extent, tileExtent, spacing)
  },

  /** As many columns as leave every tile at least `tileExtent` wide. */
  fittingColumnCount(minimum: number, extent: number, tileExtent: number, spacing: number): number {
    const fitting = Math.floor((extent + spacing) / (tileExtent + spacing))
    return Math.min(mostAlbumColumns, Math.max(minimum, fitting))
  },

  tabletAlbumColumnsFor: (extent: number): number => (extent < 900 ? 4 : 6),

  tabletAlbumTileExtentFor(extent: number): number {
    const columns = WideScreenLayout.tabletAlbumColumnsFor(extent)
    return (extent - 24 * (columns - 1)) / columns
  },

  /** Of the tiles in a row that scrolls sideways, in a pane of this width with such margins. */
  tabletTileExtentFor(width: number, margin: number): number {
    const extent = width - 2 * margin
    const columns = WideScreenLayout.columnCountFor(4, extent, 160, 24)
    return (extent - 24 * (columns - 1)) / columns
  },

  tabletGridColumnsFor: ({ width, height }: Size): number => (width > height ? 6 : 4),
}

/*
 * Decides from a car's limits whether covers stand in a grid, and writes those limits out for the
 * log. Both the decision and the reason in the log come from `coverLayout`, so they can't
 * disagree.
 */
import { Double } from '#common/double.ts'
import type { HostLimits } from '#platform/car/carplay_api.ts'
import type { CarPlayGridRule } from './grid_rules.ts'

/** What a car's screen can hold. */
export interface CarPlayLimits extends HostLimits {
  readonly gridRule: CarPlayGridRule
}

/** Until the car has told its own. */
export const defaultLimits: HostLimits = {
  items: 500,
  sections: 100,
  gridImages: 8,
  tabs: 5,
  titledCovers: false,
  displayWidth: 0,
  displayHeight: 0,
  displayScale: 0,
}

/** Why covers stand in a grid, or don't. */
type CoverLayout = 'gridWideScreen' | 'gridUserChoice' | 'listNoTitledCovers' | 'listNarrowScreen'

/**
 * The first reason that applies wins: no titled covers, then enough width in points, then the
 * user's wish with enough pixels.
 */
function coverLayout(limits: CarPlayLimits): CoverLayout {
  const { titledCovers, displayWidth, displayHeight, displayScale, gridRule } = limits
  if (!titledCovers) return 'listNoTitledCovers'
  // Only a display higher than wide takes the portrait minimum; a square one counts as landscape.
  if (displayWidth >= (displayHeight > displayWidth ? gridRule.portrait : gridRule.landscape))
    return 'gridWideScreen'
  // Here the width counts in pixels: with a minimum of 1024, 600 points suffice at scale 2 (1200),
  // but not at scale 1.
  return gridRule.userPrefersGrid && displayWidth * displayScale >= gridRule.minPixels
    ? 'gridUserChoice'
    : 'listNarrowScreen'
}

/**
 * Rests on the names: a new layout that is a grid has to begin with 'grid'.
 */
export const showsCoverGrid = (limits: CarPlayLimits): boolean => coverLayout(limits).startsWith('grid')

/** All of them, for who wonders why a car looks as it does. */
export function limitsText(limits: CarPlayLimits): string {
  const { items, sections, gridImages, tabs, titledCovers, gridRule } = limits
  const { displayWidth, displayHeight, displayScale } = limits
  // Lengths go through `Double` so that whole ones keep a decimal, as in 800.0, and differ from
  // counts.
  const [width, height, scale] = [displayWidth, displayHeight, displayScale].map(size => new Double(size))
  const { landscape, portrait, userPrefersGrid, minPixels } = gridRule
  const minPoints = [landscape, portrait].map(points => new Double(points)).join('/')
  return [
    `limits: items=${items} sections=${sections} gridImages=${gridImages} tabs=${tabs}`,
    `screen=${width}x${height}pt scale=${scale} titledCovers=${titledCovers}`,
    `gridMinPoints=${minPoints} gridSetting=${userPrefersGrid ? 'on' : 'off'} gridMinPixels=${new Double(minPixels)}`,
    `home=${showsCoverGrid(limits) ? 'grid' : 'rows'} reason=${coverLayout(limits)}`,
  ].join(' ')
}

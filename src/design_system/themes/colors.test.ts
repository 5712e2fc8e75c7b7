/*
 * Pins the values that the four theme modes give to some colours, and measures whether texts stand
 * out from what they lie on. Names go through `colorIds` to identifiers, which the store of each
 * mode turns into colours. For the contrast checks, see-through layers are first flattened with
 * `over`, because luminance is worked out from red, green and blue alone.
 */
import { expect, test } from 'vitest'
import { over, rgbaOf } from './color_values.ts'
import { alternateBackground, alternateForeground, bandColorIds, colorIds, colorsOf } from './colors.ts'

/**
 * The expected arrays below list their values in this order.
 */
const modes = ['light', 'dark', 'classicLight', 'classicDark'] as const
type Name = keyof typeof colorIds

/**
 * A mode that lacks the colour gives undefined in its place, so the positions stay aligned with
 * `modes`.
 */
const inAllModes = (name: Name) => modes.map(mode => colorsOf(mode).get(colorIds[name]))

test('each theme has its own values, and lacks some colours', () => {
  expect(inAllModes('accent')).toEqual(['#7574f3', '#898ceb', '#7574f3', '#898ceb'])
  expect(inAllModes('settingsCard')).toEqual(['#6e89bc33', '#00000080', '#89bc1a33', '#6e89bc33'])
  expect(inAllModes('secondaryLink')).toEqual(['#2c2c2e99', '#ffffff99', '#727273', '#ffffff99'])
  expect(inAllModes('classicalBackgroundAccent')).toEqual(['#edeae4', '#504c3e', undefined, undefined])
  expect(inAllModes('editorialBar1').map(Boolean)).toEqual([true, true, false, true])
})

test('dark themes have other colours for what stands on a fill, and for fills', () => {
  const [light, dark] = [colorsOf('light'), colorsOf('dark')]
  expect(dark.get(colorIds.surface)).toBe('#181818')
  expect(dark.colorWithAlternateMap(colorIds.surface, alternateForeground)).toBe('#ffffff')
  expect(dark.colorWithAlternateMap(colorIds.surface, alternateBackground)).toBe('#242424')
  // A map identifier that the store doesn't know leaves the normal value in force.
  expect(dark.colorWithAlternateMap(colorIds.surface, 'another map')).toBe('#181818')
  // The map is known here but has no entry for accent, so the normal value comes back as well.
  expect(dark.colorWithAlternateMap(colorIds.accent, alternateForeground)).toBe('#898ceb')
  expect(light.colorWithAlternateMap(colorIds.surface, alternateForeground)).toBe('#ffffff')
})

/** As the accessibility guidelines for the web define it. */
function luminance(color: string): number {
  const { red, green, blue } = rgbaOf(color)
  // Each part is made linear before it is weighted. The weights add up to 1, so white gives 1 and
  // black gives 0.
  const [r, g, b] = [red, green, blue].map(part => {
    const value = part / 255
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  }) as [number, number, number]
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

function contrast(text: string, ground: string): number {
  // Sorting puts the lighter one first, so the ratio is at least 1 whichever of the two is the
  // text: black on white gives 1.05 / 0.05 = 21.
  const [high, low] = [luminance(over(text, ground)), luminance(ground)].sort((a, b) => b - a) as [
    number,
    number,
  ]
  return (high + 0.05) / (low + 0.05)
}

/** What is read, and what it lies on from the top down to the page. */
const pairs: [Name, ...Name[]][] = [
  ['plainText', 'background'],
  ['plainText', 'classicalBackground'],
  ['emptyContent', 'background'],
  ['disabledTitle', 'background'],
  ['onboardingEmail', 'background'],
  ['primaryText', 'playingPlaylistRow', 'background'],
  ['primaryText', 'playingQueueRow', 'dialogSurface'],
  ['primaryText', 'initialsFill', 'background'],
  ['title', 'trackCountFill', 'background'],
  ['objectIcon', 'deviceSetupFill', 'background'],
  ['textOnWhite', 'white'],
  ['textOnWhite', 'valueEntrySelectedFill'],
  ['valueEntryText', 'scrim', 'background'],
  ['white', 'editorialCaption'],
  ['white', 'genreTint'],
  ['white', 'editorialTint1'],
  ['white', 'editorialTint2'],
  ['white', 'editorialTint3'],
  ['white', 'editorialTint4'],
  ['white', 'editorialTint5'],
  ['scrollLabelSubtitle', 'accentPressed'],
  ['secondaryText', 'homeAccentStart', 'background'],
  ['secondaryText', 'dspAccentStart', 'background'],
  ['secondaryText', 'listenLaterStart', 'background'],
  ['secondaryText', 'listenLaterEnd', 'background'],
  ['listenLaterBadge', 'listenLaterStart', 'background'],
  ['badgeOnFill', 'badgeFill'],
  ['markBadgeOnFill', 'badgeFill'],
  ['title', 'headphoneGraph'],
  ['title', 'mixTint'],
]

test.for(modes)('texts can be read in the theme %s', mode => {
  const colors = colorsOf(mode)
  const faint = pairs.flatMap(([text, ...grounds]) => {
    const values = [text, ...grounds].map(name => colors.get(colorIds[name]))
    // A theme without one of the colours can't show the pair, so the pair is left out rather than
    // failed.
    if (values.includes(undefined)) return []
    const [ink, ...layers] = values as [string, ...string[]]
    const ratio = contrast(
      ink,
      layers.reduceRight((below, layer) => over(layer, below)),
    )
    // Pairs that are too faint become messages, so that one run names them all with their ratios.
    return ratio < 4.5 ? [`${text} on ${grounds[0]}: ${ratio.toFixed(2)}`] : []
  })
  expect(faint).toEqual([])
})

test('numbers and texts on the bands of the equaliser are as clear as one colour can make them', () => {
  const colors = colorsOf('dark')
  const ratios = bandColorIds.map(id => contrast(colors.get(colorIds.textOnBand)!, colors.get(id)!))
  expect(Math.min(...ratios)).toBeGreaterThan(3.5)
})

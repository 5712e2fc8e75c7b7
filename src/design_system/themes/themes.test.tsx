/*
 * Checks the themes from both ends: what a theme object answers when asked for a style, colour or
 * motion, and what views get when they read the theme around them through hooks. The earlier tests
 * call theme objects directly and compare with literal values, so a changed colour or size in the
 * theme data must be changed here too. The later ones mount a small view that prints what it
 * reads, then show it under different themes in the same screen.
 */
import { expect, test, vi } from 'vitest'
import { mount, phoneWindow } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { colorIds } from './colors.ts'
import { MainThemeProvider, useColorTheme } from './main_theme.tsx'
import { DarkThemeData, LightThemeData } from './main_theme_data.ts'
import type { StateFlag } from './state_property.ts'
import { styleIds } from './style_families.ts'
import {
  TarnThemeClassicDarkMode,
  TarnThemeClassicLightMode,
  TarnThemeDarkMode,
  TarnThemeLightMode,
} from './tarn_themes.ts'
import {
  TargetedTheme,
  TarnTheme,
  useTheme,
  useThemeColor,
  useThemeMotion,
  useThemeSpec,
  WhiteForegroundTheme,
} from './theme.tsx'
import { TargetedThemeDefinition, type ThemeDefinition } from './theme_definition.ts'

/**
 * Made once and shared by the tests below. Some of them compare styles by identity, which needs
 * one theme object to be asked both times.
 */
const light = new TarnThemeLightMode()
const dark = new TarnThemeDarkMode()
/**
 * The style functions take a set of states. Passing several at once is how the tests find out
 * which state wins.
 */
const flags = (...names: StateFlag[]) => new Set(names)

test('styles are found by control type and exact identifier', () => {
  // Keeps the lookup message out of the test output and records it for the checks below.
  const debug = vi.spyOn(console, 'debug').mockImplementation(() => {})
  // Some identifiers end in a blank or have a capital letter.
  const odd = [
    ['text', 'c2f822e8-9907-49ae-953b-982634c34d09 '],
    ['button', '56677896-b289-44f3-a161-76c5f04766fa '],
    ['button', 'e09deC1b-1381-4018-91cb-a14a19709dd2'],
    ['iconButton', '7f8ba7ee-2c19-4f41-a508-92d62aee0313 '],
    ['settingsCard', '8636760f-e1c8-43ff-97b9-ce3b45cb316'],
  ] as const
  // The identifiers must match character for character, so trimming them or changing their case
  // would break these lookups.
  for (const [type, id] of odd) expect(light.themeSpecWithIdentifier(type, id)).toBeDefined()
  expect(light.themeSpecWithIdentifier('text', '')).toBeUndefined()
  // Has to stand before the failing lookup below, because the spy gathers the calls of the whole
  // test.
  expect(debug).not.toHaveBeenCalled()

  expect(light.themeSpecWithIdentifier('text', 'no style')).toBeUndefined()
  // One call with one argument: the outer list holds the calls, the inner one the arguments of
  // that call.
  expect(debug.mock.calls).toEqual([
    [
      'Theme Lookup: Theme for general widget type ThemeSpecWidgetType.text with identifier no style was not found.',
    ],
  ])
  // Gives the tests that follow the real console.debug again.
  debug.mockRestore()
})

test('every style of every type can be made in all four themes', () => {
  for (const theme of [light, dark, new TarnThemeClassicLightMode(), new TarnThemeClassicDarkMode()]) {
    // Puts the styles of all control types into one list per theme. Object.entries gives its keys
    // as plain strings, hence the cast.
    const styles = Object.entries(styleIds).flatMap(([type, ids]) =>
      Object.values(ids).map(id => theme.themeSpecWithIdentifier(type as keyof typeof styleIds, id)),
    )
    expect(styles).not.toContain(undefined)
  }
})

test('a text has its size, line and colour from the theme', () => {
  const style = (id: string) => dark.themeSpecWithIdentifier('text', id)?.style
  // Compares the whole style, so an additional property with a value would fail as well.
  expect(style(styleIds.text.body2)).toEqual({
    fontFamily: 'Lato',
    fontWeight: 400,
    fontSize: 15,
    lineHeight: 18,
    color: '#ffffff',
  })
  expect(style(styleIds.text.scrollLetter)).toMatchObject({ fontFamily: 'Grifo M', letterSpacing: -0.25 })
  // A line of no height would hide the text.
  expect(style(styleIds.text.listTileSubtitle)).not.toHaveProperty('lineHeight')
})

test('buttons take the colour of the strongest state', () => {
  // The exclamation mark only quiets the type checker; a style that was not found would throw
  // here, at the destructuring.
  const { buttonStyle } = light.themeSpecWithIdentifier('button', styleIds.button.primaryLarge)!
  const background = (...names: StateFlag[]) => buttonStyle.backgroundColor?.(flags(...names))
  expect(background()).toBe('#7574f3')
  // Focus and selection leave the resting colour as it is.
  expect(background('focused', 'selected')).toBe('#7574f3')
  expect(background('hovered')).toBe('#9797f6')
  expect(background('hovered', 'pressed')).toBe('#6362d3')
  // Together with the two lines before, this gives the order for buttons: disabled beats pressed,
  // pressed beats hovered, and hovered beats the resting colour.
  expect(background('hovered', 'pressed', 'disabled')).toBe('#c8c7fa')
  // In dark themes the text of a coloured button stays light.
  const inDark = dark.themeSpecWithIdentifier('button', styleIds.button.primaryLarge)!
  expect(inDark.buttonStyle.foregroundColor?.(flags())).toBe('#ffffff')

  const icon = dark.themeSpecWithIdentifier('iconButton', styleIds.iconButton.secondaryStandard)!
  // The border has a width even at rest, but a fully transparent colour.
  expect(icon.buttonStyle.shape?.(flags())).toMatchObject({ borderWidth: 2.5, borderColor: '#00000000' })
  const grey = dark.themeSpecWithIdentifier('iconButton', styleIds.iconButton.greyOneBoxLarge)!
  // Only asks that the two colours differ, since an icon in the colour of its background could not
  // be seen.
  expect(grey.buttonStyle.foregroundColor?.(flags())).not.toBe(grey.buttonStyle.backgroundColor?.(flags()))
})

test('other controls have an order of states of their own', () => {
  const highlighter = light.themeSpecWithIdentifier(
    'interactionHighlighter',
    styleIds.interactionHighlighter.standard,
  )!
  // Pressed beats disabled here, the other way round than for buttons.
  expect(highlighter.highlightColor(flags('pressed', 'disabled'))).toBe('#f1f1fe00')
  // Disabled still beats hovered, and gives the same colour as the disabled button above.
  expect(highlighter.highlightColor(flags('disabled', 'hovered'))).toBe('#c8c7fa')
  const row = light.themeSpecWithIdentifier('trackDetails', styleIds.trackDetails.standard)!
  expect(row.backgroundColor(flags('selected', 'pressed'))).toBe('#7979f6f9')
  const scaler = light.themeSpecWithIdentifier('interactionScaler', styleIds.interactionScaler.standard)!
  // Each inner list is one set of states. Disabled beats pressed and gives 1, pressed beats
  // hovered and gives 0.9, hovered alone gives 1.1, and focus alone leaves the size at 1.
  const states: StateFlag[][] = [['disabled', 'pressed'], ['pressed', 'hovered'], ['hovered'], ['focused']]
  expect(states.map(names => scaler.scaleFactor(flags(...names)))).toEqual([1, 0.9, 1.1, 1])
})

test('surfaces are plain in themes without the colours of their gradient', () => {
  const surface = (theme: ThemeDefinition) =>
    theme.themeSpecWithIdentifier('container', styleIds.container.surfaceStandard)
  // The same identifier gives a gradient in one dark theme and a single background colour in the
  // other, so callers must be ready for either.
  expect(surface(dark)?.gradient?.colors).toEqual(['#ffffff1e', '#ffffff00'])
  expect(surface(new TarnThemeClassicDarkMode())).toMatchObject({ backgroundColor: '#454545' })
})

test('a targeted theme has its own styles and colours, and all else of the theme around it', () => {
  // Taken from the light theme on purpose: put over a dark one, it can be told from what the
  // surrounding theme would give.
  const spec = light.themeSpecWithIdentifier('textLink', styleIds.textLink.standard)!
  const theme = new TargetedThemeDefinition(dark, new Map([[colorIds.accent, '#123456']]))
  theme.addThemeSpecForWidgetType('textLink', spec)
  // The style was added for the whole control type. Asking for the primary link therefore gives
  // the very object that was taken from the standard one.
  expect(theme.themeSpecWithIdentifier('textLink', styleIds.textLink.primary)).toBe(spec)
  // Nothing was added for drawers, so the question goes on to the dark theme, which has to give
  // the same object on both calls.
  expect(theme.themeSpecWithIdentifier('drawer', styleIds.drawer.general)).toBe(
    dark.themeSpecWithIdentifier('drawer', styleIds.drawer.general),
  )
  // Two levels deep: the accent comes from the middle theme, the surface colour from the dark one
  // at the bottom.
  const nested = new TargetedThemeDefinition(theme)
  expect(nested.themeColorsMap.get(colorIds.accent)).toBe('#123456')
  expect(nested.themeColorsMap.get(colorIds.surface)).toBe('#181818')
  expect([nested.brightnessBias, nested.shadowLookup.size]).toEqual(['dark', 1])

  // With no theme around it, a lookup gives undefined and a motion takes no time, rather than
  // either of them throwing.
  const alone = new TargetedThemeDefinition(undefined)
  expect(alone.lookupThemeSpecForIdentifier('text', styleIds.text.body1)).toBeUndefined()
  expect(alone.motionForAnimationType('generalZoom')).toEqual({ duration: 0, curve: 'linear' })
  expect(alone.brightnessBias).toBe('none')
})

/**
 * Prints four things read from the theme, parted by blanks. Since join turns undefined into empty
 * text, a missing value shows up as nothing between two blanks.
 */
function Shown() {
  const theme = useTheme()
  const label = useThemeSpec('text', styleIds.text.body2)
  const { duration } = useThemeMotion('generalZoom')
  return (
    <Text>
      {[theme?.brightnessBias, label?.style.color, useThemeColor(colorIds.caption), duration].join(' ')}
    </Text>
  )
}

test('views follow the theme above them, and the phone where the user wants that', () => {
  const screen = mount(<Shown />)
  // Outside any theme the first three values are missing, which leaves their three blanks, and the
  // motion lasts 0.
  expect(screen.text).toBe('   0')
  screen.show(
    <TarnTheme type="autoBrightness">
      <Shown />
    </TarnTheme>,
  )
  expect(screen.text).toBe('light #2c2c2e #727273 250')
  // Replaces the window value as a whole; the same automatic theme type now comes out dark.
  screen.tree.window.value = { ...phoneWindow, dark: true }
  screen.show(
    <TarnTheme type="autoBrightness">
      <WhiteForegroundTheme>
        <Shown />
      </WhiteForegroundTheme>
    </TarnTheme>,
  )
  expect(screen.text).toBe('dark #ffffff #ffffffcc 250')
  // The window is still dark here, yet the theme stays light, because its type names the
  // brightness itself.
  screen.show(
    <TarnTheme type="light">
      <TargetedTheme type="text" spec={{ style: { color: 'red' } }}>
        <Shown />
      </TargetedTheme>
    </TarnTheme>,
  )
  // Only the text colour is replaced. Caption colour and zoom time still come from the light theme
  // around it.
  expect(screen.text).toBe('light red #727273 250')
})

test('the newer layer has one look for light screens and one for dark ones', () => {
  const [forLight, forDark] = [new LightThemeData(), new DarkThemeData()]
  expect(forDark.colorTheme.oneBoxBackgroundGradients[1]).toEqual(['#cb3a2e', '#161b22'])
  // As with buttons, disabled beats pressed.
  expect(forLight.buttonTheme.toggleChipSelected.backgroundColor?.(flags('disabled', 'pressed'))).toBe(
    '#c8c7fa',
  )
  // The set of states is empty, so the look comes from the two arguments alone.
  const disabledFocus = [forLight, forDark].map(({ buttonTheme }) =>
    buttonTheme.focusButtonStyle(false, true).backgroundColor?.(flags()),
  )
  expect(disabledFocus).toEqual(['transparent', '#898ceb'])

  // Reads the newer layer through its own hook, which needs MainThemeProvider above it instead of
  // TarnTheme.
  const Kind = () => <Text>{useColorTheme().brightness}</Text>
  const screen = mount(
    <MainThemeProvider data={forDark}>
      <Kind />
    </MainThemeProvider>,
  )
  expect(screen.text).toBe('dark')
})

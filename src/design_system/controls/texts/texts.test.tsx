/*
 * Checks how texts take their look from the theme, shrink, are measured, split into runs and
 * highlight a search. The tests of views mount a control on one shared screen and read the
 * flattened style of a text found by its contents, while those of splitting call plain functions.
 * Expected sizes and colours are the theme's own numbers written out, so changing the theme
 * changes them. In the test of highlighting a notification goes up to the container, and its
 * pattern comes back down to the rows.
 */
import { expect, test } from 'vitest'
import { TextFilter } from '#common/text_filter.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { textShadowId } from '#src/design_system/themes/tarn_themes.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { flattenStyle } from '#toolkit/tree/tree_element.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { roomKey } from '#toolkit/views/measured.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { PrimaryCheckboxButton } from '../inputs/checkbox.tsx'
import {
  HighlightedSubstringRefStringContainer,
  HighlightedSubstringText,
  HighlightedSubstringUpdateNotification,
  partsOf,
} from './highlighted_substring_text.tsx'
import { MultiRunStyledText } from './multi_run_styled_text.tsx'
import {
  BodyText,
  computeTextSize,
  SerifHeadingText,
  type SerifHeadingTextProps,
  type StyledTextProps,
  textScaleKey,
  textThemeIds,
} from './styled_text.tsx'
import { tokenizedRuns } from './tokenized_string_styler.tsx'

const { screen, show } = mountControl(null)
const styleOf = (text: string) => flattenStyle(screen.byText(text).props.style) as Style

test('what a text asks for lies over its style of the theme', () => {
  // Each case lists only the properties it is about. A font of 30 over the theme's 15 doubles the
  // line height from 18 to 36, and a line factor of 1.5 makes it 27. A decoration without a colour
  // is dropped, since `textStyleOf` returns early when there is no colour, shadow or line factor.
  // The scaled case is 15 × 0.8 × 1.5 = 18.
  const cases: [Partial<StyledTextProps>, Style][] = [
    [{}, { fontSize: 15, lineHeight: 18, fontWeight: 400, color: '#2c2c2e' }],
    [{ color: '#123456', colorId: colorIds.accent }, { color: '#123456' }],
    [
      { colorId: colorIds.accent, decoration: 'underline', decorationStyle: 'dashed' },
      { color: '#7574f3', textDecorationLine: 'underline', textDecorationStyle: 'dashed' },
    ],
    [
      { decoration: 'underline', decorationStyle: 'dashed' },
      { textDecorationLine: undefined, textDecorationStyle: undefined },
    ],
    [{ lineHeightScaleFactor: 1.5 }, { fontSize: 15, lineHeight: 27 }],
    [{ textStyle: { fontSize: 30 } }, { fontSize: 30, lineHeight: 36, fontWeight: 400 }],
    [{ shadowIds: [textShadowId, 'unknown'] }, { textShadow: expect.stringMatching(/^1px 1px 1px #\w+$/) }],
    // Only a text with a factor of its own follows the size that the user has set for the phone.
    [{ scaleFactor: 0.8 }, { fontSize: expect.closeTo(18) }],
  ]
  for (const [props, expected] of cases) {
    show(
      <Inherited of={textScaleKey} value={1.5}>
        <BodyText bodyTextType="bodyText2" {...props}>
          Blue Ferry
        </BodyText>
      </Inherited>,
    )
    const style = styleOf('Blue Ferry')
    expect(Object.fromEntries(Object.keys(expected).map(name => [name, style[name as keyof Style]]))).toEqual(
      expected,
    )
  }
})

test('a heading shrinks until it fits its room, but not far below its smallest size', () => {
  // The given props come after the defaults, so an explicit `maxTextLines: undefined` lifts the
  // limit of two lines. With wrapping and an endless height, `shrunk` then returns the style
  // untouched.
  const sizeIn = (width: number, height: number, props: Partial<SerifHeadingTextProps> = {}) => {
    show(
      <Inherited of={roomKey} value={{ width, height }}>
        <SerifHeadingText headingType="heading1" shrinkToFit maxTextLines={2} {...props}>
          Windermere
        </SerifHeadingText>
      </Inherited>,
    )
    return styleOf('Windermere').fontSize!
  }
  expect(sizeIn(600, 200)).toBe(74)
  // Else a long word goes on in the next line.
  expect(sizeIn(200, 200, { wordsMustFit: true })).toBeLessThan(sizeIn(200, 200))
  // The minimum is compared before each step, not after it: 74 is at least 70, so one more step is
  // taken, and 66.6 ends the loop although it lies below the minimum.
  expect(sizeIn(100, 20, { minimumFontSize: 70 })).toBeCloseTo(74 * 0.9)
  // Without an end there is nothing to fit into.
  expect(sizeIn(100, Number.POSITIVE_INFINITY, { wrapText: true, maxTextLines: undefined })).toBe(74)
})

test('texts are measured without being built', () => {
  let context!: ViewContext
  const Probe = () => {
    // `computeTextSize` reads the theme and the text scale through a context, which can only be
    // had while a component renders.
    context = useViewContext()
    return <View />
  }
  show(<Probe />)
  const measure = (children: string, maxWidth: number, rest = {}) =>
    computeTextSize({ children, textThemeId: textThemeIds.body('bodyText2'), ...rest }, maxWidth, context)
  expect(measure('Letters to the Lighthouse', 300)).toMatchObject({ exceeded: false, size: { height: 18 } })
  expect(measure('Letters to the Lighthouse', 50, { maxTextLines: 1 }).exceeded).toBe(true)
  // A word wider than the room may break across lines, and without a limit on lines nothing is
  // exceeded. Only `wordsMustFit` compares the widest word with the room.
  expect(measure('Rhapsodies', 30).exceeded).toBe(false)
  expect(measure('Rhapsodies', 30, { wordsMustFit: true }).exceeded).toBe(true)
  expect(measure('', 30, { wordsMustFit: true }).exceeded).toBe(false)
  const heightOfLabel = (maxWidth: number) =>
    PrimaryCheckboxButton.computeTextSize('Don’t ask me again', maxWidth, context).size.height
  // One line of 18 at the wider room, two at the narrower.
  expect([heightOfLabel(300), heightOfLabel(90)]).toEqual([18, 36])
})

test('marks open and close the parts of a text', () => {
  const plain = { textThemeId: 'plain' }
  const styles = new Map([
    ['*', { textThemeId: 'star' }],
    ['_', { textThemeId: 'line' }],
    ['', { textThemeId: 'never' }],
  ])
  const runs = (text: string) =>
    tokenizedRuns(text, styles, plain).map(run => ('text' in run ? `${run.textThemeId}:${run.text}` : ''))
  expect(runs('no marks')).toEqual(['plain:no marks'])
  expect(runs('x *a _b_ c* y')).toEqual(['plain:x ', 'star:a ', 'line:b', 'star: c', 'plain: y'])
  // Marks that overlap instead of nesting: after the second `*` the text is still a star run, and
  // the last `_` leaves an empty run behind.
  expect(runs('*a _b* c_')).toEqual(['star:a ', 'line:b', 'star: c', 'line:'])
  expect(runs('')).toEqual([])
})

test('what a search finds in a text is a part of its own', () => {
  // `partsOf` returns decomposed text, in which an accent is a character of its own; `normalize`
  // joins them again so that the parts equal the plainly written ones.
  const parts = (search: string, text: string) =>
    partsOf(text, new TextFilter(search).pattern).map(({ text, isMatch }) =>
      isMatch ? `[${text.normalize()}]` : text.normalize(),
    )
  expect(parts('beat', 'The Beatniks')).toEqual(['The ', '[Beat]', 'niks'])
  expect(parts('cafe', 'Café Society')).toEqual(['[Café]', ' Society'])
  // The accent after the last matched letter belongs to the match, so it isn't cut off into the
  // next part.
  expect(parts('bjo', 'Björk')).toEqual(['[Bjö]', 'rk'])
  // The match at 0 has nothing before it; the one at 3 first adds the slice from 1 to 3, `bb`.
  expect(parts('a', 'Abba')).toEqual(['[A]', 'bb', '[a]'])
  expect(parts(' ', 'Café')).toEqual(['Café'])
  expect(parts('a', '')).toEqual([])
})

/**
 * Without `search` the pattern is undefined and the row follows its container; with it, its own
 * pattern wins.
 */
function Row({ search }: { search?: string }) {
  return (
    <HighlightedSubstringText
      text="Blue Ferry"
      searchRegExp={search === undefined ? undefined : new TextFilter(search).pattern}
      standardTextThemeId={textThemeIds.body('bodyText2')}
      highlightTextThemeId={textThemeIds.body('bodyText2', true)}
    />
  )
}

function Field() {
  const context = useViewContext()
  // Returns a handler, so the notification goes out on a press and not during rendering.
  const search = (text: string) => () =>
    context.notify(new HighlightedSubstringUpdateNotification(text, new TextFilter(text).pattern))
  return (
    <View>
      <Pressable testID="type" onPress={search('ferry')} />
      <Pressable testID="clear" onPress={search('')} />
    </View>
  )
}

test('rows highlight what the field in the same container looks for', async () => {
  // Highlighted runs use the bold body style, and the paragraph around them sets no weight, so
  // weight 700 picks out exactly the matches.
  const bold = () =>
    screen.all(
      ({ type, props }) => type === 'text' && (flattenStyle(props.style) as Style)?.fontWeight === 700,
    )
  const container = (pattern?: RegExp) => (
    <HighlightedSubstringRefStringContainer searchRegExp={pattern}>
      <Field />
      <Row />
      <Row search="blue" />
    </HighlightedSubstringRefStringContainer>
  )
  show(container())
  await screen.tap('type')
  expect(bold().map(({ text }) => text)).toEqual(['Ferry', 'Blue'])
  // The owner passes the same pattern as before, none, so rendering again must not wipe out what
  // was typed.
  show(container())
  expect(bold()).toHaveLength(2)
  await screen.tap('clear')
  expect(bold().map(({ text }) => text)).toEqual(['Blue'])
  // A pattern that is a new object counts as a change by the owner and replaces the typed one. The
  // second row keeps its own.
  show(container(new TextFilter('b').pattern))
  expect(bold().map(({ text }) => text)).toEqual(['B', 'Blue'])
})

test('runs have styles of their own, and links the colour of links', async () => {
  let taps = 0
  show(
    <MultiRunStyledText
      styleRunSpecs={[
        { text: 'By ', textThemeId: textThemeIds.body('bodyText3'), colorId: colorIds.caption },
        {
          text: 'Nora Sallow',
          textThemeId: textThemeIds.body('bodyText3', true),
          linkThemeId: styleIds.textLink.primary,
          // The run has no `colorId`: its colour comes from `linkThemeId`, while font and weight
          // still come from `textThemeId`.
          onTap: () => taps++,
        },
      ]}
    />,
  )
  await screen.tap('Nora Sallow')
  expect(taps).toBe(1)
  expect(styleOf('By ')).toMatchObject({ fontSize: 12, fontWeight: 400, color: '#727273' })
  expect(styleOf('Nora Sallow')).toMatchObject({ fontSize: 12, fontWeight: 700, color: '#7574f3' })
})

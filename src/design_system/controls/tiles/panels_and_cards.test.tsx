/*
 * Mounts panels and cards and checks what comes of them: styles, texts and reported taps. The
 * panel tests wrap what they mount in MainThemeProvider with LightThemeData, so the expected
 * colours and font sizes belong to that theme. Styles are read through styleOf, which flattens
 * nested lists first. The slice test mounts nothing, since slicesOf is plain arithmetic.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { flattenStyle } from '#toolkit/tree/tree_element.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'
import { CompositionCard } from './attribution_cards.tsx'
import { ExpansionContainer } from './expansion.tsx'
import { OneBoxCubit, oneBoxCubitKey } from './one_box.tsx'
import { OneBoxImageColorFilterControlNotification } from './one_box_images.tsx'
import {
  ExploreGenreOneBoxStructure,
  PerformingMusicOneBoxStructure,
  slicesOf,
  TopPerformersOneBoxStructure,
} from './one_boxes.tsx'
import { SettingsCard } from './settings_card.tsx'

test('the panels of a page take turns with the colours, also those with colours of their own', async () => {
  const cubit = new OneBoxCubit({ startingIndex: 1 })
  const performers = (title: string) => (
    <TopPerformersOneBoxStructure key={title} preHeader="" title={title} captions={[]} images={[]} />
  )
  const { screen, show } = mountControl(null)
  const build = () =>
    show(
      <MainThemeProvider data={new LightThemeData()}>
        <Inherited of={oneBoxCubitKey} value={cubit}>
          {performers('A')}
          <ExploreGenreOneBoxStructure
            preHeader=""
            genre="Jazz"
            period=""
            actionLabel=""
            onAction={() => {}}
          />
          {performers('B')}
        </Inherited>
      </MainThemeProvider>,
    )
  // Finds the grounds of the panels by their having both a hex colour and a background image. The
  // colour alone would not do: OneBoxPlaceholderImage, which the genre panel shows without a
  // cover, sets a backgroundColor too. A missing colour is tested as the text "undefined" and
  // fails for want of a "#".
  const grounds = () =>
    screen
      .all(
        ({ props }) =>
          /^#\w+$/.test(styleOf(props).backgroundColor as string) && !!styleOf(props).backgroundImage,
      )
      .map(({ props }) => styleOf(props).backgroundColor)
  build()
  // The second build uses the same cubit, so the colours below also prove that drawing again does
  // not move the turns on.
  build()
  expect(grounds()).toEqual(['#f24537', '#444444', '#4040f0'])
})

/**
 * Falls back to an empty style, so callers can read a property of an element that has none. It may
 * stand below its first use because test bodies run after the whole module has been evaluated.
 */
const styleOf = (props: Record<string, unknown>) => (flattenStyle(props.style) ?? {}) as Style

test('a column is unseen until its picture is there, and then keeps its caption', async () => {
  let picture!: ViewContext
  // Stands in the picture's place and hands out its context, so that the test can send
  // notifications from there up through both listeners of the column.
  const Picture = () => {
    picture = useViewContext()
    return <View />
  }
  const { screen } = mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <TopPerformersOneBoxStructure
        preHeader=""
        title=""
        captions={['Ros Carver']}
        images={[<Picture key="1" />]}
      />
    </MainThemeProvider>,
  )
  // Sends one notification, lets the motions come to rest, then gathers opacities from the inside
  // outwards: the column's own comes before the panel's.
  const opacities = async (isAvailable: boolean) => {
    picture.notify(new OneBoxImageColorFilterControlNotification(isAvailable))
    await settle()
    const seen: unknown[] = []
    for (
      let element = picture.element ?? screen.byText('Ros Carver');
      element.parent;
      element = element.parent
    ) {
      const { opacity } = styleOf(element.props)
      // Compared with undefined, as a plain truth test would drop the 0 of an unseen column.
      if (opacity !== undefined) seen.push(opacity)
    }
    return seen
  }
  const panel = 0.75
  expect(await opacities(false)).toEqual([0, panel])
  expect(await opacities(true)).toEqual([1, panel])
  // OneBoxImageReveal only ever turns its state on, so a later false leaves the column and its
  // caption at 1; the colour filter inside does go back to its placeholder.
  expect(await opacities(false)).toEqual([1, panel])
})

// With one image only the first column is drawn, 85 wide, which leaves 85 - 12 - 6 = 67 for the
// caption. The factor is 67 divided by the widest word, held between 0.6 and 1: the second name
// fits and stays at 15, the third stops at 15 * 0.6 = 9, and the first lies between.
test("a performer's name is small enough for its longest word, but not too small to be read", () => {
  const names = ['Nordhavn Chamber Orchestra', 'Pieter Holm', 'Kammerphilharmonieorchester']
  const { screen, show } = mountControl(null)
  const sizes = names.map(name => {
    show(
      <MainThemeProvider data={new LightThemeData()}>
        <PerformingMusicOneBoxStructure
          preHeader=""
          title=""
          actionLabel=""
          onAction={() => {}}
          images={[<View key="1" />]}
          performerNames={[name]}
        />
      </MainThemeProvider>,
    )
    return styleOf(screen.byText(name).props).fontSize
  })
  expect(sizes).toEqual([expect.closeTo(14, 0), 15, 9])
})

// For two slices of 400, the slanted edge runs from 216 to 166 within its slice. The first slice
// starts at 100 and is seen up to 300, so the middle is (216 + 166 + 300 + 300) / 4 = 245.5 and
// the half width 79.5: the photo starts at 100 + 166 = 266 and is 159 wide.
test('photos stand where their slices are seen', () => {
  // With no photos the shift is a division by zero, but no slice is made that would use it.
  expect(slicesOf(0, 400, false)).toEqual([])
  expect(slicesOf(1, 400, false)).toEqual([{ start: 100, imageStart: 100, imageWidth: 400 }])
  // Each covers all that is seen of its slice, from the slanted edge to the panel's end or to the next slice.
  expect(slicesOf(2, 400, true)).toEqual([
    { start: 100, imageStart: expect.closeTo(266), imageWidth: expect.closeTo(159) },
    { start: 0, imageStart: expect.closeTo(166), imageWidth: expect.closeTo(150) },
  ])
})

test('cards report their taps only where something comes of them', async () => {
  const heard: string[] = []
  const { screen, reports } = mountControl(
    <>
      <CompositionCard
        automationId="idle"
        image={null}
        titleText="Für Amalie"
        onLongPress={() => heard.push('menu')}
      />
      <CompositionCard automationId="live" image={null} titleText="Aria" onTap={() => heard.push('opens')} />
      <SettingsCard
        type="square"
        title="Crossfeed"
        subtitle="On"
        automationId="dsp"
        content={<View testID="more" />}
      />
    </>,
  )
  for (const id of ['idle', 'live']) await screen.tap(id)
  await screen.longPress('idle')
  // The idle card has no onTap, so its tap is neither heard nor reported; "opens" precedes "menu"
  // because the long press comes last.
  expect([heard, reports]).toEqual([['opens', 'menu'], ['card: pressed']])
  expect(['dsp_title', 'dsp_subtitle'].map(id => screen.byId(id).text)).toEqual(['Crossfeed', 'On'])
})

test('only what is too high can be expanded', async () => {
  const { screen } = mountControl(
    <ExpansionContainer collapsedHeight={320} labelForState={state => state}>
      <View testID="credits" />
    </ExpansionContainer>,
  )
  // One height on each side of the limit of 320. The higher one must come last, since the tap
  // below needs the label that it brings up.
  for (const [height, has] of [
    [300, false],
    [500, true],
  ] as const) {
    await screen.fire(screen.byId('credits'), 'onLayout', { x: 0, y: 0, width: 300, height })
    expect(screen.has('collapsed')).toBe(has)
  }
  await screen.tap('collapsed')
  expect(screen.has('expanded')).toBe(true)
})

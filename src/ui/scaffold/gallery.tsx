/*
 * Two gallery pages show the scaffold views at work, and scaffoldPages hands them over through
 * routedPages. LongPage puts a long lazy list inside a StandardScrollView, where its rows report
 * labels for the scroll position. ComingAndGoing keeps a single counter, and its one button moves
 * all the animated samples on together. Some samples follow whether the counter is even, and the
 * others follow a key made from it.
 */
import { type ReactNode, useState } from 'react'
import { PrimaryButton } from '#src/design_system/controls/buttons.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/styled_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import {
  AnimatedAxisScaleVisibility,
  AnimatedCascadeVisibility,
  AnimatedOpacityVisibility,
  AnimatedScaleVisibility,
  AnimatedSlideContentSwapper,
  AnimatedTiledCascadeSwapper,
  AnimatedVisibility,
  FadeInPresent,
} from './animated_visibility.tsx'
import { HomeBackgroundAccentContentGenerator } from './home_background_accent.tsx'
import { usePageMargins } from './page_margin.tsx'
import { ScrollLabelReport } from './scroll_bar.tsx'
import { CommonScrollLabels } from './scroll_label.ts'
import { StandardScrollView } from './standard_scroll_view.tsx'

/**
 * Each letter heads twenty rows, so the list has 26 × 20 = 520 of them. At 48 a row that makes
 * 24960 of scrolling, against a page that is 640 high.
 */
const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'
const accent = new HomeBackgroundAccentContentGenerator({ mayScaleToWindow: true })

function LongPage() {
  const { start, end } = usePageMargins()
  return (
    <View style={{ height: 640 }}>
      <StandardScrollView accent={accent}>
        <View style={{ paddingStart: start, paddingEnd: end }}>
          <SerifHeadingText headingType="heading3" style={{ paddingVertical: 24 }}>
            Albums
          </SerifHeadingText>
          <LazyList
            count={letters.length * 20}
            rowExtent={48}
            render={index => {
              // Index 0 gives "A — album 0", index 45 gives "C — album 45" and the last one, 519,
              // still falls on Z. A count above letters.length * 20 would run past the letters and
              // print "undefined". The same title is shown in the row and reported as its scroll
              // label.
              const title = `${letters[Math.floor(index / 20)]} — album ${index}`
              return (
                <ScrollLabelReport label={CommonScrollLabels.title(title)}>
                  <BodyText bodyTextType="bodyText2">{title}</BodyText>
                </ScrollLabelReport>
              )
            }}
          />
        </View>
      </StandardScrollView>
    </View>
  )
}

function Box({ children }: { children: string }) {
  return (
    <View style={{ padding: 16, borderRadius: 8, backgroundColor: useThemeColor(colorIds.raisedSurface) }}>
      <BodyText bodyTextType="bodyText2">{children}</BodyText>
    </View>
  )
}

function ComingAndGoing() {
  const [count, setCount] = useState(0)
  // Starts shown at 0, goes at 1 and is back at 2, so two taps play both directions.
  const visible = count % 2 === 0
  // A plain function and not a component: a component declared in here would be a new type at each
  // render, and React would mount the samples afresh instead of letting them animate.
  const row = (name: string, view: ReactNode) => (
    <View key={name} style={{ gap: 4 }}>
      <BodyText bodyTextType="bodyText3" colorId={colorIds.caption}>
        {name}
      </BodyText>
      {view}
    </View>
  )
  // The first four samples stay mounted and only get a new visible flag. The two swappers stay as
  // well, but their child has a new key, which tells them that the content is another one. The
  // last two carry the key themselves, so each tap mounts them anew and their entrance plays
  // again.
  return (
    <Section title="Coming and going">
      <PrimaryButton sizeCategory="small" automationId="change" onTap={() => setCount(count + 1)}>
        Change
      </PrimaryButton>
      {row(
        'visibility',
        <AnimatedVisibility visible={visible}>
          <Box>It makes room</Box>
        </AnimatedVisibility>,
      )}
      {row(
        'opacity',
        <AnimatedOpacityVisibility visible={visible}>
          <Box>It fades</Box>
        </AnimatedOpacityVisibility>,
      )}
      {row(
        'scale',
        <AnimatedScaleVisibility visible={visible}>
          <Box>It grows</Box>
        </AnimatedScaleVisibility>,
      )}
      {row(
        'axis',
        <AnimatedAxisScaleVisibility axis="height" visible={visible}>
          <Box>It unfolds</Box>
        </AnimatedAxisScaleVisibility>,
      )}
      {row(
        'slide',
        <AnimatedSlideContentSwapper>
          <Box key={count}>{`Slid ${count}`}</Box>
        </AnimatedSlideContentSwapper>,
      )}
      {row(
        'tiles',
        <View style={{ height: 80 }}>
          <AnimatedTiledCascadeSwapper rate="slow">
            <Box key={count}>{`Tile by tile ${count}`}</Box>
          </AnimatedTiledCascadeSwapper>
        </View>,
      )}
      {row(
        'cascade',
        <AnimatedCascadeVisibility key={count} cascade="radial">
          <Box>From the middle</Box>
        </AnimatedCascadeVisibility>,
      )}
      {row(
        'present',
        <FadeInPresent key={count}>
          <Box>There it is</Box>
        </FadeInPresent>,
      )}
    </Section>
  )
}

/** What pages are made of. */
export const scaffoldPages: GalleryPage[] = [
  ...routedPages('scroll view', () => <LongPage />),
  ...routedPages('coming and going', () => <ComingAndGoing />),
]

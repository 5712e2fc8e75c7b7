/*
 * Builds gallery pages that show the scrolling, section, tile and animation pieces with made-up
 * content. Each page is a component with its own local state, and the exported list wraps them
 * with `routedPages`, after the pages of single controls. Pages whose pieces have tablet layouts
 * are put inside `TabletLayoutsScope`. The scrolling pages sit in a frame of fixed height, which
 * gives the scroller inside something to overflow. Background generators are made once at module
 * level and shared by later renders.
 */
import { type ReactNode, useRef, useState } from 'react'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section as GallerySection, useHeard } from '#src/design_system/gallery/section.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import {
  ClassicalBackgroundAccentContentGenerator,
  FeatureSettingsPageBackgroundAccentContentGenerator,
} from '#src/ui/backgrounds/background_accent.tsx'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import {
  AnimatedAxisScaleVisibility,
  AnimatedCascadeVisibility,
  AnimatedOpacityVisibility,
  AnimatedScaleVisibility,
  AnimatedSlideContentSwapper,
  AnimatedTiledCascadeSwapper,
  AnimatedVisibility,
  FadeInPresent,
  PlaceholderSwitcher,
} from '#src/ui/layout/animated_visibility.tsx'
import { TabletPageMargin, usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { WrappedItemArrangementView } from '#src/ui/layout/wrapped_items.tsx'
import { CenterCircleClipper } from '#src/ui/pages/headers/small_page_pieces.tsx'
import {
  Carousel,
  CarouselOverflowBuilder,
  TwoRowAttributionCardScrollView,
} from '#src/ui/scrolling/carousel.tsx'
import { ScrollLabelCubitReportWidget } from '#src/ui/scrolling/scroll_bar.tsx'
import { EdgeScrollOffVisibility, SelectedItemScrollToWrapper } from '#src/ui/scrolling/scroll_helpers.tsx'
import { CommonScrollLabels, type ScrollLabelInfo } from '#src/ui/scrolling/scroll_label.ts'
import { StandardScrollView } from '#src/ui/scrolling/standard_scroll_view.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { SliverTabletTileGrid } from '#src/ui/sections/tablet_tile_grid.tsx'
import { TileGrid } from '#src/ui/sections/tile_grid.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { controlPages } from './gallery_of_controls.tsx'
import { RadioPushButtonGroup, RadioPushButtonGroupCarousel } from './radio_push_buttons.tsx'

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'
/**
 * Made outside the component, so that a render of `LongPage` passes the same generator again and
 * not a new one.
 */
const accent = new HomeBackgroundAccentContentGenerator()

/**
 * A list long enough to make the scroll labels useful: 26 letters with 20 rows each are 520 rows,
 * and at 48 a row that is 24,960 of height in a frame of 640.
 */
function LongPage() {
  // Applied to a view inside the scroller, not around it, so the scroller itself keeps the full
  // width.
  const padding = usePagePadding()
  return (
    <View style={{ height: 640 }}>
      <StandardScrollView accent={accent}>
        <View style={padding}>
          <SerifHeadingText headingType="heading3" style={{ paddingVertical: 24 }}>
            Albums
          </SerifHeadingText>
          <LazyList
            count={letters.length * 20}
            rowExtent={48}
            render={index => {
              // Index 45 gives 45 / 20 = 2.25, so letter 2 and "C — album 45". The last index,
              // 519, gives 25, which is Z. The 20 here and the 20 in `count` have to change
              // together, or the lookup runs past the alphabet. The row's scroll label is made
              // from the same title that it shows.
              const title = `${letters[Math.floor(index / 20)]} — album ${index}`
              return (
                <ScrollLabelCubitReportWidget label={CommonScrollLabels.title(title)}>
                  <BodyText bodyTextType="bodyText2">{title}</BodyText>
                </ScrollLabelCubitReportWidget>
              )
            }}
          />
        </View>
      </StandardScrollView>
    </View>
  )
}

/**
 * Takes a single string, which is why callers with a number in their text pass one template
 * literal: text mixed with braces in JSX would arrive as an array.
 */
function Box({ children }: { children: string }) {
  // The theme colour is a hook called within the style. It has to stay unconditional, like any
  // other hook.
  return (
    <View style={{ padding: 16, borderRadius: 8, backgroundColor: useThemeColor(colorIds.raisedSurface) }}>
      <BodyText bodyTextType="bodyText2">{children}</BodyText>
    </View>
  )
}

/**
 * One button drives all the rows that change, through a single counter. Some rows read it as shown
 * or hidden, others use it as a key, so that one tap sets them all going together and they can be
 * compared.
 */
function ComingAndGoing() {
  const [count, setCount] = useState(0)
  // Even counts are visible: 0 is shown, the first tap hides, the second shows again.
  const visible = count % 2 === 0
  // The name is the caption and also the React key, so two rows must not share one.
  const row = (name: string, view: ReactNode) => (
    <View key={name} style={{ gap: 4 }}>
      <BodyText bodyTextType="bodyText3" colorId={colorIds.caption}>
        {name}
      </BodyText>
      {view}
    </View>
  )
  // There are two uses of `key={count}`. Inside the swappers it is on the child, which makes each
  // count a new child while the swapper stays mounted. On the cascade and on `FadeInPresent` it is
  // on the animated view itself, so a tap unmounts it and mounts a fresh one that begins from its
  // start. The placeholder row passes `visible` as `usesPlaceholder`, so it asks for the
  // placeholder at even counts and for the content at odd ones.
  return (
    <GallerySection title="Coming and going">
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
      {row(
        'placeholder',
        <PlaceholderSwitcher
          usesPlaceholder={visible}
          placeholderBuilder={() => <Box>Not there yet</Box>}
          contentBuilder={() => <Box>There for good</Box>}
        />,
      )}
      {row(
        'hole',
        <CenterCircleClipper diameter={24}>
          <Box>A round hole</Box>
        </CenterCircleClipper>,
      )}
    </GallerySection>
  )
}

/**
 * The texts "1" to "12", not numbers. They serve as keys, as labels and as the values that
 * selections are compared with, so a selection must be kept as a string too.
 */
const numbers = Array.from({ length: 12 }, (_, index) => `${index + 1}`)

/**
 * Puts a heading tied to the scroll position, a carousel with a selection and two tile grids into
 * one scroller.
 */
function Tiles() {
  // Starts at an item that exists, so one button is marked from the first render. A tap replaces
  // the value, and the marked text and `isSelected` both follow from it, which keeps them in
  // agreement.
  const [selected, setSelected] = useState('3')
  // The ref keeps the first handle for as long as the page is mounted. The scroller takes the
  // handle and the view around the heading names it by `controller.id`, so both must get the same
  // one for the heading to follow this scroller, here over the first 120.
  const controller = useRef(new ScrollHandle()).current
  // The tile builders print the sizes they are handed, rounded, so the result of the layout can be
  // read from the screen. Their index starts at 0, and the labels add 1. The carousel's title is
  // chosen by the `overflowed` flag that its builder receives.
  return (
    <View style={{ height: 640 }}>
      <StandardScrollView controller={controller}>
        <View scrollProgress={{ by: controller.id, to: 120 }}>
          <EdgeScrollOffVisibility>
            <SerifHeadingText headingType="heading2" style={{ paddingVertical: 24 }}>
              Goes with the scroller
            </SerifHeadingText>
          </EdgeScrollOffVisibility>
        </View>
        <CarouselOverflowBuilder
          builder={overflowed => (
            <GallerySection title={overflowed ? 'More than can be seen' : 'All that there is'}>
              <Carousel
                height={64}
                automationId="numbers"
                itemWidth={96}
                startPadding={0}
                items={numbers.map(number => (
                  <SelectedItemScrollToWrapper key={number} isSelected={number === selected}>
                    <PrimaryButton automationId={`number_${number}`} onTap={() => setSelected(number)}>
                      {number === selected ? `${number} is it` : number}
                    </PrimaryButton>
                  </SelectedItemScrollToWrapper>
                ))}
              />
            </GallerySection>
          )}
        />
        <GallerySection title="Two beside each other, or more">
          <TileGrid
            itemCount={5}
            childAspectRatio={2}
            itemBuilder={(index, { width, height }) => (
              <Box>{`${index + 1}: ${Math.round(width)} × ${Math.round(height)}`}</Box>
            )}
          />
        </GallerySection>
        <SliverTabletTileGrid
          itemCount={70}
          itemBuilder={(index, width) => <Box>{`${index + 1}: ${Math.round(width)}`}</Box>}
        />
      </StandardScrollView>
    </View>
  )
}

/**
 * Shows the forms a section can take: with a plain title, with a title above the title and a
 * button, with tabs, with a single centred tab, and with an icon. What was pressed is written
 * above the scroller, where it stays in view while the page scrolls.
 */
function Sections() {
  const [heard, hear] = useHeard()
  // Follows `onValueChange` alone. The handler for a double tap only writes a line and leaves the
  // selection as it is.
  const [band, setBand] = useState('2')
  // Both the carousel and the "Artists" tab take this same array. Elements are only descriptions,
  // so each place mounts its own boxes from them.
  const cards = numbers.map(number => <Box key={number}>{`Card ${number}`}</Box>)
  // Given to the "New releases" section and to the "Artists" tab, so both write the same "more".
  // In a section with tabs it belongs to a tab, and "Tracks" has none.
  const more = { label: 'MORE', onPressed: () => hear('more') }
  return (
    <View style={{ height: 900 }}>
      {heard}
      <StandardScrollView>
        <TabletPageMargin sectionSpacing={56}>
          <Section title="Bands">
            <RadioPushButtonGroupCarousel
              items={numbers.map(number => ({ value: number, contentBuilder: () => `Band ${number}` }))}
              value={band}
              onValueChange={setBand}
              onDoubleTap={number => hear(`band ${number} twice`)}
            />
          </Section>
          <Section
            title="New releases"
            superTitle="From your services"
            sectionId="New Releases"
            headerItemInfo={more}
          >
            <Carousel height={64} itemWidth={110} items={cards} />
          </Section>
          <Section
            sectionId="Top"
            useSeparator
            childPadding={{ paddingTop: 12 }}
            tabs={[
              {
                label: 'Artists',
                automationId: 'top_artists',
                headerItemInfo: more,
                child: (
                  <TwoRowAttributionCardScrollView height={144} childAspectRatio={0.4} mainAxisSpacing={16}>
                    {cards}
                  </TwoRowAttributionCardScrollView>
                ),
              },
              { label: 'Tracks', automationId: 'top_tracks', child: <Box>All tracks</Box> },
            ]}
          />
          <Section
            contentHorizontalAlignment="center"
            tabs={[{ label: 'Albums', title: 'Albums in the middle', child: <Box>The only one</Box> }]}
          />
          <Section title="Genres" titleIcon={<Icon name="language" size={20} />}>
            <WrappedItemArrangementView separated>
              {['Jazz', 'Bossa nova', 'Chamber music', 'Baroque', 'Singer-songwriter', 'Ambient'].map(
                genre => (
                  <BodyText key={genre} bodyTextType="bodyText2">
                    {genre}
                  </BodyText>
                ),
              )}
            </WrappedItemArrangementView>
          </Section>
        </TabletPageMargin>
      </StandardScrollView>
    </View>
  )
}

/**
 * The keys are the names on the radio buttons as well as the way to the generator, so an entry
 * added here gets its own button without further changes.
 */
const accents = {
  home: new HomeBackgroundAccentContentGenerator({ mayScaleToWindow: false }),
  classical: new ClassicalBackgroundAccentContentGenerator(),
  settings: new FeatureSettingsPageBackgroundAccentContentGenerator(),
}
// Runs once as the module loads, before the page can render, and stays set on the shared instance
// when the page is closed and opened again.
accents.classical.setIsClassical(true)

/** With labels beside the thumb that say more than a letter. */
function Accents() {
  // Typed by the keys of `accents`, so that `accents[name]` needs no check for a missing entry.
  const [name, setName] = useState<keyof typeof accents>('home')
  // `Object.keys` is typed as plain strings, hence the cast. The buttons come in the order in
  // which the entries are written: home, classical, settings.
  const names = Object.keys(accents) as (keyof typeof accents)[]
  return (
    <View style={{ height: 640, gap: 16 }}>
      <RadioPushButtonGroup
        items={names.map(value => ({ value, contentBuilder: () => value, automationId: value }))}
        value={name}
        onValueChange={setName}
      />
      <StandardScrollView accent={accents[name]} isScrollbarAlwaysVisible>
        <LazyList
          count={200}
          rowExtent={48}
          render={index => {
            // Both count from 1. Index 45 is disc 3, track 6, and the 200 rows make ten discs of
            // 20 tracks.
            const [disc, track] = [Math.floor(index / 20) + 1, (index % 20) + 1]
            // The main text changes every 20 rows and the card's subtitle with each row, so a drag
            // of the thumb shows both a slow and a fast part.
            const label: ScrollLabelInfo = {
              text: `Disc ${disc}`,
              fontSize: 'medium',
              fontType: 'body',
              card: { subtitle: `Track ${track}` },
            }
            return (
              <ScrollLabelCubitReportWidget label={label}>
                <BodyText bodyTextType="bodyText2" style={{ paddingHorizontal: 16 }}>
                  {`Disc ${disc}, track ${track}`}
                </BodyText>
              </ScrollLabelCubitReportWidget>
            )
          }}
        />
      </StandardScrollView>
    </View>
  )
}

/** What pages are made of. */
export const pagePieces: GalleryPage[] = [
  ...controlPages,
  ...routedPages('scroll view', () => (
    <TabletLayoutsScope>
      <LongPage />
    </TabletLayoutsScope>
  )),
  ...routedPages('accents', () => <Accents />),
  ...routedPages('sections', () => (
    <TabletLayoutsScope>
      <Sections />
    </TabletLayoutsScope>
  )),
  ...routedPages('coming and going', () => <ComingAndGoing />),
  ...routedPages('tiles', () => (
    <TabletLayoutsScope>
      <Tiles />
    </TabletLayoutsScope>
  )),
]

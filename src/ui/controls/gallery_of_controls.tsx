/*
 * Builds gallery pages for the controls that pages share: play buttons, switches, settings rows,
 * drawers, backdrops, place holders and tablet sections. The components hold their state locally,
 * and those with actions to report pass a short text to `hear` and render `heard`, so that a tap
 * leaves something to read. Small helpers such as `Tile` and `Row` provide the content. The
 * exported list at the end wraps each page with `routedPages`, and adds the tablet scope for the
 * drawers and the tablet sections.
 */
import { useState } from 'react'
import type { Core } from '#src/core/core.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section as GallerySection, useHeard } from '#src/design_system/gallery/section.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { Genre } from '#src/records/genre_records.ts'
import { AnimatedImagePaletteGradient } from '#src/ui/backgrounds/image_palette_gradient.tsx'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { DownloadActionCard } from '#src/ui/downloads/download_action_card.tsx'
import { AccessoryDrawer } from '#src/ui/drawers/accessory_drawer.tsx'
import {
  FeatureSettingsPageBackgroundContainer,
  FeatureSettingsPageSectionContainer,
  FeaturesSettingsPageHeadingSwitchRow,
} from '#src/ui/drawers/feature_settings.tsx'
import { TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { TabletGenreTileSection } from '#src/ui/objects/discoveries/genre_tile_grid.tsx'
import { GenericTileImage, TileImagePlaceHolder } from '#src/ui/pictures/tile_images.tsx'
import { StandardScrollView } from '#src/ui/scrolling/standard_scroll_view.tsx'
import { SectionMoreButton } from '#src/ui/sections/section.tsx'
import { TabletNewReleases } from '#src/ui/sections/tablet_new_releases.tsx'
import {
  TabletAsideRow,
  TabletAsideSliver,
  TabletHero,
  TabletTextExcerpt,
} from '#src/ui/sections/tablet_pieces.tsx'
import { TabletCollapsibleAlbumGrid, TabletRowColumns } from '#src/ui/sections/tablet_rows.tsx'
import {
  TabletOneRowSection,
  TabletSection,
  TabletTileRowSection,
} from '#src/ui/sections/tablet_sections.tsx'
import { BaseDspSettingsDrawer } from '#src/ui/sound/pieces/base_dsp_settings_drawer.tsx'
import { SampleRatesWrappedItemArrangement } from '#src/ui/sound/pieces/sample_rates.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Image, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { DiscreteNodeSlider } from './discrete_node_slider.tsx'
import { CircularSelectionIndicator, IndicatorCircle, LinearGraphMarker } from './indicators.tsx'
import { MusicServiceMatchingAnimatedIcon } from './loading_indicators.tsx'
import { ReorderableOptionItem, ReorderableOptionList } from './reorderable_options.tsx'
import { SectionPlayStateControls } from './section_play_state_controls.tsx'
import { LargePillSwitch, TitledSwitch } from './setting_switches.tsx'
import { HorizontalSwipeableOptionContainer } from './swipeable_option.tsx'

/**
 * Shows the small controls in their variants. They share their state on purpose of comparison: one
 * tap on a switch is seen in the other switch, the accessory and the indicators.
 */
function Controls() {
  const [heard, hear] = useHeard()
  // Read by both switches, by the accessory's `isActive` and by the indicators. It is also the key
  // of the graph marker, so each change mounts a new marker.
  const [isOn, setIsOn] = useState(true)
  // Has to be one of the slider's values, here the second of four. It is stored while the thumb
  // moves, so the spoken text keeps up, but the line in `heard` is written only when the slide
  // ends.
  const [quality, setQuality] = useState('high')
  // Spread into all the play controls on this page, so their buttons report the same two words and
  // only the options beside them differ.
  const play = { playLabel: 'Play now', onPlay: () => hear('play'), onShuffle: () => hear('shuffle') }
  // The toggle's part of the props, kept apart from `play` because the first set of controls is
  // shown without a toggle.
  const heart = {
    onToggle: (state: 'activated' | 'deactivated' | 'indeterminate', name: string) => {
      hear(`${name}: ${state}`)
      // Hands back the very state it was given, so the handler neither changes nor refuses what
      // was asked for.
      return state
    },
    toggleLogName: 'FavoriteButton',
    toggleActivatedContent: <Icon name="favorite" />,
    toggleDeactivatedContent: <Icon name="notFavorite" />,
  }
  // Built anew in each render, so `isActive` and the handler see the current `isOn`.
  const accessories = [
    {
      automationId: 'more',
      accessibilityLabel: 'More',
      content: <Icon name="more" />,
      // Flips the state without a line in `heard`, unlike the switches, which go through `change`.
      onPressed: () => setIsOn(!isOn),
      isActive: isOn,
    },
  ]
  // Takes the new value from the switch instead of flipping the old one, so the two switches that
  // share the state can't drive it apart.
  const change = (value: boolean) => {
    setIsOn(value)
    hear(`switch ${value}`)
  }
  // The light buttons get a band of fixed colour behind them, which stays the same whatever the
  // theme is. The disabled controls still receive their handlers, and `isEnabled` alone tells them
  // apart.
  return (
    <>
      {heard}
      <GallerySection title="Play controls">
        <SectionPlayStateControls {...play} automationId="only" />
        <SectionPlayStateControls {...play} {...heart} showShuffleButton automationId="page" />
        <View style={{ paddingVertical: 8, backgroundColor: '#2e7d6b' }}>
          <SectionPlayStateControls
            {...play}
            {...heart}
            useLightButtons
            secondToggleIcon={<Icon name="more" />}
            accessories={accessories}
            automationId="light"
          />
        </View>
        <SectionPlayStateControls
          {...play}
          {...heart}
          showShuffleButton
          isEnabled={false}
          accessories={accessories}
          itemSpacing={16}
          automationId="disabled"
        />
      </GallerySection>
      <GallerySection title="Switches">
        <LargePillSwitch value={isOn} valueChangeHandler={change} accessibilityLabel="Pill" />
        <TitledSwitch
          title="Crossfade between tracks"
          leading={<Icon name="more" style={{ marginEnd: 16 }} />}
          value={isOn}
          valueChangeHandler={change}
          automationId="titled"
        />
      </GallerySection>
      <GallerySection title="Node slider">
        <DiscreteNodeSlider
          value={quality}
          values={['low', 'high', 'CD', 'original']}
          onChange={setQuality}
          onChangeEnd={value => hear(`quality ${value}`)}
          accessibilityLabel="Quality"
          accessibilityValueText={quality}
          automationId="quality"
        />
      </GallerySection>
      <GallerySection title="Indicators">
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16 }}>
          <CircularSelectionIndicator isSelected={isOn}>
            <Icon name="more" />
          </CircularSelectionIndicator>
          <IndicatorCircle colorId={isOn ? colorIds.sampleRateEnabled : colorIds.sampleRateDisabled} />
          <IndicatorCircle diameter={12} colorId={colorIds.action} visible={isOn} />
          <View style={{ backgroundColor: '#2c2c2e', padding: 8 }}>
            <LinearGraphMarker key={String(isOn)} />
          </View>
          <MusicServiceMatchingAnimatedIcon />
          <TarnImage image="sarnoLogo" />
        </View>
      </GallerySection>
    </>
  )
}

/**
 * The texts "1" to "13", which are also the names of the images under `covers/`, so a longer list
 * needs more pictures. Thirteen leaves one over with three columns (4 × 3 + 1) as well as with six
 * (2 × 6 + 1).
 */
const ids = Array.from({ length: 13 }, (_, index) => `${index + 1}`)

/**
 * A square cover with its width in the caption: id 4 at a width of 200.4 reads "Album 4, 200".
 * Only the caption is rounded; the image takes the exact width.
 */
function Tile({ id, width }: { id: string; width: number }) {
  return (
    <View style={{ gap: 8 }}>
      <Image source={`covers/${id}`} style={{ width, height: width, borderRadius: 8 }} />
      <BodyText bodyTextType="bodyText3">{`Album ${id}, ${Math.round(width)}`}</BodyText>
    </View>
  )
}

/**
 * A line of text with a rule below it, used wherever a list needs plain rows.
 */
function Row({ text }: { text: string }) {
  const borderColor = useThemeColor(colorIds.separator)
  return (
    <View style={{ paddingVertical: 12, borderBottomWidth: 1, borderColor }}>
      <BodyText bodyTextType="bodyText2">{text}</BodyText>
    </View>
  )
}

/**
 * Stacks the tablet sections in one scroller. Some ask for their tiles by index and others by id,
 * and both ways end in the same `Tile`.
 */
function TabletSections() {
  const [heard, hear] = useHeard()
  // For sections that count their items. The lookup is only sound while `itemCount` is
  // `ids.length`; sections that are given the ids themselves don't need it.
  const tile = (index: number, width: number) => <Tile key={index} id={ids[index]!} width={width} />
  // One element for the albums and for the three tabs of new releases, so the line it writes
  // doesn't tell which of them was tapped.
  const more = <SectionMoreButton logName="More" onTap={() => hear('more')} />
  // The sentence is repeated 12 times to give the excerpt a long text, and the number of lines
  // comes from the excerpt through `textBuilder`. The genre tiles are inside a `CoreScope` whose
  // core is an empty object, so any member read from it is undefined. The row in `following` has a
  // key because it is passed in an array.
  return (
    <View style={{ height: 2200 }}>
      {heard}
      <StandardScrollView>
        <TabletSection title="A playlist of some length" sectionKey="hero">
          <TabletHero image={<Tile id="4" width={200} />} imageSize={200}>
            <BodyText bodyTextType="bodyText1">Evening by the lake</BodyText>
            <SectionPlayStateControls playLabel="Play now" onPlay={() => hear('play')} showShuffleButton />
          </TabletHero>
        </TabletSection>
        <TabletTileRowSection
          title="Albums"
          moreButton={more}
          itemCount={ids.length}
          itemBuilder={tile}
          narrowColumns={3}
          wideColumns={6}
        />
        <TabletNewReleases
          title="New releases"
          sectionId="New Releases"
          tabs={['For you', 'Classical', 'Jazz'].map(title => ({
            title,
            id: `new_${title}`,
            items: ids,
            moreButton: more,
          }))}
          tileBuilder={(id, width) => <Tile id={id} width={width} />}
          listItemBuilder={id => <Row text={`Album ${id}`} />}
        />
        <TabletSection title="A text">
          <TabletTextExcerpt
            textBuilder={maxTextLines => (
              <BodyText bodyTextType="bodyText2" maxTextLines={maxTextLines} overflowType="ellipsis">
                {'They met on a ferry in autumn, and the first songs were written before it landed. '.repeat(
                  12,
                )}
              </BodyText>
            )}
            onShowMore={() => hear('the rest of the text')}
            showMoreAutomationId="excerpt_more"
          />
        </TabletSection>
        <CoreScope core={{} as Core}>
          <TabletGenreTileSection
            title="Genres"
            gridAutomationId="genres"
            tileAutomationId="genre"
            items={['Jazz', 'Bossa nova', 'Chamber music', 'Singer-songwriter', 'Ambient', 'Baroque'].map(
              name => ({ genre: Genre.parse({ name }), onTap: () => hear(name) }),
            )}
          />
        </CoreScope>
        <TabletOneRowSection
          title="One row"
          headerItemInfo={{ label: 'MORE', onPressed: () => hear('more') }}
          itemIds={ids}
          tileBuilder={(id, width) => <Tile id={id} width={width} />}
        />
        <TabletCollapsibleAlbumGrid
          albumIds={ids}
          tileBuilder={(id, width) => <Tile id={id} width={width} />}
          labelForState={state => (state === 'collapsed' ? 'Show more' : 'Show less')}
          following={[<Row key="following" text="What follows them" />]}
        />
        <TabletAsideSliver
          asideWidth={300}
          main={
            <TabletRowColumns
              itemCount={5}
              spacing={24}
              itemBuilder={index => <Row text={`Track ${index + 1}`} />}
            />
          }
          aside={<TabletAsideRow label="Venue">The old harbour hall</TabletAsideRow>}
        />
      </StandardScrollView>
    </View>
  )
}

/**
 * One palette for each colour, in which that colour is both the vibrant one and the whole list.
 * `darkVibrant` is named but undefined, so the backdrops are shown without it.
 */
const palettes = ['#b0413e', '#2e7d6b'].map(color => ({
  vibrant: color,
  darkVibrant: undefined,
  colors: [color],
}))

/**
 * Shows the three display modes below each other with the same palette. Since they share one
 * index, a tap in any of them changes all three.
 */
function Backdrops() {
  // Only counts up; the remainder by 2 picks the palette, so 0, 1, 2 give the first, the second
  // and the first again. A third palette would need that 2 changed.
  const [index, setIndex] = useState(0)
  return (
    <>
      {(['animatedGradient', 'staticGradient', 'staticColor'] as const).map(mode => (
        <View key={mode} style={{ height: 180 }}>
          <AnimatedImagePaletteGradient palette={palettes[index % 2]} displayMode={mode}>
            <PrimaryButton automationId={mode} onTap={() => setIndex(index + 1)}>
              {mode}
            </PrimaryButton>
          </AnimatedImagePaletteGradient>
        </View>
      ))}
    </>
  )
}

/**
 * The same text at three square sizes and in a compact, wide form, then a picture in a tile. The
 * picture fills its parent by percentages, so the view around it has to have a size of its own.
 */
const PlaceHolders = () => (
  <View style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: 16 }}>
    {[150, 100, 48].map(size => (
      <TileImagePlaceHolder key={size} text="JB" width={size} height={size} />
    ))}
    <TileImagePlaceHolder text="JB" width={150} height={48} isCompact />
    <View style={{ width: 150, height: 150 }}>
      <GenericTileImage>
        <Image source="covers/3" style={{ width: '100%', height: '100%' }} />
      </GenericTileImage>
    </View>
  </View>
)

/**
 * Only the order at the start. Moves make new arrays, so this one stays as written and a page
 * opened again begins with it.
 */
const languages = ['English', 'Deutsch', 'Italiano', 'Português']

/**
 * Shows the pieces of settings pages, with a list that really reorders and an option that can be
 * swiped away and brought back.
 */
function Settings() {
  const [heard, hear] = useHeard()
  const [isOn, setIsOn] = useState(true)
  const [order, setOrder] = useState(languages)
  // Used as the key of the swipeable option. The button raises it, which mounts a new option in
  // its first position, whatever was swiped before.
  const [swiped, setSwiped] = useState(0)
  // `to` counts places in the list as it was before the item was taken out. Moving "English" from
  // 0 to 3 first leaves Deutsch, Italiano, Português; because 3 lies after 0 it becomes 2, and the
  // result is Deutsch, Italiano, English, Português. Moving from 3 to 1 needs no correction, as
  // nothing before place 1 has shifted. From 1 to 2 gives the old order again.
  const move = (from: number, to: number) => {
    // `toSpliced` returns a copy, so `order[from]` in the next step still finds the moved item in
    // the old list.
    const others = order.toSpliced(from, 1)
    setOrder(others.toSpliced(to > from ? to - 1 : to, 0, order[from]!))
    // Writes the places as they came in, before the correction.
    hear(`${from} to ${to}`)
  }
  // Makes either side of the swipeable option; the sides differ only in their colour and in the
  // word they report.
  const option = (name: string, colorId: string) => ({
    colorId,
    icon: <Icon name="remove" size={32} style={{ color: '#ffffff' }} />,
    onSelect: () => hear(name),
  })
  // Both heading rows get the same value and setter, so switching the large one also switches the
  // compact one.
  const heading = { valueChangeHandler: setIsOn, value: isOn }
  // The flags of a language go by its place, not by its name. The first two places are on, the
  // first can't be modified, and the fourth can't be dragged, so a language that moves takes on
  // the rules of its new place. `onToggle` only writes a line, and a toggle doesn't change `isOn`
  // here.
  return (
    <View style={{ height: 900 }}>
      <FeatureSettingsPageBackgroundContainer>
        <View style={{ padding: 16, gap: 16 }}>
          {heard}
          <FeaturesSettingsPageHeadingSwitchRow
            {...heading}
            title="Smart Downloads on this phone and all its cards"
            switchType="primaryLargeSwitchButton"
            automationId="smart"
          />
          <FeaturesSettingsPageHeadingSwitchRow {...heading} title="Crossfeed" isCompact />
          <FeatureSettingsPageSectionContainer logName="Languages">
            <ReorderableOptionList
              order={order}
              onReorder={move}
              itemBuilder={index => (
                <ReorderableOptionItem
                  title={order[index]!}
                  body={index === 1 && <BodyText bodyTextType="bodyText3">Also for reviews</BodyText>}
                  isOn={index < 2}
                  allowModification={index > 0}
                  dragEnabled={index < 3}
                  onToggle={value => hear(`${order[index]} ${value}`)}
                  automationId={`language_${index}`}
                />
              )}
            />
          </FeatureSettingsPageSectionContainer>
          <HorizontalSwipeableOptionContainer
            key={swiped}
            leadingOption={option('kept', colorIds.action)}
            trailingOption={option('removed', colorIds.alert)}
          >
            <View style={{ backgroundColor: useThemeColor(colorIds.background) }}>
              <Row text="Swipe this one" />
            </View>
          </HorizontalSwipeableOptionContainer>
          <PrimaryButton sizeCategory="small" onTap={() => setSwiped(swiped + 1)}>
            Bring it back
          </PrimaryButton>
          <View style={{ flexDirection: 'row', gap: 12 }}>
            <DownloadActionCard action="findMusic" automationId="find_music_card" />
            <DownloadActionCard action="setUpSmartDownloads" automationId="smart_downloads_setup_card" />
          </View>
          <View style={{ flexDirection: 'row', gap: 24 }}>
            <DownloadActionCard action="findMusic" fixedWidth size="large" automationId="large_find" />
            <DownloadActionCard
              action="setUpSmartDownloads"
              fixedWidth
              size="large"
              automationId="large_smart"
            />
          </View>
          <SampleRatesWrappedItemArrangement core={{ dspPresetsManager: undefined }} items={rates} />
        </View>
      </FeatureSettingsPageBackgroundContainer>
    </View>
  )
}

/**
 * Supplies a name, a header and a body, and leaves the drawer around them, and how it is shown, to
 * the base class.
 */
class CrossfeedDrawer extends BaseDspSettingsDrawer {
  readonly diagnosticName = 'Crossfeed'
  /**
   * The row is given no value, and its handler returns what it gets without storing it.
   */
  header() {
    return <FeaturesSettingsPageHeadingSwitchRow title="Crossfeed" valueChangeHandler={value => value} />
  }
  /**
   * Thirty rows, to give the drawer a long body. `numbersOf` is a constant declared further down,
   * which works because this runs when a drawer is opened, after the module has loaded.
   */
  override body() {
    return numbersOf(30).map(number => <Row key={number} text={`Setting ${number}`} />)
  }
}

/**
 * Counts from 1: `numbersOf(3)` is 1, 2, 3, and 0 gives an empty list.
 */
const numbersOf = (count: number) => Array.from({ length: count }, (_, index) => index + 1)

function Drawers() {
  // Drawers are shown from this context, and hooks can't run in a tap handler, so it is taken
  // during the render and kept for `open`.
  const context = useViewContext()
  const [heard, hear] = useHeard()
  // A function and not a drawer, so each tap builds a new one, as the button for the other drawer
  // does too.
  const versions = () =>
    new AccessoryDrawer({
      drawerName: 'AlbumDiscVersions',
      header: (
        <BodyText bodyTextType="bodyText1" highlightValue>
          Other versions
        </BodyText>
      ),
      useHeaderSeparator: true,
      initialHeightFraction: 0.57,
      children: (
        <StandardScrollView>
          {numbersOf(30).map(number => (
            <Row key={number} text={`Version ${number}`} />
          ))}
        </StandardScrollView>
      ),
    })
  // Asks only for a `show` that returns a promise, so it serves both kinds of drawer. "closed" is
  // written once that promise resolves, and `void` marks that the tap handler doesn't wait for it.
  const open = (drawer: { show(context: ViewContext): Promise<void> }) =>
    void drawer.show(context).then(() => hear('closed'))
  return (
    <GallerySection title="Drawers">
      {heard}
      <PrimaryButton automationId="versions" onTap={() => open(versions())}>
        Versions
      </PrimaryButton>
      <PrimaryButton
        automationId="crossfeed"
        onTap={() => open(new CrossfeedDrawer({ dspPresetsManager: undefined }))}
      >
        Crossfeed
      </PrimaryButton>
    </GallerySection>
  )
}

/**
 * The type follows from the rate: 192,000 is below the limit of a million and becomes "pcm",
 * 2,822,400 is above it and becomes "dsd". `as const` keeps these as literal types, not plain
 * strings. `Settings` above reads the list when it renders, by which time it must have been
 * filled.
 */
const rates = [44_100, 48_000, 88_200, 96_000, 192_000, 2_822_400].map(sampleRate => ({
  sampleRate,
  sampleType: sampleRate > 1_000_000 ? ('dsd' as const) : ('pcm' as const),
}))

/** The controls that pages share, and what tablets lay them out with. */
export const controlPages: GalleryPage[] = [
  ...routedPages('page controls', () => <Controls />),
  ...routedPages('feature settings', () => <Settings />),
  ...routedPages('accessory drawers', () => (
    <TabletLayoutsScope>
      <Drawers />
    </TabletLayoutsScope>
  )),
  ...routedPages('artwork backdrops', () => <Backdrops />),
  ...routedPages('place holders', () => <PlaceHolders />),
  ...routedPages('tablet sections', () => (
    <TabletLayoutsScope>
      <TabletPageMargin>
        <TabletSections />
      </TabletPageMargin>
    </TabletLayoutsScope>
  )),
]

/*
 * Shows navigation bars, focus controls, chips and grids as gallery pages with sample data. Each
 * page is a component with its own state, which its controls both read and change, so a tap has a
 * visible effect. Where a callback has nothing to change, it mostly passes a short text to hear,
 * and the page places the matching heard element at its top. The list at the end turns the
 * components into pages.
 */
import { useState } from 'react'
import { TextFilter } from '#common/text_filter.ts'
import {
  FocusButton,
  FocusCloseIconButton,
  FocusDividerWithShadow,
  FocusSectionTitle,
} from '#src/design_system/controls/buttons/focus_controls.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { TarnTextField } from '#src/design_system/controls/inputs/tarn_text_field.tsx'
import { SelectableToggleRow } from '#src/design_system/controls/inputs/toggle_chips.tsx'
import {
  BottomNavbar,
  NavbarIcon,
  type NavbarItem,
  SideNavbar,
} from '#src/design_system/controls/navigation_bars.tsx'
import { HighlightedText } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { HeightLimitedRow } from '#src/design_system/controls/tiles/height_rows.tsx'
import {
  AdaptiveTileGrid,
  AlbumGroupsGridRow,
  MultiRowScrollView,
  TileGridView,
} from '#src/design_system/controls/tiles/tile_grids.tsx'
import { ClearButton } from '#src/design_system/controls/tracks/queue_clear_button.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { PinnedHeader } from '#toolkit/views/pinned_header.ts'
import type { Style } from '#toolkit/views/style.ts'
import { Cover } from './covers.tsx'
import { routedPages } from './routed_page.tsx'
import { Section, useHeard, wrapped } from './section.tsx'

/**
 * Widens a view by 16 on both sides to undo an equal inset around it, for controls meant to reach
 * the edges. It has to change together with that inset.
 */
const noInsets = { marginHorizontal: -16 }

/**
 * The label doubles as the key, so two items of one bar must not share a label. Both icons are
 * built up front, one unselected and one selected, and the bar is left to choose between them.
 */
const item = (label: string, icon: IconName, activeIcon: IconName): NavbarItem => ({
  key: label,
  label,
  icon: <NavbarIcon icon={icon} selected={false} />,
  activeIcon: <NavbarIcon icon={activeIcon} selected />,
})

/**
 * Feeds the bottom and the side bar from the same items and the same index, so choosing an entry
 * in one moves the selection in the other too.
 */
function NavigationBars() {
  const s = useS()
  // Holds a position in the items array below, not a key: 2 stands for the library entry as long
  // as the order stays as it is. The setter is handed to both bars directly, so they must call it
  // with an index.
  const [selected, select] = useState(0)
  const background = useThemeColor(colorIds.background)
  // The list is rebuilt on each render, which lets the labels follow the current localization.
  const items = [
    item(s.home, 'homeTab', 'homeTabSelected'),
    item(s.search, 'search', 'searchSelected'),
    item(s.myLibrary, 'libraryTab', 'libraryTabSelected'),
    item(s.settings, 'dspTab', 'dspTabSelected'),
  ]
  // The side bar gets a row of fixed height, 320, since it has no screen edge here to take its
  // height from. In the last section the heading is passed as the reference between two icons of
  // size 32, with empty handlers because the row's layout is what is on show.
  return (
    <>
      <Section title="BottomNavbar">
        <View style={noInsets}>
          <BottomNavbar
            items={items}
            backgroundColor={background}
            currentIndex={selected}
            onTap={select}
            banner={
              <BodyText bodyTextType="bodyText3" alignment="center" style={{ padding: 4 }}>
                {s.offline}
              </BodyText>
            }
          />
        </View>
      </Section>
      <Section title="SideNavbar">
        <View style={{ flexDirection: 'row', height: 320 }}>
          <SideNavbar
            items={items}
            backgroundColor={background}
            selectedIndex={selected}
            onDestinationSelected={select}
          />
        </View>
      </Section>
      <Section title="HeightLimitedRow">
        <HeightLimitedRow
          leading={<InteractiveIcon icon="back" size={32} accessibilityLabel={s.back} onTap={() => {}} />}
          reference={<HeadingText headingType="heading3">Orchestra of the Northern Fjords</HeadingText>}
          trailing={<InteractiveIcon icon="more" size={32} accessibilityLabel={s.more} onTap={() => {}} />}
        />
      </Section>
    </>
  )
}

/**
 * Ties the focus controls to three pieces of state: the texts heard, the criteria mode and the
 * filter text. Typing in the first field changes the filter text, which renders the three names
 * below again with a new pattern to highlight.
 */
function Focus() {
  const s = useS()
  const [heard, hear] = useHeard()
  // True stands for matching all criteria, false for matching any; the title's mode callback uses
  // the same sense.
  const [matchAll, setMatchAll] = useState(true)
  // Starts the highlighting before anything is typed. Read as plain letters, 'her' occurs in
  // Archer but in neither Hester Quill nor Gustav Ahlers, so the first view has names with and
  // without a match. The field itself is not given this value.
  const [text, setText] = useState('her')
  const { focusAccent } = useColorTheme()
  const { fieldText } = useTextTheme()
  // Shared by both section titles through a spread, so the expanded and the collapsed one have the
  // same wording.
  const labels = {
    modeHeader: s.focusCriteriaModeHeader,
    matchAllLabel: s.focusCriteriaMatchAll,
    matchAnyLabel: s.focusCriteriaMatchAny,
  }
  // Six focus buttons cover enabled and disabled, each without a count, with one digit and with
  // two. A missing count also means inactive, and its key falls back to 'none'. The identifiers
  // keep the raw value, as in focus_undefined_true and focus_3_false, so anything that looks a
  // button up has to spell it that way.
  return (
    <>
      {heard}
      <Section title="FocusButton">
        {[true, false].map(enabled => (
          <View key={`${enabled}`} style={wrapped}>
            {[undefined, 3, 12].map(count => (
              <FocusButton
                key={count ?? 'none'}
                enabled={enabled}
                active={count !== undefined}
                activeFilterCount={count}
                label={s.focus}
                automationId={`focus_${count}_${enabled}`}
                onTap={() => hear(`focus ${count}`)}
              />
            ))}
          </View>
        ))}
      </Section>
      <Section title="FocusSectionTitle">
        <FocusSectionTitle
          {...labels}
          automationId="genres"
          title={s.genres}
          expanded
          matchAll={matchAll}
          onCriteriaModeChanged={mode => {
            // The title shows the mode it is given, so the new one has to be stored here; merely
            // reporting it would leave the old mode on show.
            setMatchAll(mode)
            hear(mode ? 'all' : 'any')
          }}
        />
        <FocusSectionTitle {...labels} title={s.releaseDate} expanded={false} />
        <FocusCloseIconButton accessibilityLabel={s.close} onTap={() => hear('closed')} />
      </Section>
      <Section title="TarnTextField">
        <TarnTextField
          automationId="focus_field"
          hintText={s.focusFilterHint}
          prefixIcon={<Icon name="searchSelected" />}
          onChanged={setText}
          onFocusChange={hasFocus => hear(hasFocus ? 'focused' : 'left')}
        />
        <TarnTextField filled hintText={s.focusFilterHint} />
        <View style={wrapped}>
          {[false, true].map(filled => (
            <TarnTextField
              key={`${filled}`}
              filled={filled}
              width={120}
              alignment="end"
              accessibilityLabel="Gain"
              suffix={<BodyText bodyTextType="bodyText1">dB</BodyText>}
              textInputType="numbers-and-punctuation"
              onSubmitted={value => hear(`gain ${value}`)}
            />
          ))}
        </View>
        {['Hester Quill', 'Archer', 'Gustav Ahlers'].map(name => (
          <HighlightedText
            key={name}
            text={name}
            textStyle={fieldText}
            pattern={new TextFilter(text).pattern}
            highlightColor={focusAccent}
          />
        ))}
      </Section>
      <Section title="FocusDividerWithShadow">
        <View style={[noInsets, { gap: 32, paddingVertical: 12 }]}>
          <FocusDividerWithShadow shadowAbove />
          <FocusDividerWithShadow shadowAbove={false} />
        </View>
      </Section>
    </>
  )
}

/**
 * Shows the filter row and three variants of the clear button. The filter items keep isSelected
 * false on each render, since the page stores no choice and just tells which callback came.
 */
function Chips() {
  const s = useS()
  const [heard, hear] = useHeard()
  // Base values for the clear buttons. They are spread first and the props after them win, which
  // is how the third button becomes an empty queue without a current item.
  const queue = { automationId: 'queue_clear', hasCurrentItem: true, queueLength: 12 }
  // With 12 tracks, index 3 leaves eight to come (4 to 11), while index 11 is the last and leaves
  // none. The pair thus covers a queue with upcoming tracks and one at its end; the callback's
  // flag tells whether just the upcoming ones are to be cleared.
  return (
    <>
      {heard}
      <Section title="SelectableToggleRow">
        <View style={noInsets}>
          <SelectableToggleRow
            automationIdPrefix="filter"
            horizontalPadding={16}
            items={[s.albums, s.playlists, s.tracks, s.compositions].map(label => ({
              value: label,
              label,
              isSelected: false,
            }))}
            onSelect={({ label }) => hear(`only ${label}`)}
            onClear={() => hear('everything')}
          />
        </View>
      </Section>
      <Section title="ClearButton">
        <View style={wrapped}>
          <ClearButton
            {...queue}
            currentTrackIndex={3}
            onClear={onlyUpcoming => hear(onlyUpcoming ? 'clears what comes' : 'clears all')}
            look={{ highlight: false, offsetX: 0, horizontalPadding: 12, minHeight: 44 }}
          />
          <ClearButton
            {...queue}
            currentTrackIndex={11}
            onClear={onlyUpcoming => hear(onlyUpcoming ? 'clears what comes' : 'clears all')}
            look={{ highlight: true, offsetX: -10, horizontalPadding: 0 }}
          />
          <ClearButton
            {...queue}
            hasCurrentItem={false}
            queueLength={0}
            onClear={() => {}}
            look={{ highlight: false, offsetX: 0, horizontalPadding: 12, minHeight: 44 }}
          />
        </View>
      </Section>
    </>
  )
}

/**
 * Makes covers for the indexes 0 to count - 1, so covers(4) holds 0, 1, 2 and 3. A cover has no
 * size of its own and fills its wrapper, so the style must settle the size: the default shares out
 * the space of the parent, other callers pass a height or an aspect ratio.
 */
const covers = (count: number, style: Style = { flex: 1 }) =>
  [...Array(count).keys()].map(index => (
    <View key={index} style={style}>
      <Cover index={index} />
    </View>
  ))

/**
 * Puts a collapsing header above several kinds of tile grid. The theme colour is read by a hook
 * inside the markup, which works because that spot is reached on every render; putting it behind a
 * condition would break the order of hooks.
 */
function Grids() {
  // Set by the header's collapse callback and read by the heading inside that same header, so the
  // text changes as it pins and unpins.
  const [isPinned, setPinned] = useState(false)
  // The header's content is 160 high and its collapsed height 77, so it has 83 to give up. In the
  // first tile grid, four tiles in two columns share a box of 120 with gaps of 4, which leaves 58
  // each way per tile. The second has five tiles of height 40 in two columns: three rows, the last
  // with one tile, or 136 with the two gaps of 8. The adaptive grid gets no tiles but a count and
  // a function that makes the tile for an index.
  return (
    <>
      <View style={noInsets}>
        <PinnedHeader collapsedHeight={77} onCollapse={setPinned}>
          <View
            style={{ height: 160, padding: 16, gap: 12, backgroundColor: useThemeColor(colorIds.surface) }}
          >
            <HeadingText automationId="header" headingType="heading4">
              {isPinned ? 'Pinned' : 'PinnedHeader'}
            </HeadingText>
            <BodyText bodyTextType="bodyText2">Jazz, 1959 to 1970, Harbour Records</BodyText>
          </View>
        </PinnedHeader>
      </View>
      <Section title="MultiRowScrollView">
        <View style={[noInsets, { height: 200 }]}>
          <MultiRowScrollView
            childAspectRatio={0.35}
            startPadding={16}
            mainAxisSpacing={8}
            crossAxisSpacing={8}
          >
            {covers(9)}
          </MultiRowScrollView>
        </View>
      </Section>
      <Section title="TileGridView">
        <View style={wrapped}>
          <View style={{ width: 120, height: 120 }}>
            <TileGridView
              tiles={covers(4)}
              columns={2}
              horizontalSpacing={4}
              verticalSpacing={4}
              fillHeight
            />
          </View>
          <View style={{ width: 160 }}>
            <TileGridView
              tiles={covers(5, { height: 40 })}
              columns={2}
              horizontalSpacing={8}
              verticalSpacing={8}
            />
          </View>
        </View>
      </Section>
      <Section title="AlbumGroupsGridRow">
        <View style={noInsets}>
          <AlbumGroupsGridRow tiles={covers(2, { aspectRatio: 1 })} columns={2} />
        </View>
      </Section>
      <Section title="AdaptiveTileGrid">
        <AdaptiveTileGrid
          count={40}
          render={index => <Cover index={index} />}
          minCrossAxisCount={2}
          mainAxisSpacing={16}
          crossAxisSpacing={16}
          adaptiveMinExtent={600}
        />
      </Section>
    </>
  )
}

/**
 * Each call gives a list, so the results are spread into one flat array. The components are
 * wrapped in functions, which means that no element is created until a page is rendered.
 */
export const browsingPages = [
  ...routedPages('navigation bars', () => <NavigationBars />),
  ...routedPages('focus', () => <Focus />),
  ...routedPages('chips', () => <Chips />),
  ...routedPages('grids', () => <Grids />),
]

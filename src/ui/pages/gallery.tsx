/*
 * Builds three sample pages and hands them to `routedPages`: a list that can be filtered, a page
 * with tabs and a page divided into sections. Each render function wraps its page in `InPage`,
 * which supplies the tablet scope, the accent and a fixed height. The pages share `names` as
 * sample data and draw it through `Rows`. Only the filtered page keeps state: its header reports
 * the typed text, which decides whether rows or a message are shown.
 */
import { useState } from 'react'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import {
  OscillatingPointsLoadingIndicator,
  RoundLoadingIndicator,
} from '#src/ui/controls/loading_indicators.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SearchFilter } from '#src/ui/lists/search_filter.ts'
import {
  BrowserSearchHeaderSliver,
  DetailPageHeaderSliver,
  StandardAppBarHeaderSliver,
} from '#src/ui/pages/headers/page_headers.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { pageAccentKey } from './base_page.tsx'
import { FixedTabbedSection } from './fixed_tabbed_section.tsx'
import { StandardScrollViewPageBody } from './page_body.tsx'
import { GenericLoadErrorIndicator, NoContentIndicator } from './page_messages.tsx'

/**
 * One generator serves all three pages. As the headers find an accent around them, they leave out
 * their separator by default.
 */
const accent = new HomeBackgroundAccentContentGenerator()
const names = ['Amber', 'Birch', 'Cedar', 'Dune', 'Elm', 'Fern', 'Gorse', 'Heath']

/**
 * The names repeat in turn while the number goes on: with eight names, index 8 gives "Amber 9".
 * `names` must not be empty, since a remainder by 0 is NaN and the rows would read "undefined 1"
 * and so on.
 */
function Rows({ names, count = 60 }: { names: readonly string[]; count?: number }) {
  const padding = usePagePadding()
  return (
    <View style={padding}>
      <LazyList
        count={count}
        rowExtent={56}
        render={index => (
          <BodyText bodyTextType="bodyText2">{`${names[index % names.length]} ${index + 1}`}</BodyText>
        )}
      />
    </View>
  )
}

function FilteredPage() {
  // Created in an initializer so that the header and the "Show all" action keep working on the
  // same filter across renders.
  const [filter] = useState(() => new SearchFilter())
  const [text, setText] = useState('')
  // Matches anywhere in a name, whatever the case: "ar" leaves only Cedar, which then fills all 60
  // rows. Empty text is part of every name, so all eight stay.
  const shown = names.filter(name => name.toLowerCase().includes(text.toLowerCase()))
  return (
    <StandardScrollViewPageBody
      header={
        <BrowserSearchHeaderSliver
          title="Albums"
          expandedHeight={80}
          collapsedHeight={56}
          automationIdPrefix="trees"
          filter={filter}
          onFilterTextChanged={setText}
          onContextMenuPressed={() => {}}
          showBackButton
        />
      }
    >
      {shown.length > 0 ? (
        <Rows names={shown} />
      ) : (
        <NoContentIndicator
          icon={<Icon name="noResults" size={39} />}
          message="Nothing here is called that"
          actionLabel="Show all"
          action={() => filter.text.clear()}
        />
      )}
    </StandardScrollViewPageBody>
  )
}

/**
 * With a fade extent of 240 the header's title starts to appear at offset 144 and is full at 240;
 * on a page that cannot scroll that far it stays invisible.
 */
const DetailPage = () => (
  <FixedTabbedSection
    header={
      <DetailPageHeaderSliver
        title="The Long Way Down to the Water"
        superTitle="Album"
        uppercasesSuperTitle
        titleFadeExtent={240}
        automationIdPrefix="detail"
        showBackButton
        onContextMenuPressed={() => {}}
      />
    }
    tabs={[
      { title: 'Tracks', storageId: 'tracks', topInset: 16, content: <Rows names={names} /> },
      { title: 'Credits', storageId: 'credits', topInset: 16, content: <Rows names={['Ada']} count={40} /> },
      {
        title: 'Versions',
        storageId: 'versions',
        content: (
          <GenericLoadErrorIndicator
            icon={<Icon name="album" size={50} />}
            title="Couldn't find this album"
            message="It may have been deleted or removed from a streaming service"
          />
        ),
      },
    ]}
    showFixedSectionSeparator
  >
    <View style={{ padding: 16, height: 260, justifyContent: 'flex-end' }}>
      <SerifHeadingText headingType="heading2">The Long Way Down to the Water</SerifHeadingText>
    </View>
  </FixedTabbedSection>
)

/**
 * Without a collapsed height the header stays 56 high while the page scrolls. The names are also
 * keys here, so they must differ.
 */
const SectionsPage = () => (
  <StandardScrollViewPageBody
    header={<StandardAppBarHeaderSliver title="Álbumes" expandedHeight={56} automationIdPrefix="sections" />}
  >
    <Section title="Waiting" sectionId="waiting">
      <View style={{ gap: 16 }}>
        <RoundLoadingIndicator />
        <RoundLoadingIndicator size={60} />
        <OscillatingPointsLoadingIndicator colorId={colorIds.primaryText} baseOpacity={1} width={70} />
      </View>
    </Section>
    {names.map(name => (
      <Section key={name} title={name} headerItemInfo={{ label: 'MORE', onPressed: () => {} }}>
        <Rows names={[name]} count={3} />
      </Section>
    ))}
  </StandardScrollViewPageBody>
)

/** How pages begin, scroll and are divided. */
export const pagePages = [
  ...routedPages('page, filtered', () => <InPage view={<FilteredPage />} />),
  ...routedPages('page, tabbed', () => <InPage view={<DetailPage />} />),
  ...routedPages('page, in sections', () => <InPage view={<SectionsPage />} />),
]

/**
 * Declared after the list that uses it, which works because the list only holds functions that
 * mention it; calling one while the module is still loading would throw.
 */
const InPage = ({ view }: { view: React.ReactNode }) => (
  <TabletLayoutsScope>
    <Inherited of={pageAccentKey} value={accent}>
      <View style={{ height: 700 }}>{view}</View>
    </Inherited>
  </TabletLayoutsScope>
)

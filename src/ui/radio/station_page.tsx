/*
 * Draws the page of one live radio station, for phones or for wide screens. `StationPage` uses
 * only the id of the station it is given; name, streams and everything else come from the `info`
 * that its state provides, and the body stays empty until that is there. Both layouts are put
 * together from the same pieces for playing, place, categories and streams, and each piece leaves
 * itself out when the station has nothing for it. Facts such as website and description stand
 * among the rest on phones and in a column of their own on wide screens.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { shownAddress } from '#src/connectivity/http/http_error.ts'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import {
  PrimaryPlayButton,
  PrimaryPlayIconButton,
} from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { PrimaryToggleIconButton } from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { PlayableStation } from '#src/library/objects/playable_station.ts'
import type { RadioStream, Station, StationInfo } from '#src/records/live_radio.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { StationMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { showDetailsDrawer } from '#src/ui/object_pages/details_drawer.tsx'
import { missingObjectError } from '#src/ui/object_pages/object_page.tsx'
import { AdFreeBadge, StationTileImage } from '#src/ui/objects/discoveries/station_views.tsx'
import { TagSection } from '#src/ui/objects/tag_views.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { CentredPageTitle } from '#src/ui/pages/headers/centred_page_title.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { SectionHeading } from '#src/ui/sections/section.tsx'
import {
  TabletAsideRow,
  TabletAsideSliver,
  TabletHero,
  TabletHeroTitle,
  TabletTextExcerpt,
} from '#src/ui/sections/tablet_pieces.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { StationPageState } from './station_page_state.ts'

/** A live radio station: what it is, and its streams. */
export const StationPage = ({ station: { stationId } }: { station: Station }) => (
  <BasePage pageLabel="Station" createPageState={core => new StationPageState(core, stationId)}>
    {state => <Content state={state} />}
  </BasePage>
)

interface InfoProps {
  info: StationInfo
}

function Content({ state }: { state: StationPageState }) {
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // Draws again whenever the state notifies; without it, `info` that comes after the first render
  // would not appear.
  useListenable(state)
  const { info } = state
  // Does nothing as long as there is no `info`, because the header on phones offers the menu
  // before the station is known.
  const showMenu = () => info && StationMenu.show(context, info.station)
  // The menu has one way in per layout: on phones through the header, on wide screens through the
  // button that `TabletBody` gets as `onMore`. That is why the header is given no handler there.
  // The title is empty until the name is known.
  return (
    <StandardScrollViewPageBody
      loadingError={() => missingObjectError('station', state)}
      header={
        <DetailPageHeaderSliver
          title={info?.station.name ?? ''}
          titleFadeExtent={300}
          automationIdPrefix="station"
          onContextMenuPressed={isWideScreen ? undefined : showMenu}
        />
      }
    >
      {info && (isWideScreen ? <TabletBody info={info} onMore={showMenu} /> : <PhoneBody info={info} />)}
    </StandardScrollViewPageBody>
  )
}

// — What both layouts have —

function useStationPlayer(info: StationInfo): (radioStream?: RadioStream) => void {
  const core = useCore()
  // Each call makes a new `PlayableStation` from the current `info`. Without an argument
  // `radioStream` is `undefined`, so no particular stream is asked for; the rows of `Streams` pass
  // their own.
  return radioStream => new PlayableStation(core, info).startLiveRadio(info, { radioStream })
}

function PlayButton({ info }: InfoProps) {
  const play = useStationPlayer(info)
  // `play` is wrapped and not passed directly, so that nothing `onTap` may hand over is taken for
  // a stream.
  return <PrimaryPlayButton label={useS().playNow} automationId="station_play" onTap={() => play()} />
}

/** Each leads to the other stations of its kind. */
function Categories({ info: { categories } }: InfoProps) {
  const context = useViewContext()
  // Comes after the hook, which has to run on every render, and keeps an empty section out of the
  // layout, where it would still take up a gap.
  if (categories.length === 0) return null
  return (
    <TagSection
      customEntries={categories.map(({ categoryId, name }) => ({
        id: categoryId,
        label: name,
        // Only the id is passed on: the page of the category loads its own name and stations.
        onTap: () => Navigate.stationCategoryBrowser(context, categoryId),
      }))}
    />
  )
}

function Place({ station }: { station: Station }) {
  const { location, hasAdvertising } = station
  // The row is dropped only when there is no location and the station isn't known to be free of
  // advertising. Only an exact `false` counts as that; a missing value doesn't. A station without
  // location but with `hasAdvertising: false` thus still gets its row, for the badge.
  if (!location && hasAdvertising !== false) return null
  // The location may shrink and is cut with an ellipsis, so a long one leaves room for the badge
  // beside it.
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8, maxWidth: '100%' }}>
      {location && (
        <BodyText bodyTextType="bodyText2" wrapText={false} overflowType="ellipsis" style={{ flexShrink: 1 }}>
          {location}
        </BodyText>
      )}
      <AdFreeBadge station={station} />
    </View>
  )
}

/**
 * The address serves both as the text of the link and as the page to open.
 */
const Website = ({ address }: { address: string }) => (
  <PrimaryTextLink text={address} automationId="station_website" onTap={() => openWebPage(address)} />
)

function Streams({ info }: InfoProps) {
  const s = useS()
  const play = useStationPlayer(info)
  const { isWideScreen } = useAppUiConfiguration()
  const { streams } = info
  // Without streams the heading goes too, so it never stands above an empty list.
  if (streams.length === 0) return null
  return (
    <View style={{ gap: 16 }}>
      <SerifHeadingText headingType={isWideScreen ? 'heading3' : 'heading4'}>{s.streams}</SerifHeadingText>
      {streams.map(stream => {
        // Name and address are made once per stream and then only placed differently: side by side
        // on wide screens, one above the other on phones.
        const { streamId, format, uri, isDefault } = stream
        const name = (
          <BodyText bodyTextType="bodyText2" highlightValue wrapText={false} overflowType="ellipsis">
            {format}
          </BodyText>
        )
        // What is shown is the result of `shownAddress`, not the raw `uri`. Playing doesn't depend
        // on it, because the button passes on the whole stream.
        const address = (
          <BodyText
            bodyTextType="bodyText3"
            colorId={colorIds.secondaryText}
            wrapText={false}
            overflowType="ellipsis"
          >
            {shownAddress(uri)}
          </BodyText>
        )
        // On wide screens the name has a fixed width of 96, so the addresses of all rows begin at
        // the same place. `minWidth: 0` lets the flexible part become narrower than its text,
        // without which a long address could push the mark of the default stream out of the row
        // instead of ending in an ellipsis.
        return (
          <View
            key={streamId}
            testID="station_stream_row"
            style={{ flexDirection: 'row', alignItems: 'center', gap: 16 }}
          >
            <PrimaryPlayIconButton
              accessibilityLabel={s.playStreamFormat(format)}
              automationId="station_stream_play"
              onTap={() => play(stream)}
            />
            {isWideScreen ? (
              <>
                <View style={{ width: 96 }}>{name}</View>
                <View style={{ flex: 1, minWidth: 0 }}>{address}</View>
              </>
            ) : (
              <View style={{ flex: 1, minWidth: 0, gap: 4 }}>
                {name}
                {address}
              </View>
            )}
            {isDefault && <BodyText bodyTextType="bodyText3">{s.defaultStream}</BodyText>}
          </View>
        )
      })}
    </View>
  )
}

// — On phones —

const PhoneBody = ({ info }: InfoProps) => (
  <View style={{ paddingHorizontal: 16, gap: 32 }}>
    <View style={{ alignItems: 'center', gap: 8 }}>
      <StationTileImage station={info.station} size={250} />
      <CentredPageTitle automationId="station_heading" style={{ marginTop: 8 }}>
        {info.station.name}
      </CentredPageTitle>
      <Place station={info.station} />
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 16 }}>
        <PlayButton info={info} />
        {/* What it adds the station to is still to come. */}
        <PrimaryToggleIconButton
          sizeCategory="large"
          accessibilityLabel={useS().addToLibrary}
          automationId="station_add"
          stateChangeValidator={requested => requested}
        >
          <Icon name="add" />
        </PrimaryToggleIconButton>
      </View>
    </View>
    <Categories info={info} />
    <Facts info={info} />
    <Streams info={info} />
  </View>
)

/**
 * A heading with its value below, aligned to the start so that a link is no wider than its text.
 * `style` lets the caller fit it into a row.
 */
const Fact = ({ label, children, style }: { label: string; children: ReactNode; style?: Style }) => (
  <View style={[{ gap: 4, alignItems: 'flex-start' }, style]}>
    <SectionHeading>{label}</SectionHeading>
    {children}
  </View>
)

/**
 * Website and keywords share their row equally, and a long value wraps or shrinks within its half.
 * If only one of them exists, it takes the whole row.
 */
const column: Style = { flex: 1, minWidth: 0 }

function Facts({ info: { website, keywords, description } }: InfoProps) {
  const s = useS()
  // The fragment makes each fact a direct child of the column in `PhoneBody`, whose gap of 32 then
  // separates them. The row for website and keywords is left out if both are missing, as an empty
  // one would add a second gap.
  return (
    <>
      {(website || keywords.length > 0) && (
        <View style={{ flexDirection: 'row', gap: 16 }}>
          {website && (
            <Fact label={s.website} style={column}>
              <Website address={website} />
            </Fact>
          )}
          {keywords.length > 0 && (
            <Fact label={s.keywords} style={column}>
              <BodyText bodyTextType="bodyText2">
                {GeneralDisplayFormatters.delimitedStringList(keywords)}
              </BodyText>
            </Fact>
          )}
        </View>
      )}
      {description && (
        <Fact label={s.description}>
          <BodyText bodyTextType="bodyText2">{description}</BodyText>
        </Fact>
      )}
    </>
  )
}

// — On tablets —

const logoSize = 280

/**
 * The wide layout: a hero with logo, title and buttons on top, and below it the streams with the
 * facts beside them in a column 360 wide. `onMore` opens the same menu that phones reach through
 * the header.
 */
function TabletBody({ info, onMore }: InfoProps & { onMore: () => void }) {
  const s = useS()
  const { pageMargin } = useAppUiConfiguration()
  // Lies behind the logo and shows wherever the image doesn't cover its square.
  const backgroundColor = useThemeColor(colorIds.dialogSurface)
  const { station } = info
  // `logoSize` goes both to the hero, which reserves the place, and to the image; the two have to
  // stay equal for the logo to fill it. The hero keeps the page margin through the view around it,
  // while `TabletAsideSliver` stands outside that view.
  return (
    <>
      <UiLogPoint sectionName="Station Header">
        <View style={{ paddingHorizontal: pageMargin, paddingBottom: 40 }}>
          <TabletHero
            imageSize={logoSize}
            image={
              <View testID="station_logo" style={{ borderRadius: 8, backgroundColor }}>
                <StationTileImage station={station} size={logoSize} />
              </View>
            }
          >
            <BodyText bodyTextType="bodyText2" colorId={colorIds.tertiaryText}>
              {s.liveRadio}
            </BodyText>
            <TabletHeroTitle headingType="heading1" automationId="station_title">
              {station.name}
            </TabletHeroTitle>
            <Place station={station} />
            <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
              <PlayButton info={info} />
              <PrimaryOutlinedIconButton
                sizeCategory="large"
                automationId="station_more"
                accessibilityLabel={s.more}
                onTap={onMore}
              >
                <Icon name="more" />
              </PrimaryOutlinedIconButton>
            </View>
            <Categories info={info} />
          </TabletHero>
        </View>
      </UiLogPoint>
      <TabletAsideSliver main={<Streams info={info} />} aside={<Aside info={info} />} asideWidth={360} />
    </>
  )
}

function Aside({ info: { website, keywords, description } }: InfoProps) {
  const s = useS()
  const context = useViewContext()
  // Shows the whole description in a scrolling drawer, since the excerpt in the column limits its
  // lines. The excerpt that calls this exists only when there is a description, so the fallback to
  // an empty text merely satisfies the type.
  const showAll = () => {
    const closed = showDetailsDrawer(context, {
      drawerName: 'Station description',
      title: s.description,
      children: (
        <ScrollView style={{ flex: 1 }} contentContainerStyle={{ padding: 16 }}>
          <BodyText bodyTextType="bodyText1">{description ?? ''}</BodyText>
        </ScrollView>
      ),
    })
    // The tap handler doesn't wait until the drawer is closed; the text tells what the promise
    // belonged to.
    unawaited(closed, 'the description of a station')
  }
  // Here the description is an excerpt, unlike on phones, where `Facts` shows it in full.
  // `TabletTextExcerpt` passes the line limit to `textBuilder`, so the text must be built with
  // that limit for the cut to take effect.
  return (
    <View ref={context.ref} testID="station_info_aside" style={{ gap: 16 }}>
      {website && (
        <TabletAsideRow label={s.website}>
          <Website address={website} />
        </TabletAsideRow>
      )}
      {keywords.length > 0 && (
        <TabletAsideRow label={s.keywords}>
          <BodyText bodyTextType="bodyText2">
            {GeneralDisplayFormatters.delimitedStringList(keywords)}
          </BodyText>
        </TabletAsideRow>
      )}
      {description && (
        <TabletTextExcerpt
          textBuilder={maxTextLines => (
            <BodyText bodyTextType="bodyText2" maxTextLines={maxTextLines} overflowType="ellipsis">
              {description}
            </BodyText>
          )}
          onShowMore={showAll}
          showMoreAutomationId="station_description_read_more"
        />
      )}
    </View>
  )
}

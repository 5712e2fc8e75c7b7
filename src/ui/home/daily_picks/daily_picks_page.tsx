/*
 * Shows one box of picks as a page: on wide screens a header with its seed, then its card as the
 * hero, then a row for each album. Content finds the box by selectedBox and takes the treatment at
 * the same index, so the hero looks as it did where it was tapped. The rows get only album ids;
 * PickedAlbum has each album loaded and PickRow draws it, reports a tap and opens the album page.
 */
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { FeatureFlags } from '#src/bits/feature_flags.ts'
import { BodyText, HeadingText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { badgesIn } from '#src/library/display/album_badges.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { DailyPicksBox } from '#src/server_answers/sections/home_sections.ts'
import { DailyPicksCard } from '#src/ui/home/daily_picks/daily_picks_card.tsx'
import { DailyPicksHeader, namesSeedOf } from '#src/ui/home/daily_picks/daily_picks_header.tsx'
import { artAreas, DailyPicksDateLabel } from '#src/ui/home/daily_picks/daily_picks_parts.tsx'
import {
  type DailyPickTreatment,
  dailyPicksDetailAlbumIds,
  resolveDailyPicksHeroIndex,
  stripEntityLinks,
} from '#src/ui/home/daily_picks/daily_picks_treatment.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { contextMenuButtonAttributesKey } from '#src/ui/menus/context_menu_button.tsx'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { AlbumBadgeSet } from '#src/ui/objects/album_badge_set.tsx'
import { AlbumImage } from '#src/ui/objects/albums/album_image.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { GenericDetailItemRow } from '#src/ui/objects/generic_detail_item_row.tsx'
import { NullPageState } from '#src/ui/page_states/page_state.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey, useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Fitted } from '#toolkit/views/boxes.ts'
import { Measured } from '#toolkit/views/measured.tsx'

export interface DailyPicksPageProps {
  boxes: readonly DailyPicksBox[]
  /** One for each box. */
  treatments: readonly DailyPickTreatment[]
  /**
   * Looked up in boxes with indexOf, so it must be the very same object, not an equal copy. If it
   * is undefined or not found, the first box is shown.
   */
  selectedBox: DailyPicksBox | undefined
  /** For which the albums were picked. */
  date: string | undefined
}

/**
 * Labels the page and its state, and is not translated; the title that is seen comes from the
 * localizations.
 */
const name = 'Daily Picks'

/** All albums of one daily pick. */
export const DailyPicksPage = (props: DailyPicksPageProps) => (
  <BasePage
    pageLabel={name}
    createPageState={() => new NullPageState(name)}
    isSupportingInteractiveRefresh={false}
  >
    {() => (
      <StandardScrollViewPageBody
        header={
          <StandardAppBarHeaderSliver title={<Title date={props.date} />} automationIdPrefix="dailypicks" />
        }
      >
        <Content {...props} />
      </StandardScrollViewPageBody>
    )}
  </BasePage>
)

function Title({ date }: Pick<DailyPicksPageProps, 'date'>) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // The capital letter matters: JSX would take a lower-case name for a built-in element, not for
  // the component held in the variable.
  const Heading = isWideScreen ? SerifHeadingText : HeadingText
  return (
    <View>
      <DailyPicksDateLabel date={date} colorId={colorIds.title} />
      <Heading headingType="heading4" automationId="dailypicks_detail_title">
        {s.dailyPicksCardTitle}
      </Heading>
    </View>
  )
}

/**
 * Made once outside the component, so that Inherited gets the same object at each render of
 * Content.
 */
const menuButtons = { icon: 'moreHorizontal' } as const

function Content({ boxes, treatments, selectedBox, date }: DailyPicksPageProps) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const padding = usePagePadding()
  // Without a window size both are 0, which gives a single column below, as 0 > 0 is false.
  const { width = 0, height = 0 } = useInherited(screenKey)?.window.value ?? {}
  // The hero and the album ids are resolved from the same two arguments, so the card and the list
  // belong to the same box. With no boxes the index is still 0, box and treatment are undefined,
  // header and hero are left out, and the list is empty.
  const hero = resolveDailyPicksHeroIndex(boxes, selectedBox)
  const albumIds = dailyPicksDetailAlbumIds(boxes, selectedBox)
  const box = boxes[hero]
  const treatment = treatments[hero]
  // Two columns need a wide screen that is also in landscape: 1200 by 800 gives 2 and rows of 50%
  // each, 800 by 1200 gives 1 and rows of 100%.
  const columns = isWideScreen && width > height ? 2 : 1
  return (
    <>
      {isWideScreen && box && namesSeedOf(box) && <DailyPicksHeader box={box} placement="onPage" />}
      {box && treatment && <Hero box={box} treatment={treatment} date={date} />}
      <View style={{ ...padding, paddingTop: 24, gap: 16 }}>
        <BodyText bodyTextType="bodyText1" highlightValue automationId="dailypicks_list_heading">
          {s.dailyPicksYourDailyPicks(albumIds.length)}
        </BodyText>
        <Inherited of={contextMenuButtonAttributesKey} value={menuButtons}>
          <View style={{ flexDirection: 'row', flexWrap: 'wrap', rowGap: 16 }}>
            {albumIds.map((albumId, index) => (
              <View key={albumId} style={{ width: `${100 / columns}%`, minHeight: 64 }}>
                <PickedAlbum albumId={albumId} index={index} />
              </View>
            ))}
          </View>
        </Inherited>
      </View>
    </>
  )
}

/** The card that was tapped. That of a new release leads to the album. */
function Hero({
  box,
  treatment,
  date,
}: Pick<DailyPicksPageProps, 'date'> & { box: DailyPicksBox; treatment: DailyPickTreatment }) {
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // Only a new release yields an album here. For the other treatments, or when the box has no
  // albums, onTap stays undefined, as the page with all the albums is already open.
  const [album] = treatment === 'newRelease' ? box.albums : []
  const card = (
    <DailyPicksCard
      box={box}
      treatment={treatment}
      layout={isWideScreen ? 'wide' : 'compact'}
      hidesText={!isWideScreen}
      date={date}
      onTap={album && (() => Navigate.albumPage(context, album.albumId))}
      automationId="dailypicks_hero"
    />
  )
  // The wide card is laid out at least as wide as its art area, 664, and is scaled down by Fitted
  // where there is less room. At a width of 498 the box is 498 / 664 * 360 = 270 high; at 800 the
  // factor stops at 1, so the height stays 360 and the card is laid out 800 wide.
  if (!isWideScreen) return card
  return (
    <Measured>
      {({ width }) => (
        <Fitted
          by="contain"
          at={{ x: 0, y: 0.5 }}
          style={{ width, height: Math.min(width / artAreas.wide.width, 1) * artAreas.wide.height }}
        >
          <View style={{ width: Math.max(width, artAreas.wide.width) }}>{card}</View>
        </Fitted>
      )}
    </Measured>
  )
}

/**
 * The position is the index in the page's list, so it counts from 0.
 */
class DailyPicksViewAllSelectionAnalyticsEvent extends AnalyticsEvent {
  constructor(albumId: string, position: number) {
    super('tarnmobile.daily_picks.view_all.selection', {
      properties: { album_id: albumId, daily_picks_position: position },
    })
  }
}

/**
 * Keeps loading apart from drawing: PickRow calls useStateOf on the album, so it is mounted only
 * once the builder has one.
 */
const PickedAlbum = ({ albumId, index }: { albumId: string; index: number }) => (
  <CoreObjectWidget
    type="album"
    objectId={albumId}
    builder={album => <PickRow album={album} index={index} />}
  />
)

function PickRow({ album, index }: { album: Album; index: number }) {
  const { title, albumArtist } = useStateOf(album)
  // Serves both the long press and the menu button, and takes the context that the row hands over,
  // as onTap does.
  const showMenu = (context: ViewContext) => AlbumMenu.show(context, album)
  return (
    <GenericDetailItemRow
      automationId="album_row"
      itemDescription={`Album row (album ID: ${album.id})`}
      image={<AlbumImage album={album} size={64} placeholderCacheUse="forceAnyPlaceholder" />}
      onTap={context => {
        // The flag holds back only the report; the album page opens either way.
        if (FeatureFlags.enableDailyPicksAnalytics)
          Analytics.report(new DailyPicksViewAllSelectionAnalyticsEvent(album.id, index))
        Navigate.albumPage(context, album.id)
      }}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <BodyText bodyTextType="bodyText2" highlightValue wrapText={false} automationId="album_row_title">
        {title}
      </BodyText>
      <BodyText bodyTextType="bodyText3" wrapText={false} automationId="album_row_subtitle">
        {stripEntityLinks(albumArtist)}
      </BodyText>
      <AlbumBadgeSet object={album} includedBadgeTypes={badgesIn.albumRow} style={{ marginTop: 4 }} />
    </GenericDetailItemRow>
  )
}

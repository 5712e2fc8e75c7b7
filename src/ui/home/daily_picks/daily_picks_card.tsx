/*
 * Puts a card together from its art and its text and makes the whole of it pressable. The album
 * ids are worked out once in DailyPicksCard and handed to both halves, so the covers and the
 * byline speak of the same albums in the same order. For a new release the first id decides
 * everything: the cover, the background, the byline and the menu. In the compact layout the covers
 * and the text panel fade separately but follow the same pager and index; the text of a wide card
 * doesn't fade.
 */
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import {
  BodyText,
  HeadingText,
  SerifHeadingText,
  textThemeIds,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import type { Album } from '#src/library/objects/album.ts'
import { Logger } from '#src/logging/logger.ts'
import type { DailyPicksBox } from '#src/server_answers/sections/home_sections.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { withObject } from '#src/ui/objects/with_object.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { DailyPicksBackground } from './daily_picks_background.tsx'
import { DailyPicksCopy } from './daily_picks_copy.ts'
import { DailyPicksCoverCollage } from './daily_picks_covers.tsx'
import {
  artAreas,
  compactCardHeight,
  type DailyPicksCardLayout,
  DailyPicksDateLabel,
  DailyPicksSwipeFade,
  type FollowedPager,
} from './daily_picks_parts.tsx'
import {
  type DailyPickTreatment,
  displayableArtistNames,
  displayedAlbums,
  stripEntityLinks,
} from './daily_picks_treatment.ts'

const logger = Logger.named('DailyPicksCard')

export interface DailyPicksCardProps {
  box: DailyPicksBox
  treatment: DailyPickTreatment
  layout: DailyPicksCardLayout
  /** Only the covers. */
  hidesText?: boolean
  /** The covers and the text come and go with their page. */
  pager?: FollowedPager | undefined
  /**
   * The page of the pager that this card stands on.
   */
  index?: number
  date: string | undefined
  /**
   * Without it the card is no button: it has no label and can't take the focus.
   */
  onTap?: (() => void) | undefined
  automationId?: string
}

/** Some albums for today, and why. */
export function DailyPicksCard({
  box,
  treatment,
  layout,
  hidesText = false,
  pager,
  index = 0,
  date,
  onTap,
  automationId,
}: DailyPicksCardProps) {
  const context = useViewContext()
  const s = useS()
  const core = useCore()
  // A new release takes its album from the full list, the collages from the albums meant for
  // display.
  const albums = treatment === 'newRelease' ? box.albums : displayedAlbums(box)
  const albumIds = albums.map(({ albumId }) => albumId)
  // Stays undefined for the collages and for a new release without albums. Both the long press and
  // the extra view with its test id depend on it.
  const [newAlbumId] = treatment === 'newRelease' ? albumIds : []
  // The album may be handed over later, when the card is already gone, so the menu is opened only
  // if the context is still mounted.
  const showMenu = (albumId: string) =>
    withObject(core, 'album', albumId, album => context.mounted && AlbumMenu.show(context, album))
  // Without an action this is undefined as well, so that Pressable gets no handler instead of one
  // that reports and does nothing.
  const press = (what: string, act: (() => void) | undefined) =>
    act && reported(context, 'Daily picks card', what, act)
  const text = { box, treatment, albumIds, date, layout }
  const isWide = layout === 'wide'
  // A compact card without text is just as high as its art. With text it has the full height, and
  // TextPanel fills the difference.
  const height = isWide ? artAreas.wide.height : hidesText ? artAreas.compact.height : compactCardHeight
  const content = (
    <>
      <Art box={box} treatment={treatment} albumIds={albumIds} layout={layout} pager={pager} index={index} />
      {isWide ? <WideText {...text} /> : !hidesText && <TextPanel {...text} pager={pager} index={index} />}
    </>
  )
  return (
    <Pressable
      ref={context.ref}
      testID={automationId}
      accessibilityRole={onTap ? 'button' : 'none'}
      accessibilityLabel={onTap && DailyPicksCopy.title(s)}
      focusable={onTap !== undefined}
      onPress={press('pressed', onTap)}
      onLongPress={press('long pressed', newAlbumId === undefined ? undefined : () => showMenu(newAlbumId))}
      style={{ height, overflow: 'hidden', boxShadow: '0 2px 8px #00000059' }}
    >
      {newAlbumId === undefined ? (
        content
      ) : (
        <View testID="dailypicks_card_album_actions" style={{ height }}>
          {content}
        </View>
      )}
    </Pressable>
  )
}

// — The covers —

interface ArtProps extends Pick<DailyPicksCardProps, 'box' | 'treatment' | 'layout' | 'pager'> {
  albumIds: readonly string[]
  index: number
}

/** What is seen behind the covers. */
function sourceOf(
  { seedArtist, seedAlbum }: DailyPicksBox,
  treatment: DailyPickTreatment,
  [first]: readonly string[],
) {
  // A box without a seed album leaves the id undefined, and the background then draws no tiles.
  if (treatment === 'mosaic') return { albumId: seedAlbum?.albumId }
  // A new release stands before its own cover. The other two take the artist, and without a seed
  // artist the background shows its fallback picture.
  return treatment === 'newRelease' ? { albumId: first } : { artistId: seedArtist?.artistId }
}

/**
 * The background lies outside the fade, so it stays in place while the covers come and go. A
 * compact collage is centred by the outer view; a wide one is pinned to the right edge and leaves
 * the left to the text.
 */
function Art({ box, treatment, albumIds, layout, pager, index }: ArtProps) {
  const { height } = artAreas[layout]
  return (
    <View
      style={{
        position: 'absolute',
        top: 0,
        left: 0,
        right: 0,
        height,
        alignItems: layout === 'wide' ? undefined : 'center',
        overflow: 'hidden',
      }}
    >
      <DailyPicksBackground {...sourceOf(box, treatment, albumIds)} treatment={treatment} layout={layout} />
      <DailyPicksSwipeFade
        pager={pager}
        index={index}
        style={layout === 'wide' ? { position: 'absolute', top: 0, right: 0 } : undefined}
      >
        <DailyPicksCoverCollage albumIds={albumIds} treatment={treatment} layout={layout} />
      </DailyPicksSwipeFade>
    </View>
  )
}

// — The text —

interface CardTextProps extends Pick<DailyPicksCardProps, 'box' | 'treatment' | 'date' | 'layout'> {
  albumIds: readonly string[]
}

/**
 * Everything but the pager, the index and the date goes on to Byline as it is.
 */
function TextPanel({ pager, index, date, ...byline }: CardTextProps & Pick<ArtProps, 'pager' | 'index'>) {
  const s = useS()
  // This is about the screen and not about the card's layout: a compact card on a wide screen
  // leaves out the title.
  const { isWideScreen } = useAppUiConfiguration()
  // What the art leaves free. The panel is pinned to the bottom with this height, so it begins
  // just where the art ends.
  const height = compactCardHeight - artAreas.compact.height
  return (
    <DailyPicksSwipeFade
      pager={pager}
      index={index}
      style={{ position: 'absolute', bottom: 0, left: 0, right: 0, height }}
    >
      <View style={{ height, padding: 16, gap: 8, overflow: 'hidden', backgroundColor: '#00000066' }}>
        <DailyPicksDateLabel date={date} colorId={colorIds.white} />
        {!isWideScreen && (
          <HeadingText headingType="heading5" colorId={colorIds.white}>
            {DailyPicksCopy.title(s)}
          </HeadingText>
        )}
        <Byline {...byline} />
      </View>
    </DailyPicksSwipeFade>
  )
}

/**
 * The text is 221 wide. In a cluster it starts at 16 and ends at 237, since the first cover may
 * begin as early as 258. The other collages begin a little further right, so their text can start
 * at 32 and end at 253.
 */
function WideText({ date, ...byline }: CardTextProps) {
  const s = useS()
  return (
    <View
      style={{
        position: 'absolute',
        top: 0,
        bottom: 0,
        left: byline.treatment === 'cluster' ? 16 : 32,
        width: 221,
        justifyContent: 'center',
        gap: 8,
      }}
    >
      <DailyPicksDateLabel date={date} colorId={colorIds.white} />
      <SerifHeadingText headingType="heading4" colorId={colorIds.white}>
        {DailyPicksCopy.title(s)}
      </SerifHeadingText>
      <Byline {...byline} />
    </View>
  )
}

function Byline({ box, treatment, albumIds, layout }: Omit<CardTextProps, 'date'>) {
  const s = useS()
  if (treatment === 'newRelease') {
    // Without an album there is nothing to name, and the byline is left out.
    const [albumId] = albumIds
    return (
      albumId !== undefined && (
        <CoreObjectWidget
          type="album"
          objectId={albumId}
          builder={album => <NewReleaseByline album={album} layout={layout} />}
        />
      )
    )
  }
  // The names can run out even if the box has some, because not all of them are fit to show. Then
  // no text is made at all, as an empty one would still take up a gap in the column.
  const artists = displayableArtistNames(box.displayArtists ?? [])
  return (
    artists.length > 0 && (
      <BylineText>{DailyPicksCopy.subtitleFor(s, artists, box.genres ?? [], box.reason)}</BylineText>
    )
  )
}

const BylineText = ({ children }: { children: string }) => (
  <BodyText bodyTextType="bodyText2" colorId={colorIds.white} maxTextLines={3} overflowType="ellipsis">
    {children}
  </BodyText>
)

/**
 * Follows the state of the album, so the title, the artist and the date come from there and not
 * from the box.
 */
function NewReleaseByline({ album, layout }: { album: Album; layout: DailyPicksCardLayout }) {
  const s = useS()
  const { title, albumArtist, releaseDate = '' } = useStateOf(album)
  // The artist may carry link markup, which the collages get rid of in displayableArtistNames.
  // Here it has to be stripped separately.
  const parts = DailyPicksCopy.newReleaseBylineParts(s, stripEntityLinks(albumArtist), title)
  const { isValid, hasDay, representedDate } =
    DateStringDisplayFormatter.fromPackedNumericDateString(releaseDate)
  // Worked out before it is known whether the date is any good, so it may be used only together
  // with isDated.
  const days = DailyPicksCopy.releaseDaysAgo(representedDate)
  // A date without a day gives nothing to count days from, and the second line is then left out.
  const isDated = isValid && hasDay
  // From 46 days on this is logged, but the line is shown all the same.
  if (isDated && days > 45)
    logger.fine(`[daily-picks-release-date] stale: release=${releaseDate} days_ago=${days}`)
  // The wide card keeps the parts as separate runs, so that names can get a text theme of their
  // own. The compact one joins them into a single string, direction mark included, and can then
  // end in an ellipsis.
  return (
    <View>
      {layout === 'wide' ? (
        <MultiRunStyledText
          maxTextLines={3}
          overflowType="clip"
          styleRunSpecs={parts.map(({ text, isName }) => ({
            text,
            textThemeId: textThemeIds.body('bodyText2', isName),
            colorId: colorIds.white,
          }))}
        />
      ) : (
        <BylineText>{parts.map(({ text }) => text).join('')}</BylineText>
      )}
      {isDated && <BylineText>{DailyPicksCopy.releaseLine(s, days)}</BylineText>}
    </View>
  )
}

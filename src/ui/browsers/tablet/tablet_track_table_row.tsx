/*
 * Draws one track as a table row that adapts to its own width, not to that of the window. The row
 * has the track looked up by its id, measures itself and tells Cells whether to be compact. Cells
 * sets cells of fixed width around the flexible middle, where title, artist and album stand side
 * by side or one below the other. The parts share the track object and derive their automation ids
 * from the row's, and one menu handler serves the long presses and the menu button.
 */
import { useCallback, useSyncExternalStore } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { type AlbumBadgeType, badgesIn, badgesOf } from '#src/library/display/album_badges.ts'
import { listingTitle, showDateAndLocation } from '#src/library/display/album_texts.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import { mainPerformers, titleWithWorkOnce } from '#src/library/display/track_texts.ts'
import type { Track } from '#src/library/objects/track.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { AlbumBadgeSet } from '#src/ui/objects/album_badge_set.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { PlayingIndicator } from '#src/ui/objects/tracks/playing_indicator.tsx'
import { TrackRowImage, useIsAvailableForPlayback } from '#src/ui/objects/tracks/track_row.tsx'
import { QueueStateBuilder } from '#src/ui/play_state/play_queue_listening.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { cellOf, TableCells, TableFigures, TableLink, TableMenuButton } from './table_cells.tsx'

export interface TabletTrackTableRowProps {
  /**
   * The id is enough, as the track is fetched when needed. Until it is there, an empty space 69
   * high holds the row's place.
   */
  trackId: string
  onTap: () => void
  /** By a long press too. */
  onMenu: () => void
  /** Its parts are called after it. */
  automationId: string
}

/** From this width on, title, artist and album have columns of their own. */
const columnsExtent = 784

/** A track in a table on a wide screen. */
export const TabletTrackTableRow = ({ trackId, ...row }: TabletTrackTableRowProps) => (
  <CoreObjectWidget
    type="track"
    objectId={trackId}
    fetchOnDemand
    loadingBuilder={() => <View style={{ height: 69 }} />}
    builder={track => (
      <InteractionScaler automationId={row.automationId} onTap={row.onTap} onLongPress={row.onMenu}>
        <Measured>
          {({ width }) => <Cells {...row} track={track} isCompact={width < columnsExtent} />}
        </Measured>
        <StandardSeparator type="light" />
      </InteractionScaler>
    )}
  />
)

/**
 * This is the track itself and not a snapshot, so that each part can follow the changes it depends
 * on.
 */
interface CellProps {
  track: Track
  automationId: string
}

/**
 * The middle is shared out as 22 : 16 : 16 after two gaps of 16. If it is 572 wide, 540 remain,
 * which gives the title 220 and artist and album 160 each. In compact form the source icon loses
 * its cell of 24 and moves beside the title.
 */
function Cells({
  track,
  isCompact,
  automationId,
  onMenu,
}: CellProps & Pick<TabletTrackTableRowProps, 'onMenu'> & { isCompact: boolean }) {
  // An unknown length leaves the figures empty, but the cell keeps its width of 64, so the columns
  // of all rows stay in line. The test is for undefined, so a length of 0 is still formatted.
  const { lengthSeconds } = useStateOf(track)
  const row = { track, automationId }
  return (
    <TableCells minHeight={56}>
      <View style={cellOf(56)}>
        <View style={{ width: 40, height: 40, borderRadius: 4, overflow: 'hidden' }}>
          <TrackRowImage track={track} size={40} />
        </View>
      </View>
      {isCompact ? (
        <View style={{ flex: 1 }}>
          <Title {...row} isCompact />
        </View>
      ) : (
        <>
          <View style={{ flex: 1, flexDirection: 'row', alignItems: 'center', gap: 16 }}>
            <View style={{ flex: 22 }}>
              <Title {...row} />
            </View>
            <View style={{ flex: 16 }}>
              <ArtistLink {...row} />
            </View>
            <View style={{ flex: 16 }}>
              <AlbumLink {...row} hasDetails />
            </View>
          </View>
          <View style={cellOf(24)}>
            <SourceIcon {...row} />
          </View>
        </>
      )}
      <View style={cellOf(44)}>
        <FavoriteButton {...row} onLongPress={onMenu} />
      </View>
      <View style={cellOf(64, 'flex-end')}>
        <TableFigures>
          {lengthSeconds === undefined
            ? undefined
            : DurationDisplayFormatter.ofSeconds(lengthSeconds).numericDurationString()}
        </TableFigures>
      </View>
      <View style={cellOf(44)}>
        <TableMenuButton rowId={automationId} onTap={onMenu} />
      </View>
    </TableCells>
  )
}

/**
 * Without "as const" the values would widen to string, which the style types do not accept.
 */
const line = { flexDirection: 'row', alignItems: 'center' } as const

/**
 * In compact form this also carries what otherwise has columns: the source icon, a line with
 * artist and album, and for a show its date and location. In columns, AlbumLink shows the date
 * instead. The last line, with the badges and the word for an unavailable track, is there in both
 * forms.
 */
function Title({ isCompact = false, ...row }: CellProps & { isCompact?: boolean }) {
  const s = useS()
  // With isCompact taken out, row holds just the props that the links and the icon accept.
  const { track } = row
  const state = useStateOf(track)
  const isAvailable = useIsAvailableForPlayback(track)
  return (
    <View>
      <View style={line}>
        <QueueStateBuilder
          track={track}
          builder={queueState => <PlayingIndicator state={queueState} padding={{ paddingEnd: 8 }} />}
        />
        <HighlightedBrowserBodyText
          bodyTextType="bodyText1"
          text={titleWithWorkOnce(state)}
          standardColorId={isAvailable ? colorIds.title : colorIds.unavailableTitle}
          overflowType="ellipsis"
          style={{ flexShrink: 1 }}
        />
        {isCompact && (
          <View style={{ paddingStart: 8 }}>
            <SourceIcon {...row} />
          </View>
        )}
      </View>
      {isCompact && (
        <View style={[line, { gap: 4 }]}>
          <ArtistLink {...row} />
          <BodyText bodyTextType="bodyText1" colorId={colorIds.secondaryText} style={{ flexShrink: 0 }}>
            ·
          </BodyText>
          <AlbumLink {...row} />
        </View>
      )}
      {isCompact && state.album.showData && (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText} wrapText={false}>
          {showDateAndLocation(state.album)}
        </BodyText>
      )}
      <View style={line}>
        {!isAvailable && (
          <BodyText
            bodyTextType="bodyText3"
            colorId={colorIds.alert}
            wrapText={false}
            style={{ marginEnd: 8 }}
          >
            {s.unavailable}
          </BodyText>
        )}
        <AlbumBadgeSet object={track} includedBadgeTypes={badgesIn.trackTable} />
      </View>
    </View>
  )
}

/**
 * It follows the track's availability, so it is a hook and must be called on every render, outside
 * any condition. An unavailable track only dims its links; they can still be tapped.
 */
function useLinkColor(track: Track) {
  return useIsAvailableForPlayback(track) ? colorIds.secondaryText : colorIds.unavailableTitle
}

/**
 * Main performers come first. If there are none, the album's main artists who are more than a name
 * are used, and if that leaves nobody, the joined text is empty and albumArtist takes its place.
 */
function ArtistLink({ track, automationId }: CellProps) {
  const context = useViewContext()
  const state = useStateOf(track)
  const performers = mainPerformers(state)
  const artists =
    performers.length > 0 ? performers : state.album.mainArtists.filter(({ isNameOnly }) => !isNameOnly)
  // The first artist with more than a name is the one opened. If A is only a name and B is not,
  // the text is "A / B" and a tap opens B. If nobody qualifies, onTap is undefined.
  const target = artists.find(({ isNameOnly }) => !isNameOnly)
  return (
    <TableLink
      text={artists.map(({ name }) => name).join(' / ') || state.album.albumArtist}
      colorId={useLinkColor(track)}
      onTap={target && (() => Navigate.artistPage(context, target.artistId))}
      automationId={derivedAutomationId(automationId, 'artist')}
      style={{ flexShrink: 1 }}
    />
  )
}

/**
 * The date and location need both hasDetails and a show. The compact title leaves hasDetails out
 * because it writes them on a line of its own.
 */
function AlbumLink({ track, automationId, hasDetails }: CellProps & { hasDetails?: boolean }) {
  const context = useViewContext()
  const { album } = useStateOf(track)
  // The chosen function is called on its own and not as a method of Navigate, so neither of the
  // two may rely on "this".
  const open = album.showData ? Navigate.showPage : Navigate.albumPage
  return (
    <TableLink
      text={listingTitle(album)}
      detail={hasDetails && album.showData ? showDateAndLocation(album) : undefined}
      colorId={useLinkColor(track)}
      onTap={() => open(context, album.albumId)}
      automationId={derivedAutomationId(automationId, 'album')}
      style={{ flexShrink: 1 }}
    />
  )
}

/**
 * The order is the priority, as the first type here that the track has is the one shown. A track
 * with both 'LibraryAlbumBadge' and 'QobuzAlbumBadge' shows the latter; with the library moved to
 * the top, the service would be hidden.
 */
const sourceBadges: readonly AlbumBadgeType[] = [
  'TIDALAlbumBadge',
  'QobuzAlbumBadge',
  'KKBOXAlbumBadge',
  'NugsBadge',
  'LibraryAlbumBadge',
]

/** Where the track comes from; a service counts more than that it is in the library. */
function SourceIcon({ track, automationId }: CellProps) {
  // Called only to render again when the track changes, since badgesOf takes the track and not its
  // state.
  useStateOf(track)
  const present = badgesOf(track)
  const badge = sourceBadges.find(type => present.includes(type))
  return (
    badge && (
      <View testID={derivedAutomationId(automationId, 'source')}>
        <AlbumBadgeSet object={track} includedBadgeTypes={new Set([badge])} />
      </View>
    )
  )
}

/**
 * Made once, so that every row and every render passes the same set.
 */
const onlyFavorite: ReadonlySet<AlbumBadgeType> = new Set(['FavoriteAlbumBadge'])

function FavoriteButton({ track, automationId, onLongPress }: CellProps & { onLongPress: () => void }) {
  const s = useS()
  const { favoriteManager } = useCore()
  // React subscribes anew whenever it is given another function, so this one stays the same until
  // the manager changes.
  const subscribe = useCallback(
    (onChange: () => void) => {
      const subscription = favoriteManager.changes.subscribe(onChange)
      return () => subscription.unsubscribe()
    },
    [favoriteManager],
  )
  // The manager's changes may concern any track. React compares the boolean with the last one, so
  // a row whose own value is unchanged does not render again for them.
  const isFavorite = useSyncExternalStore(subscribe, () => track.isFavorite)
  // This return must stay below the hooks, since React needs the same hooks on each render even if
  // the answer changes. A track that cannot be a favorite gets a plain badge in place of the
  // button.
  if (!favoriteManager.canFavorite(track))
    return <AlbumBadgeSet object={track} includedBadgeTypes={onlyFavorite} />
  // The icon of 16 with 14 on either side is 44 wide, which fills its cell exactly, and with 16
  // above and below it is 48 high.
  return (
    <InteractiveIcon
      icon={isFavorite ? 'favorite' : 'notFavorite'}
      size={16}
      hitAreaPadding={{ paddingHorizontal: 14, paddingVertical: 16 }}
      defaultColorId={isFavorite ? colorIds.accentHovered : colorIds.plainText}
      automationId={derivedAutomationId(automationId, 'favorite')}
      accessibilityLabel={s.favorite}
      onTap={() => (isFavorite ? track.unMarkAsFavorite() : track.markAsFavorite())}
      onLongPress={onLongPress}
    />
  )
}

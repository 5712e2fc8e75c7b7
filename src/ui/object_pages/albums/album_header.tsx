/*
 * Draws the head of an album's page on phones and the row of buttons that play the album. Both go
 * through WithAlbum, which renders the same layout first with undefined and then with the album,
 * so the pieces below it draw a placeholder or hold back until it comes. Facts from the server
 * arrive separately, as info and rows, and may come later than the album itself. On a tap, the
 * rows are cut down to the visible ones, their tracks are read from the core's objects, and the
 * result goes to the player or to the play menu.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { hasNetwork } from '#src/connectivity/network/predicates.ts'
import type { Core } from '#src/core/core.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  BodyTextPlaceholder,
  SerifHeadingTextPlaceholder,
} from '#src/design_system/controls/texts/text_placeholders.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { hasArtistLinks } from '#src/library/display/album_artist_links.ts'
import { albumShownReleaseDate } from '#src/library/display/date_string_display_formatter.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { TrackListingRow } from '#src/records/track_records.ts'
import type { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { SectionPlayStateControls } from '#src/ui/controls/section_play_state_controls.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { libraryManagementToggle } from '#src/ui/menus/library_management_toggle.tsx'
import { PlayMenu } from '#src/ui/menus/object_menus.ts'
import {
  AlbumArtistNameLinks,
  ArtistsCollaborationLinks,
} from '#src/ui/objects/albums/album_artist_name_links.tsx'
import { AlbumImage, type AlbumImageProps } from '#src/ui/objects/albums/album_image.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { ShowCard } from '#src/ui/objects/shows/show_card.tsx'
import { CentredPageTitle } from '#src/ui/pages/headers/centred_page_title.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { packedDateText } from './album_facts.ts'

/** Of the whole screen; none while no page is open. */
export const useScreenHeight = (): number | undefined => useWindow()?.height

/** How large the cover is at the head of a phone's page. */
export const albumCoverSize = (screenHeight: number | undefined): number =>
  screenHeight === undefined ? 294 : 0.3 * screenHeight

/**
 * Shared by the pieces drawn inside WithAlbum. Each of them has to cope with undefined, because
 * the first render can come before the album has been read.
 */
interface AlbumPartProps {
  /** None while it is still being read. */
  album: Album | undefined
}

/** The album as soon as the phone has it; until then the same view without it. */
export const WithAlbum = ({
  albumId,
  children,
}: {
  albumId: string
  /**
   * Called with undefined for the loading state and with the album afterwards. Both calls should
   * give the same outer layout, or the page jumps when the album arrives.
   */
  children: (album: Album | undefined) => ReactNode
}) => (
  <CoreObjectWidget
    type="album"
    objectId={albumId}
    loadingBuilder={() => children(undefined)}
    builder={children}
  />
)

/**
 * The aspect ratio reaches AlbumImage alone; the card of a live show has no use for it and is
 * given just the address and the size.
 */
interface AlbumArtProps extends AlbumPartProps, Pick<AlbumImageProps, 'aspectRatio'> {
  /**
   * Side of the square box, which also cuts off whatever reaches beyond it, so that a rounded
   * corner applies to the picture as well.
   */
  size: number
  radius?: number
}

/** The cover, or the card of a live show. */
export const AlbumArt = ({ album, size, radius, aspectRatio }: AlbumArtProps) => (
  <View testID="album_art" style={{ width: size, height: size, borderRadius: radius, overflow: 'hidden' }}>
    {album?.showData ? (
      <ShowCard imageUri={album.imageUri} size={size} />
    ) : (
      <AlbumImage
        album={album}
        size={size}
        aspectRatio={aspectRatio}
        fit="contain"
        placeholderCacheUse="forceAnyPlaceholder"
      />
    )}
  </View>
)

interface AlbumInfoProps {
  /**
   * Undefined until the server's part has come. That is independent of the album, which may be
   * drawn before it.
   */
  info: AlbumInfoData | undefined
}

/** Whom the album is by. */
export function AlbumArtists({
  album,
  info,
  textThemeId,
}: AlbumPartProps & AlbumInfoProps & { textThemeId?: string }) {
  // The album decides about the placeholder, not info: once the album is known, its artist is
  // shown even if the server has not answered.
  if (!album)
    return (
      <InitialPlaceholderReveal>
        <BodyTextPlaceholder bodyTextType="bodyText1" length={80} colorId={colorIds.initialsFill} />
      </InitialPlaceholderReveal>
    )
  // Stays undefined while info is missing. The links of the collaboration are added below only if
  // hasArtistLinks finds none in this value, so that artists are not linked twice.
  const albumArtistWithLinks = info?.albumArtistWithLinks
  return (
    <>
      <View testID="album_artist" style={{ maxWidth: '100%' }}>
        <AlbumArtistNameLinks
          album={album}
          albumArtistWithLinks={albumArtistWithLinks}
          textThemeId={textThemeId}
        />
      </View>
      {!hasArtistLinks(albumArtistWithLinks) && <ArtistsCollaborationLinks album={album} />}
    </>
  )
}

/** What an album is, at the head of its page on phones. */
export function AlbumHeader({ albumId, info }: AlbumInfoProps & { albumId: string }) {
  const padding = usePagePadding()
  // A screen 800 high gives a cover of 240, three tenths of it. With no window to measure, the
  // cover falls back to 294.
  const size = albumCoverSize(useScreenHeight())
  return (
    <UiLogPoint sectionName="Album Header">
      <WithAlbum albumId={albumId}>
        {album => (
          <View style={{ alignItems: 'center', ...padding }}>
            <View style={{ paddingVertical: 16, marginBottom: 16 }}>
              {/* As it is downloaded. */}
              <AlbumArt album={album} size={size} aspectRatio="4by3" />
            </View>
            <Title album={album} />
            <View style={{ alignItems: 'center', alignSelf: 'stretch', gap: 4, paddingBottom: 4 }}>
              <AlbumArtists album={album} info={info} />
              <ReleaseDate album={album} />
            </View>
          </View>
        )}
      </WithAlbum>
    </UiLogPoint>
  )
}

/**
 * The placeholder takes the title's place while the album is being read, so that the lines below
 * keep roughly their position.
 */
const Title = ({ album }: AlbumPartProps) =>
  album ? (
    <CentredPageTitle automationId="album_title">{album.title}</CentredPageTitle>
  ) : (
    <InitialPlaceholderReveal>
      <SerifHeadingTextPlaceholder headingType="heading3" length={250} colorId={colorIds.initialsFill} />
    </InitialPlaceholderReveal>
  )

/**
 * Tells two kinds of absence apart: a placeholder while there is no album, and nothing at all for
 * an album whose dates give no text.
 */
function ReleaseDate({ album }: AlbumPartProps) {
  if (!album)
    return (
      <InitialPlaceholderReveal>
        <BodyTextPlaceholder bodyTextType="bodyText3" length={100} colorId={colorIds.initialsFill} />
      </InitialPlaceholderReveal>
    )
  // Works from the album alone, without info, so the date can stand here before the server has
  // answered.
  const date = packedDateText(albumShownReleaseDate(album.originalReleaseDate, album.releaseDate))
  return date ? <BodyText bodyTextType="bodyText3">{date}</BodyText> : null
}

// — Playing it —

/** In the order of the list. */
const visibleTrackIds = (rows: readonly TrackListingRow[] = []): string[] =>
  rows.filter(({ isTrackHidden }) => !isTrackHidden).map(({ trackId }) => trackId)

/** Those of them that the phone knows. */
export async function readTracks(
  { objects }: Pick<Core, 'objects'>,
  trackIds: readonly string[],
): Promise<Track[]> {
  // The reads run side by side, yet Promise.all returns their results in the order of the ids, so
  // a slow read cannot change the order of play. If one read fails, the whole promise fails.
  const tracks = await Promise.all(trackIds.map(async id => objects.readObject('track', id)))
  // Ids without a stored track come back as undefined and are dropped here. The result can
  // therefore be shorter than the list of ids, or empty.
  return tracks.filter(track => track !== undefined)
}

/**
 * Hidden rows go first, then tracks that cannot be found. Of the rows one, hidden, away and three,
 * with "hidden" marked as such and "away" not stored, the tracks one and three remain. Missing
 * rows count as an empty list and give no tracks.
 */
export const readVisibleTracks = (
  core: Pick<Core, 'objects'>,
  rows: readonly TrackListingRow[] | undefined,
): Promise<Track[]> => readTracks(core, visibleTrackIds(rows))

export interface AlbumPlayNowSectionProps {
  albumId: string
  /** The list of tracks, once it is there. */
  rows: readonly TrackListingRow[] | undefined
  /** After the other buttons. */
  trailing?: (album: Album) => ReactNode
}

/** The buttons that play the album, and that keep it. */
export const AlbumPlayNowSection = ({ albumId, ...controls }: AlbumPlayNowSectionProps) => (
  <UiLogPoint sectionName="AlbumPlayNowSection">
    <WithAlbum albumId={albumId}>{album => <PlayControls {...controls} album={album} />}</WithAlbum>
  </UiLogPoint>
)

/**
 * Enabled state and tracks have different sources: a visible row is enough to enable the button,
 * while the tracks are looked up after the tap. An enabled button can thus hand over an empty list
 * of tracks.
 */
function PlayControls({ album, rows, trailing }: AlbumPartProps & Omit<AlbumPlayNowSectionProps, 'albumId'>) {
  const s = useS()
  // One context serves the row's ref, the menu of a long press and the library toggle.
  const context = useViewContext()
  const core = useCore()
  // Albums can be added to the library only while the phone is online.
  useConnectivity(hasNetwork)
  // Wraps an action into a press handler. Nothing is read while rendering: the lookup starts with
  // the press and uses the rows of the render that made the handler. The action runs when all
  // reads are done, and a failure is passed to unawaited.
  const withTracks = (use: (album: Album, tracks: Track[]) => void) => () => {
    if (album)
      unawaited(
        readVisibleTracks(core, rows).then(tracks => use(album, tracks)),
        'playing an album',
      )
  }
  // The alignment depends on whether trailing was given, not on whether the album is there. The
  // buttons therefore don't move sideways when the album arrives and its trailing part is added.
  return (
    <View
      ref={context.ref}
      style={{
        flexDirection: 'row',
        flexWrap: 'wrap',
        alignItems: 'center',
        justifyContent: trailing ? 'flex-start' : 'center',
        gap: 5,
        paddingBottom: 16,
      }}
    >
      <SectionPlayStateControls
        playLabel={s.playNow}
        playAutomationId="album_play"
        isEnabled={album !== undefined && visibleTrackIds(rows).length > 0}
        togglesLookEnabledWhenDisabled
        onPlay={withTracks((found, tracks) =>
          found.play('playNow', tracks, { playRequestContextHint: 'explicitGrouped' }),
        )}
        onPlayLongPress={withTracks((found, tracks) => PlayMenu.show(context, found, tracks))}
        toggleLogName="FavoriteToggle"
        toggleAutomationId="album_favorite"
        {...(album && libraryManagementToggle(context, core, album))}
      />
      {album && trailing?.(album)}
    </View>
  )
}

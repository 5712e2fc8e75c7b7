/*
 * Lays out the large picture and the texts of what plays. The pager asks for each entry's page:
 * one with an item shows its track, either large or as a low row under the lyrics, and one without
 * shows a station or a starting radio. Both ways share the same tappable artwork, whose size comes
 * either from the measured room or from a fixed small side. Taps leave the player through
 * `leavePlayerFor`, except for the starting radio, where they close the page.
 */
import type { ReactNode } from 'react'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { DiscCoverInset } from '#src/ui/objects/albums/disc_cover_inset.tsx'
import { UriImage } from '#src/ui/pictures/uri_image.tsx'
import { usePlayer, useRadioSubtitle } from '#src/ui/play_state/play_queue_listening.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { ActiveTrackPagedBuilder } from './active_track_pager.tsx'
import { LyricsDisplayContainer } from './lyrics/lyrics_display.tsx'
import { useShowsLyrics } from './lyrics/lyrics_visibility.ts'
import { leavePlayerFor } from './now_playing_artist_runs.ts'
import { NowPlayingImage, resolveNowPlayingImageSide } from './now_playing_image.tsx'
import { TrackDetailsDynamicLayoutCard } from './track_details_dynamic_layout_card.tsx'

/** What plays, large: a page for each entry of the queue, a station, or a radio that only starts. */
export function MediaDetails() {
  const { isSmallScreen } = useAppUiConfiguration()
  return (
    <ActiveTrackPagedBuilder
      testID="nowplaying_track_pager"
      style={{ flex: 1, marginBottom: isSmallScreen ? 0 : 18 }}
      builder={item => (item ? <EntryDetails item={item} /> : <OtherDetails />)}
    />
  )
}

/** So high is the track under its lyrics. */
const underLyrics = 88
/**
 * 88 - 16 = 72. The 16 are the padding above the track in EntryDetails, so picture and padding
 * together fill the lowest height exactly.
 */
const smallArtwork = underLyrics - 16

/**
 * A phone's size stands in as long as there is no window to ask.
 */
const useScreen = () => useWindow() ?? { width: 390, height: 844 }

function EntryDetails({ item }: { item: TransportItem }) {
  const { isLowScreen } = useAppUiConfiguration()
  const showsLyrics = useShowsLyrics()
  // The pager can build pages for other entries too, but the lyrics follow what plays and not the
  // page's item. So just the current entry mounts them; the others keep the same room empty, and
  // their layout doesn't jump when they become current.
  const isCurrent = usePlayer(({ playQueue }) => playQueue.queue.current === item)
  const track = item.currentTrack
  // Stands after the hooks, which have to run in the same order at each render.
  if (!track) return null
  // The key changes with the lyrics and not with the track, so the two layouts cross-fade as a
  // whole, while a new track within the same entry is drawn in place.
  return (
    <CrossFadeSwitcher rate="slow" passesConstraintsThrough style={{ flex: 1 }}>
      <View key={showsLyrics ? 'TrackDetails-Lyrics' : 'TrackDetails-NoLyrics'} style={{ flex: 1 }}>
        {showsLyrics && (
          <View style={{ flex: 1, paddingHorizontal: 16 }}>
            {isCurrent && <LyricsDisplayContainer isEnabled />}
          </View>
        )}
        <View
          testID="nowplaying_track_details"
          style={
            showsLyrics
              ? { minHeight: underLyrics, paddingTop: 16, paddingHorizontal: 16 }
              : { flex: 1, paddingHorizontal: isLowScreen ? 16 : 0 }
          }
        >
          <TrackCard track={track} isUnderLyrics={showsLyrics} />
        </View>
      </View>
    </CrossFadeSwitcher>
  )
}

/**
 * The axis is a wish: the card tells `artwork` which one it has taken, and the picture's size goes
 * by that answer. Under lyrics it asks for a row, with a picture of 72 by 72.
 */
function TrackCard({ track, isUnderLyrics }: { track: TransportTrack; isUnderLyrics: boolean }) {
  const { isSmallScreen, isLowScreen } = useAppUiConfiguration()
  return (
    <TrackDetailsDynamicLayoutCard
      isLow={isLowScreen}
      track={track.track}
      item={track.item}
      preferredAxis={isUnderLyrics ? 'horizontal' : 'vertical'}
      artwork={isVertical =>
        isVertical ? (
          <LargeArtwork>
            <TrackArtwork track={track} />
          </LargeArtwork>
        ) : (
          <View style={{ width: smallArtwork, height: smallArtwork }}>
            <TrackArtwork track={track} />
          </View>
        )
      }
      artworkBottomSpace={isVertical => (isVertical ? (isSmallScreen ? 8 : 16) : 0)}
    />
  )
}

/** A square as large as the controls below leave room for. */
function LargeArtwork({ children }: { children: ReactNode }) {
  const { isSmallScreen, isWideScreen } = useAppUiConfiguration()
  const screen = useScreen()
  // Used twice: with the screen, for the height to ask for on a screen that isn't wide, and with
  // the measured room, for the side that is really drawn.
  const sideIn = (room: { width: number; height: number }) =>
    resolveNowPlayingImageSide({ ...room, horizontalPadding: 32, screen, isSmallScreen, isWideScreen })
  // The wished height may shrink when the texts need more, so the square's side can't be known
  // before the measuring.
  return (
    <Measured
      style={
        isWideScreen
          ? // As high as there is room, up to the buttons above.
            { flex: 1, alignSelf: 'stretch', marginTop: 14 }
          : { height: sideIn(screen), flexShrink: 1, alignSelf: 'stretch' }
      }
    >
      {({ width, height }) => {
        // It takes what the texts leave, and never asks for more.
        const side = Math.min(sideIn({ width, height }), width, height)
        // Placed by hand in the middle of the room. If 340 is wished for in a room of 360 by 300,
        // the side becomes 300, with 30 at the start and 0 at the top.
        return (
          <View
            style={{
              position: 'absolute',
              top: (height - side) / 2,
              start: (width - side) / 2,
              width: side,
              height: side,
            }}
          >
            {children}
          </View>
        )
      }}
    </Measured>
  )
}

/** The cover of the album, and of its disc. A tap leads to the album. */
export function TrackArtwork({ track }: { track: TransportTrack }) {
  const s = useS()
  const { flags } = useCore()
  const image = <NowPlayingImage track={track} />
  // Has to make the same choice as `openAlbum`, or the label would announce another page than the
  // tap opens.
  const label = track.track.state.album.showData ? s.goToShow : s.goToAlbum
  return (
    <ArtworkLink label={label} onTap={context => openAlbum(context, track.track)}>
      {flags.enableBoxSets ? (
        <DiscCoverInset cover={image} inset={<DiscPicture track={track.track} />} />
      ) : (
        image
      )}
    </ArtworkLink>
  )
}

function DiscPicture({ track }: { track: Track }) {
  const core = useCore()
  // Follows the one value it needs from the track. Without a picture of the disc there is no
  // inset, and the cover stands alone.
  const uri = useStateOf(track, ({ discImageUri }) => discImageUri)
  return uri === undefined
    ? null
    : DiscCoverInset.framed(<UriImage core={core} uri={uri} aspectRatio="1by1" style={{ flex: 1 }} />)
}

/**
 * The page is opened inside the callback, because `leavePlayerFor` provides the options that the
 * navigation needs.
 */
function openAlbum(context: ViewContext, { state: { album } }: Track): void {
  leavePlayerFor(context, `Album Image (id: ${album.albumId})`, options => {
    if (album.showData) Navigate.showPage(context, album.albumId, options)
    else Navigate.albumPage(context, album.albumId, options)
  })
}

interface ArtworkLinkProps {
  /** Says where a tap leads. */
  label: string
  /**
   * Gets the context of the link itself, so callers needn't have one of their own.
   */
  onTap: (context: ViewContext) => void
  children: ReactNode
}

function ArtworkLink({ label, onTap, children }: ArtworkLinkProps) {
  // Its `ref` has to go to the Pressable, which ties the context to the view that is tapped.
  const context = useViewContext()
  return (
    <Pressable
      ref={context.ref}
      testID="nowplaying_art_link"
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={() => onTap(context)}
      style={{ flex: 1 }}
    >
      <View testID="nowplaying_art" style={{ flex: 1 }}>
        {children}
      </View>
    </Pressable>
  )
}

// — Beside the queue —

function OtherDetails() {
  // A station comes first, even while a radio session is starting. With neither, the page stays
  // empty.
  const station = usePlayer(({ currentStationInfo }) => currentStationInfo?.station)
  const { tarnRadio } = useCore().transport
  if (station) return <StationDetails station={station} />
  return tarnRadio.sessionStarting ? <RadioStarting /> : null
}

function StationDetails({ station }: { station: Station }) {
  const s = useS()
  const subtitle = useRadioSubtitle()
  const { isLowScreen } = useAppUiConfiguration()
  // Shared by the station's texts: each keeps to one line and ends in an ellipsis. They begin at
  // the side where the picture stands beside them, and are centred below a large one.
  const line = {
    wrapText: false,
    overflowType: 'ellipsis',
    alignment: isLowScreen ? 'start' : 'center',
  } as const
  // A missing location leaves an empty text, so the row is still there, while a missing subtitle
  // leaves its row out. The blank at the end keeps some room below.
  return (
    <WithArtwork
      label={s.goToPageName(station.name)}
      onTap={context =>
        leavePlayerFor(context, 'Now Playing Station Image', options =>
          Navigate.stationPage(context, station, options),
        )
      }
    >
      <BodyText {...line} bodyTextType="bodyText2" automationId="nowplaying_station_subtitle">
        {station.location ?? ''}
      </BodyText>
      <HeadingText {...line} headingType="heading2" automationId="nowplaying_station_title">
        {station.name}
      </HeadingText>
      {subtitle !== undefined && (
        <HeadingText {...line} headingType="heading3" automationId="nowplaying_station_value">
          {subtitle}
        </HeadingText>
      )}
      <BodyText bodyTextType="bodyText2"> </BodyText>
    </WithArtwork>
  )
}

/**
 * There is no page to lead to yet, so a tap on the picture closes the player, and the label says
 * so.
 */
const RadioStarting = () => {
  const s = useS()
  return (
    <WithArtwork label={s.close} onTap={context => context.navigator?.pop()}>
      <HeadingText headingType="heading5" alignment="center" automationId="nowplaying_radio_title">
        {s.startingTarnRadio}
      </HeadingText>
    </WithArtwork>
  )
}

/**
 * What is left in `link` after the children, the label and the tap, goes to the artwork alone; the
 * texts aren't part of the button.
 */
function WithArtwork({ children, ...link }: ArtworkLinkProps) {
  const { isSmallScreen, isLowScreen, isWideScreen } = useAppUiConfiguration()
  const artwork = (
    <ArtworkLink {...link}>
      <NowPlayingImage />
    </ArtworkLink>
  )
  // There is only room for a small picture beside the texts.
  if (isLowScreen)
    return (
      <View style={{ flex: 1, flexDirection: 'row', alignItems: 'center', paddingHorizontal: 16, gap: 8 }}>
        <View style={{ width: smallArtwork, height: smallArtwork }}>{artwork}</View>
        <View style={{ flex: 1 }}>{children}</View>
      </View>
    )
  // On a wide screen the picture's part grows to fill the height; otherwise it keeps its wished
  // size and stands in the middle with the texts. In both cases it shrinks first when room is
  // short.
  return (
    <View style={{ flex: 1, justifyContent: 'center' }}>
      <View style={{ flexGrow: isWideScreen ? 1 : 0, flexShrink: 1, paddingBottom: isSmallScreen ? 8 : 16 }}>
        <LargeArtwork>{artwork}</LargeArtwork>
      </View>
      <View style={{ paddingHorizontal: 16 }}>{children}</View>
    </View>
  )
}

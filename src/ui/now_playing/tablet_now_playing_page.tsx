/*
 * Shows the full-screen player of tablets, with cover or lyrics, track details, controls and a
 * queue that opens within the page. The measured size and the insets go through one pure geometry
 * function, and the header and the layout each call it, so that their pieces agree without passing
 * places around. Whether the queue is open is shared state: back, the scrim and the fallback to
 * the drawer close it by writing to it, and the pieces then glide to their new boxes. Without a
 * track, or without enough room, the phone's playback pane takes the place of the layout under the
 * same header.
 */
import { Children, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { TabletQueuePlayerPanel } from '#src/design_system/controls/tracks/tablet_queue_player_panel.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import { preferredColorOf } from '#src/ui/backgrounds/selected_image_palette_colors.ts'
import {
  PlayingCoverGradient,
  useNowPlayingImagePalette,
} from '#src/ui/play_state/now_playing_image_palette.tsx'
import { usePlayer, usePlayingTrack } from '#src/ui/play_state/play_queue_listening.tsx'
import { DspPresetRowSimple } from '#src/ui/sound/presets/dsp_preset_row_simple.tsx'
import { SignalPathQualityIndicator } from '#src/ui/sound/signal_path/signal_path_quality_indicator.tsx'
import type { Curve } from '#toolkit/curves.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { type AvailableSize, Measured } from '#toolkit/views/measured.tsx'
import { Moving } from '#toolkit/views/moving.tsx'
import { useBackGuard } from '#toolkit/views/navigator.tsx'
import { useInsets } from '#toolkit/views/safe_area.tsx'
import { fill } from '#toolkit/views/style.ts'
import { useAccessoryButtons } from './accessory_buttons.tsx'
import { ActiveTrackPagedBuilder } from './active_track_pager.tsx'
import { LyricsDisplayContainer } from './lyrics/lyrics_display.tsx'
import { useShowsLyrics } from './lyrics/lyrics_visibility.ts'
import { TrackArtwork } from './media_details.tsx'
import { NowPlayingPlaybackPane } from './playback_pane.tsx'
import { NowPlayingQueueDrawer } from './queue/queue_drawer.tsx'
import { TabletQueuePanel } from './queue/tablet_queue_panel.tsx'
import { useTabletQueue } from './queue/tablet_queue_visibility.tsx'
import { SeekSlider } from './seek_slider.tsx'
import {
  type Box,
  heightOf,
  tabletNowPlayingFits,
  tabletNowPlayingGeometry,
  tabletNowPlayingHeaderBottom,
  widthOf,
} from './tablet_now_playing_geometry.ts'
import { TabletTrackDetails } from './tablet_track_text.tsx'
import { TransportControls } from './transport_controls.tsx'

/** How everything on this page goes to its new place. */
export const tabletGlide = { duration: 450, curve: [0.3, 0.7, 0.2, 1] satisfies Curve } as const

/** The player of tablets, over the whole screen. */
export const TabletNowPlayingPage = () => (
  <UiLogPoint pageName="Now Playing Drawer">
    <PlayingCoverGradient>
      <Measured style={{ flex: 1 }}>{size => <Page size={size} />}</Measured>
    </PlayingCoverGradient>
  </UiLogPoint>
)

function Page({ size }: { size: AvailableSize }) {
  const insets = useInsets()
  // The tablet layout needs a track as well as room, so a stopped player shows the phone's pane
  // even on a large screen.
  const hasTrack = usePlayingTrack() !== undefined
  const fits = hasTrack && tabletNowPlayingFits(size, insets)
  // Has to know about both reasons for the phone's pane, since the queue panel exists only in the
  // tablet layout.
  useQueueDrawerInstead(!fits)
  const queue = useTabletQueue()
  // Kept from the first render on, before the effect above can set the queue to closed. Read
  // later, it would no longer tell how the page was entered.
  const [cameForQueue] = useState(queue?.value)
  // What was opened here closes first.
  useBackGuard(() => {
    // True lets the page close. Whoever came for the queue leaves with a single step back; for
    // others the first step only closes the queue and the next one leaves the page.
    if (cameForQueue || !queue?.value) return true
    queue.value = false
    return false
  })
  return (
    <View style={{ flex: 1, zIndex: 0 }}>
      <Header size={size} />
      <CrossFadeSwitcher rate="slow" passesConstraintsThrough style={{ flex: 1 }}>
        {fits ? (
          <Layout key="NowPlayingTablet" size={size} />
        ) : (
          <NowPlayingPlaybackPane key="phone" topInset={tabletNowPlayingHeaderBottom(size, insets) + 2} />
        )}
      </CrossFadeSwitcher>
    </View>
  )
}

/** Where there is no room for the queue's panel, whoever came for the queue gets it in a drawer. */
function useQueueDrawerInstead(isNeeded: boolean): void {
  const context = useViewContext()
  const queue = useTabletQueue()
  // Tells entering the page apart from a later change, such as turning the tablet. Only when
  // entering does the queue move to the drawer; after that it is just closed.
  const isFirst = useRef(true)
  // The flag is cleared on the first run even if there was nothing to do, so a page that fitted at
  // first never opens the drawer later. The queue is changed after the frame, not in the middle of
  // laying this one out.
  useLayoutEffect(() => {
    const opens = isFirst.current
    isFirst.current = false
    if (!isNeeded || !queue?.value) return
    context.afterFrame(() => {
      queue.value = false
      if (opens) NowPlayingQueueDrawer.show(context)
    })
  }, [isNeeded, queue, context])
}

// — Places —

interface PlacedProps {
  /** Of the page. */
  size: AvailableSize
  /**
   * Its left edge is applied as the start edge, which mirrors the whole page for those who read
   * from right to left.
   */
  box: Box
  /** Whatever moves things when it changes. */
  state: string
  /** What is in it may reach beyond its place, at either side. */
  overhang?: number
  /**
   * Added above and below, so the height grows by twice as much while the middle stays where it
   * was. Content that should keep to the box has to be inset or centred by itself.
   */
  verticalOverhang?: number
  /** Also when the page gets another size, such as when the tablet is turned. */
  easesOnResize?: boolean
  /**
   * An unseen piece stays built and keeps its place, so it can fade and glide back, but it takes
   * no touches and is hidden from accessibility.
   */
  isSeen?: boolean
  children: ReactNode
}

/** Stands in its place, and glides to another one when something on the page opens or closes. */
function Placed({
  size,
  box,
  state,
  overhang = 0,
  verticalOverhang = 0,
  easesOnResize = false,
  isSeen = true,
  children,
}: PlacedProps) {
  // Remembers what the last change was, not just whether this render brought one, so that a render
  // in the middle of a glide doesn't cut it short. Size is compared first: when size and state
  // change together it counts as a resize, which jumps unless easesOnResize is set. The first
  // render doesn't glide.
  const last = useRef({ size, state, glides: false })
  if (size.width !== last.current.size.width || size.height !== last.current.size.height)
    last.current = { size, state, glides: easesOnResize }
  else if (state !== last.current.state) last.current = { size, state, glides: true }
  return (
    <View
      motion={last.current.glides ? tabletGlide : { duration: 0 }}
      pointerEvents={isSeen ? 'box-none' : 'none'}
      accessibilityHidden={!isSeen}
      style={{
        position: 'absolute',
        start: box.left - overhang,
        top: box.top - verticalOverhang,
        width: widthOf(box) + 2 * overhang,
        height: heightOf(box) + 2 * verticalOverhang,
        opacity: isSeen ? 1 : 0,
      }}
    >
      {children}
    </View>
  )
}

// — The header —

function Header({ size }: { size: AvailableSize }) {
  // Its route is what the close button closes; the ref ties the context to the header's own view.
  const context = useViewContext()
  const s = useS()
  const insets = useInsets()
  // Picks a faint black or white tint for the badge of the signal path. Without a theme it is the
  // white one.
  const isLight = useTheme()?.brightnessBias === 'light'
  const queueOpen = useTabletQueue()?.value === true
  // Asks for the same geometry as the layout below, and is used above the phone's pane too. With
  // the queue open, an upright page hides the signal path and the sound settings, while a
  // landscape page moves the signal path next to them.
  const { close, signalPath, dsp, showsSignalPathAndDsp } = tabletNowPlayingGeometry(size, insets, {
    queueOpen,
  })
  // Two extra pixels on each side turn a box of 44 into a view of 48, just what the close icon
  // needs with 30 + 2 × 9. The state leaves out lyrics, since showing them moves nothing in the
  // header.
  const place = { size, state: String(queueOpen), verticalOverhang: 2 }
  // Keeps the badge of 44 in the middle of its view of 48, and so exactly on the box from the
  // geometry.
  const centred = { flex: 1, alignItems: 'center', justifyContent: 'center' } as const
  return (
    // Above the player, though the keyboard comes to it first.
    <View ref={context.ref} pointerEvents="box-none" style={[fill, { zIndex: 1 }]}>
      <Placed {...place} box={close} overhang={2} isSeen={!queueOpen}>
        <UiLogPoint itemDescription="Drawer close icon">
          <InteractiveIcon
            icon="close"
            size={30}
            hitAreaPadding={{ padding: 9 }}
            defaultColorId={colorIds.objectIcon}
            automationId="nowplaying_close"
            accessibilityLabel={s.close}
            onTap={() => context.route?.close()}
          />
        </UiLogPoint>
      </Placed>
      <Placed {...place} box={signalPath} overhang={2} isSeen={showsSignalPathAndDsp}>
        <View style={centred}>
          <View
            style={{
              width: 44,
              height: 44,
              borderRadius: 12,
              alignItems: 'center',
              justifyContent: 'center',
              backgroundColor: isLight ? '#00000014' : '#ffffff24',
            }}
          >
            <SignalPathQualityIndicator displayType="lightOnly" automationId="nowplaying_signal_path" />
          </View>
        </View>
      </Placed>
      <Placed {...place} box={dsp} overhang={2} isSeen={showsSignalPathAndDsp}>
        <View style={centred}>
          <DspPresetRowSimple automationId="nowplaying_dsp_preset" />
        </View>
      </Placed>
    </View>
  )
}

// — The player —

const alignments = { wrapping: 'flex-start', centred: 'flex-start', mini: 'center' } as const

/**
 * Places the pieces in drawing order: scrim and player panel lie lowest, then the cover, then the
 * queue, which therefore covers the cover while both are on the move in landscape. The scrim
 * exists only where there is a player panel, on upright pages.
 */
function Layout({ size }: { size: AvailableSize }) {
  const insets = useInsets()
  const queue = useTabletQueue()
  const queueOpen = queue?.value === true
  const showsLyrics = useShowsLyrics()
  const track = usePlayingTrack()
  // Needed even while the queue is open, because the track's texts are always given the height of
  // the closed details. On a page of 800 by 1280 that is 271, though the open box is only 48 high,
  // so the measure for the text doesn't change during the glide.
  const closed = tabletNowPlayingGeometry(size, insets)
  const places = queueOpen ? tabletNowPlayingGeometry(size, insets, { queueOpen }) : closed
  // Either switch starts a glide, as lyrics have a box of their own: on upright pages it is as
  // wide as the column, not as the cover.
  const place = { size, state: `${queueOpen},${showsLyrics}` }
  const buttons = useAccessoryButtons({ hasQueuePanel: true })
  return (
    <View style={{ flex: 1 }}>
      {places.playerPanel && (
        <>
          <Scrim isSeen={queueOpen} onTap={() => queue && (queue.value = false)} />
          <Placed {...place} box={places.playerPanel} isSeen={queueOpen}>
            <PlayerPanel />
          </Placed>
        </>
      )}
      <Placed {...place} box={showsLyrics ? places.lyrics : places.art} overhang={besideArt}>
        <Art showsLyrics={showsLyrics} />
      </Placed>
      <Placed {...place} box={places.queuePanel} easesOnResize>
        <QueuePanelReveal isOpen={queueOpen} />
      </Placed>
      <Placed {...place} box={places.details}>
        <View style={{ flex: 1, justifyContent: alignments[places.detailsStyle] }}>
          {track && (
            <TabletTrackDetails track={track} style={places.detailsStyle} height={heightOf(closed.details)} />
          )}
        </View>
      </Placed>
      <Placed {...place} box={places.seek}>
        <SeekSlider />
      </Placed>
      <Placed {...place} box={places.transport} overhang={12}>
        <TransportControls layout="tablet" />
      </Placed>
      <Placed {...place} box={places.actions} overhang={14}>
        <View
          style={{ flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}
        >
          {Children.map(buttons, button => (
            <View style={{ width: 57, alignItems: 'center' }}>{button}</View>
          ))}
        </View>
      </Placed>
    </View>
  )
}

/**
 * While there is no palette yet, the panel gets no artwork colour.
 */
function PlayerPanel() {
  const palette = useNowPlayingImagePalette()
  return <TabletQueuePlayerPanel artworkColor={palette && preferredColorOf(palette)} style={{ flex: 1 }} />
}

/** A tap beside the queue closes it. */
const Scrim = ({ isSeen, onTap }: { isSeen: boolean; onTap: () => void }) => (
  <View
    motion={tabletGlide}
    pointerEvents={isSeen ? 'auto' : 'none'}
    accessibilityHidden
    style={[fill, { opacity: isSeen ? 1 : 0 }]}
  >
    <Pressable
      testID="nowplaying_queue_scrim"
      focusable={false}
      onPress={onTap}
      style={{ flex: 1, backgroundColor: '#0000008c' }}
    />
  </View>
)

/** Grows upwards from its lower edge. While it is closed there is nothing. */
function QueuePanelReveal({ isOpen }: { isOpen: boolean }) {
  // Outlives isOpen while the panel closes, so that there is still something to see during the
  // motion. A page entered with the queue open has it built at once.
  const [isBuilt, setIsBuilt] = useState(isOpen)
  // Set while rendering, so React renders again straight away and the panel is there in the same
  // pass in which it opens.
  if (isOpen && !isBuilt) setIsBuilt(true)
  if (!isOpen && !isBuilt) return null
  // The clip leaves the lower part visible: at a progress of 0.25 the upper 75% is cut off. When
  // the motion ends, isBuilt takes the value of isOpen, which removes a closed panel and keeps one
  // that was opened again on the way.
  return (
    <Moving
      motion={{ ...tabletGlide, from: { progress: 0, opacity: 0 } }}
      onMoved={() => setIsBuilt(isOpen)}
      pointerEvents={isOpen ? 'auto' : 'none'}
      style={{
        flex: 1,
        progress: isOpen ? 1 : 0,
        opacity: isOpen ? 1 : 0,
        clipPath: 'inset(calc(100% * (1 - var(--progress))) 0 0 0)',
      }}
    >
      <TabletQueuePanel />
    </Moving>
  )
}

/** The pager cuts off what is beside its pages, into which lyrics grow under the pointer. */
const besideArt = 8

/**
 * Every page of the pager gets the same choice between cover and lyrics, and a page without an
 * item stays empty.
 */
function Art({ showsLyrics }: { showsLyrics: boolean }) {
  return (
    <ActiveTrackPagedBuilder
      testID="nowplaying_art_pane"
      style={{ flex: 1 }}
      builder={item => item && <ArtOf item={item} showsLyrics={showsLyrics} />}
    />
  )
}

function ArtOf({ item, showsLyrics }: { item: TransportItem; showsLyrics: boolean }) {
  // Lyrics belong to what is playing, so the neighbouring pages of the pager stay blank instead of
  // showing the same lyrics again.
  const isCurrent = usePlayer(({ playQueue }) => playQueue.queue.current === item)
  // May be missing, which leaves the page without a cover. In both branches the side padding of 8
  // takes back the overhang given to the pager: a cover box of 472 becomes a view of 488, and the
  // cover is 472 wide again.
  const track = item.currentTrack
  return (
    <CrossFadeSwitcher rate="slow" passesConstraintsThrough style={{ flex: 1 }}>
      {showsLyrics ? (
        <View key="TabletLyrics" style={{ flex: 1, paddingHorizontal: besideArt }}>
          {isCurrent && <LyricsDisplayContainer isEnabled />}
        </View>
      ) : (
        <View key="TabletArt" style={{ flex: 1, paddingHorizontal: besideArt }}>
          {track && <TrackArtwork track={track} />}
        </View>
      )}
    </CrossFadeSwitcher>
  )
}

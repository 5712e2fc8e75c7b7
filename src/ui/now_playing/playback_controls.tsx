/*
 * Provides the controls of the player: the transport buttons, the seek slider, and the buttons for
 * queue, favourite, lyrics and menu. Apart from the position kept for the slider, the components
 * hold no state of their own. They read from the player, the track, the preferences or the tablet
 * queue, and a tap writes back there, so an icon changes because its source did. useTabletQueue
 * may give nothing, and the queue button then opens a drawer instead.
 */
import { type ReactNode, useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import { merge } from 'rxjs'
import { di } from '#common/service_locator.ts'
import { PrimaryBasicSlider } from '#src/design_system/controls/basic_slider.tsx'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { InteractiveIcon, type InteractiveIconProps } from '#src/design_system/controls/interactive_icon.tsx'
import { reportInput, UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { askForReviewAfter } from '#src/reviews/review_prompter.ts'
import type { LoopMode } from '#src/transport/play_queue_state.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { LiveShowTrackMenu, TrackMenu } from '#src/ui/menus/object_menus.ts'
import { CircularSelectionIndicator } from '#src/ui/scaffold/indicators.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { PlayQueueNavigationIcon, PlayQueuePlayStateIcon } from './play_queue_icons.tsx'
import { usePlayer, usePlayQueueListener } from './play_queue_listening.tsx'
import { NowPlayingQueueDrawer } from './queue_drawer.tsx'
import { SeekPosition } from './seek_position.ts'
import { toggleLyrics, useTabletQueue } from './tablet_queue_visibility.tsx'

// — What plays, and in which order —

const active = colorIds.objectIcon
/**
 * Serves both for a mode that is off but can be tapped and for a transport button that is
 * disabled.
 */
const inactive = colorIds.faintIcon

/**
 * On phones the outer icons mirror each other, with 8 of padding towards the end of the row and 12
 * towards the middle. Padding counts towards the area that can be hit: the play button takes 56 +
 * 2 * 12 = 80 on phones and 72 + 2 * 8 = 88 on tablets.
 */
const layouts = {
  phone: {
    playIconSize: 56,
    playIconPadding: { padding: 12 },
    modeIconSize: 24,
    loopIconPadding: { paddingVertical: 12, paddingStart: 8, paddingEnd: 12 },
    shuffleIconPadding: { paddingVertical: 12, paddingStart: 12, paddingEnd: 8 },
  },
  tablet: {
    playIconSize: 72,
    playIconPadding: { padding: 8 },
    modeIconSize: 26,
    loopIconPadding: { padding: 12 },
    shuffleIconPadding: { padding: 12 },
  },
}
const spread = { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' } as const

/** Repeats, goes back, plays, goes on and shuffles. */
export function TransportControls({ layout }: { layout: keyof typeof layouts }) {
  // After the sizes are taken out, the rest holds the paddings of the loop and shuffle icons.
  const { playIconSize, playIconPadding, modeIconSize, ...padding } = layouts[layout]
  const colors = { defaultColorId: active, disabledColorId: inactive }
  const way = { ...colors, iconSize: 40, hitAreaPadding: { padding: 12 } }
  return (
    <View style={spread}>
      <LoopIcon size={modeIconSize} hitAreaPadding={padding.loopIconPadding} />
      <PlayQueueNavigationIcon {...way} iconType="previous" automationId="nowplaying_prev" />
      <PlayQueuePlayStateIcon
        {...colors}
        iconSize={playIconSize}
        hitAreaPadding={playIconPadding}
        automationId="nowplaying_play"
      />
      <PlayQueueNavigationIcon {...way} iconType="next" automationId="nowplaying_next" />
      <ShuffleIcon size={modeIconSize} hitAreaPadding={padding.shuffleIconPadding} />
    </View>
  )
}

type ModeIconProps = Pick<InteractiveIconProps, 'size' | 'hitAreaPadding'>

/**
 * One button goes round all modes: off, loop, loopOne and off again. The Record type demands an
 * entry for each LoopMode, so a new mode has to be given its place here.
 */
const modeAfter: Readonly<Record<LoopMode, LoopMode>> = { off: 'loop', loop: 'loopOne', loopOne: 'off' }

function LoopIcon(look: ModeIconProps) {
  const context = useViewContext()
  const { playQueue } = useCore().transport
  const mode = usePlayer(({ loopMode }) => loopMode)
  const turn = () => {
    // Asks the queue at the moment of the tap instead of using the rendered mode, so the step
    // starts from the mode in force even if the last render is older.
    const next = modeAfter[playQueue.loopMode]
    reportInput(context, 'Loop button', `tap - new mode: LoopMode.${next}`)
    playQueue.loopMode = next
  }
  return (
    <InteractiveIcon
      {...look}
      icon={mode === 'loopOne' ? 61772 : 61771}
      defaultColorId={mode === 'off' ? inactive : active}
      automationId="nowplaying_repeat"
      accessibilityLabel={{ off: 'Repeat', loop: 'Repeat: all', loopOne: 'Repeat: one' }[mode]}
      onTap={turn}
    />
  )
}

function ShuffleIcon(look: ModeIconProps) {
  const context = useViewContext()
  const s = useS()
  const { transport } = useCore()
  const isOn = usePlayer(({ playQueue }) => playQueue.shuffleModeActive)
  const turn = () => {
    reportInput(context, 'Shuffle button', `tap - new mode: ${!isOn}`)
    // The report and this call use the same rendered isOn, so the logged mode is the one asked
    // for. The icon follows only when shuffleModeActive changes.
    transport.setShuffleMode(!isOn)
  }
  return (
    <InteractiveIcon
      {...look}
      icon={61821}
      defaultColorId={isOn ? active : inactive}
      automationId="nowplaying_shuffle"
      accessibilityLabel={s.shuffle}
      onTap={turn}
    />
  )
}

// — Where in the track —

/** Shows how far the track has come, and takes it elsewhere: once, when the finger leaves the slider. */
export function SeekSlider() {
  const context = useViewContext()
  const { transport } = useCore()
  // The initialiser runs once per mounted slider. A new SeekPosition on each render would forget a
  // drag in progress and leave the listeners below with an old object.
  const [position] = useState(() => new SeekPosition(transport))
  // In any other mode the slider stays in place but is disabled.
  const isTrack = usePlayer(({ mode }) => mode === 'Track')
  // The methods are handed over as bare references, so follow and restart must work without being
  // called on position. A change of the queue or a seek makes the position follow; moving on to
  // the next track restarts it.
  usePlayQueueListener({
    onPlayQueueChange: position.follow,
    onSeekChange: position.follow,
    onNext: position.restart,
  })
  // Something may have happened since it was made.
  useEffect(() => position.follow(), [position])
  // Renders again when the position tells of a change, so that the total is read afresh.
  useListenable(position)
  // Logs seconds rather than the slider's fraction: where millisecondsAt gives 90500, the entry
  // ends in 90.5.
  const report = (what: string, fraction: number) =>
    reportInput(context, 'Seek bar', `${what}: ${position.millisecondsAt(fraction) / 1000}`)
  return (
    <PrimaryBasicSlider
      minValue={0}
      maxValue={1}
      valueNotifier={position.fraction}
      enabledState={isTrack ? 'enabled' : 'disabled'}
      sliderType="flatMono"
      labelPosition="bottom"
      leadingLabelUpdater={position.elapsed}
      initialTrailingLabel={position.total}
      labelVerticalAdjustment={-8}
      automationId="nowplaying_seekbar"
      accessibilityLabel="Position"
      onChangedInitiated={fraction => {
        // Reported before the position enters its seeking state, so the entry belongs to the
        // moment at which the drag began.
        report('start seeking', fraction)
        position.startSeeking()
      }}
      valueChangeHandler={fraction => position.move(fraction)}
      onChangedConcluded={fraction => {
        // Moves during the drag went to position.move alone; the final fraction ends the seek here
        // before it is reported.
        position.endSeeking(fraction)
        report('done seeking', fraction)
      }}
    />
  )
}

// — More about the track —

export const usePlayingTrack = (): Track | undefined =>
  usePlayer(({ playQueue }) => playQueue.currentlyPlaying?.track)

/** Whether the user wants to see lyrics and the playing track has some. */
export function useEnablesLyrics(): boolean {
  // Two independent conditions meet in this hook. The preference is not part of the player, so it
  // needs its own listener; without that, switching lyrics on or off would not reach the
  // components using the hook.
  const { nowPlayingPanePreferences } = di.get(PreferencesManager)
  useListenable(nowPlayingPanePreferences)
  const hasLyrics = usePlayer(({ playQueue }) => {
    const state = playQueue.currentlyPlaying?.track.state
    // Either kind of lyrics is enough. Comparing with true makes a flag that is still undefined
    // count as no lyrics.
    return state !== undefined && (state.hasLyrics === true || state.hasLRC === true)
  })
  return hasLyrics && nowPlayingPanePreferences.lyricsDisplayEnabled
}

/** The queue, the mark as a favourite, lyrics and the menu of what plays. */
export function useAccessoryButtons(): ReactNode[] {
  // Without a track there is nothing for FavoriteIcon to ask, so the bare FavoriteButton holds its
  // place and the row keeps four buttons. The keys let callers lay out the array directly.
  const track = usePlayingTrack()
  return [
    <QueueIcon key="queue" />,
    track ? <FavoriteIcon key="favorite" track={track} /> : <FavoriteButton key="favorite" />,
    <LyricsIcon key="lyrics" />,
    <MenuIcon key="menu" track={track} />,
  ]
}

/**
 * Shared by the accessory buttons, so that they line up; the menu button repeats the size of 29
 * and takes the padding from here.
 */
const padded = { size: 29, hitAreaPadding: { paddingHorizontal: 14, paddingVertical: 8 } }

function QueueIcon() {
  const context = useViewContext()
  const s = useS()
  const queue = useTabletQueue()
  // Without a tablet queue this is false, so the button keeps its 'open' description and colour,
  // and no expanded state is announced.
  const isOpen = queue?.value === true
  const open = () => {
    // A tablet queue is toggled in place by writing its value. Elsewhere the button only opens the
    // drawer.
    if (queue) queue.value = !isOpen
    else NowPlayingQueueDrawer.show(context)
  }
  return (
    <UiLogPoint itemDescription={isOpen ? 'Close queue button' : 'Open queue button'}>
      <View accessibilityState={queue && { expanded: isOpen }}>
        <InteractiveIcon
          {...padded}
          icon={61806}
          defaultColorId={isOpen ? colorIds.accent : active}
          automationId="nowplaying_queue"
          accessibilityLabel={s.queue}
          onTap={open}
        />
      </View>
    </UiLogPoint>
  )
}

function FavoriteIcon({ track }: { track: Track }) {
  const { favoriteManager, libraryManager } = useCore()
  // useSyncExternalStore subscribes anew whenever it gets another function, so this one keeps its
  // identity for as long as the managers stay the same.
  const subscribe = useCallback(
    (onChange: () => void) => {
      // A change in either manager makes React read both values below again. They are booleans, so
      // news about other tracks causes no render when the values stay equal. Unsubscribing from
      // the merged stream lets go of both sources.
      const subscription = merge(favoriteManager.changes, libraryManager.changes).subscribe(onChange)
      return () => subscription.unsubscribe()
    },
    [favoriteManager, libraryManager],
  )
  const isFavorite = useSyncExternalStore(subscribe, () => track.isFavorite)
  const isInLibrary = useSyncExternalStore(subscribe, () => track.isInLibrary)
  const toggle = () => {
    // Returns before the review prompter, which is thus asked only after a track was marked, not
    // after a mark was taken away.
    if (isFavorite) return track.unMarkAsFavorite()
    track.markAsFavorite()
    askForReviewAfter('libraryAdd')
  }
  // For a track outside the library no handler is passed, which disables the button while its mark
  // is still shown.
  return <FavoriteButton isFavorite={isFavorite} onTap={isInLibrary ? toggle : undefined} />
}

/**
 * Whether the button is enabled follows from onTap alone. Without any props it is unselected and
 * disabled, as it stands when no track plays. The key changes with isFavorite, which gives the
 * switcher two icons to fade between.
 */
function FavoriteButton({ isFavorite = false, onTap }: { isFavorite?: boolean; onTap?: () => void }) {
  const s = useS()
  return (
    <UiLogPoint itemDescription="Favorite button">
      <View testID="nowplaying_favorite" accessibilityState={{ selected: isFavorite }}>
        <CrossFadeSwitcher rate="slow">
          <InteractiveIcon
            {...padded}
            key={String(isFavorite)}
            icon={isFavorite ? 61746 : 61747}
            defaultColorId={active}
            disabledColorId={colorIds.disabledOutline}
            enabledState={onTap ? 'enabled' : 'disabled'}
            accessibilityLabel={s.favorite}
            onTap={onTap}
          />
        </CrossFadeSwitcher>
      </View>
    </UiLogPoint>
  )
}

function LyricsIcon() {
  const queue = useTabletQueue()
  const { nowPlayingPanePreferences } = di.get(PreferencesManager)
  // An open tablet queue wins: the button is then not marked as selected, even if lyrics are
  // enabled and the track has some.
  const showsLyrics = useEnablesLyrics() && !queue?.value
  // Timed lyrics win where a track has both kinds. Undefined disables the button, but it shares
  // the key 'false' with 'plain', so only a change to or from timed lyrics swaps the icon.
  const kind = usePlayer(({ playQueue }) => {
    const state = playQueue.currentlyPlaying?.track.state
    return state?.hasLRC ? 'timed' : state?.hasLyrics ? 'plain' : undefined
  })
  return (
    <UiLogPoint itemDescription="Lyrics drawer button">
      <View testID="nowplaying_lyrics" accessibilityState={{ selected: showsLyrics }}>
        <CircularSelectionIndicator isSelected={showsLyrics}>
          <AnimatedContentSwapper>
            <InteractiveIcon
              {...padded}
              key={String(kind === 'timed')}
              icon={kind === 'timed' ? 61835 : 61775}
              defaultColorId={showsLyrics ? colorIds.white : active}
              disabledColorId={colorIds.disabledOutline}
              enabledState={kind ? 'enabled' : 'disabled'}
              accessibilityLabel="Lyrics"
              onTap={() => toggleLyrics(queue, nowPlayingPanePreferences)}
            />
          </AnimatedContentSwapper>
        </CircularSelectionIndicator>
      </View>
    </UiLogPoint>
  )
}

function MenuIcon({ track }: { track: Track | undefined }) {
  const context = useViewContext()
  const open = () => {
    // The button is already disabled without a track; the check also lets the compiler know that
    // track is defined from here on.
    if (!track) return
    // Looked up at the tap and not during rendering, so the menu fits the album data the track has
    // by then.
    const menu = track.state.album.showData ? LiveShowTrackMenu : TrackMenu
    menu.show(context, track)
  }
  return (
    <View ref={context.ref}>
      <ContextMenuButton
        icon={61725}
        iconSize={29}
        padding={padded.hitAreaPadding}
        colorId={active}
        automationId="nowplaying_more"
        disabled={!track}
        onTap={open}
      />
    </View>
  )
}

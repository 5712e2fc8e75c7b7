/*
 * Builds the row of icons that accompany the playing track. The hook hands its caller a keyed
 * array to lay out, and the icons then follow their own sources: the play queue, the favourite and
 * library managers, the tablet's queue panel and the visibility of lyrics. The panel's holder is
 * shared: the queue icon reads and flips it, and the lyrics icon passes it on when lyrics are
 * toggled. What can't be used at the moment is mostly shown disabled, so the row keeps its four
 * places.
 */
import { type ReactNode, useCallback, useSyncExternalStore } from 'react'
import { merge } from 'rxjs'
import { di } from '#common/service_locator.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { askForReviewAfter } from '#src/reviews/review_prompter.ts'
import { CircularSelectionIndicator } from '#src/ui/controls/indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { LiveShowTrackMenu, TrackMenu } from '#src/ui/menus/object_menus.ts'
import { usePlayer, usePlayingTrack } from '#src/ui/play_state/play_queue_listening.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { toggleLyrics, useShowsLyrics } from './lyrics/lyrics_visibility.ts'
import { NowPlayingQueueDrawer } from './queue/queue_drawer.tsx'
import { useTabletQueue } from './queue/tablet_queue_visibility.tsx'

/**
 * The colour of an icon in its ordinary state. An open queue turns to the accent instead, and
 * shown lyrics to white.
 */
const active = colorIds.objectIcon

/** The queue, the mark as a favourite, lyrics and the menu of what plays. Only the layout of tablets has a panel for the queue. */
export function useAccessoryButtons({ hasQueuePanel }: { hasQueuePanel: boolean }): ReactNode[] {
  const track = usePlayingTrack()
  // The elements go out as an array, so React needs their keys. Both forms of the favourite have
  // the same key but differ in type, so one replaces the other when a track comes or goes, and the
  // hooks of FavoriteIcon can count on having a track.
  return [
    <QueueIcon key="queue" hasPanel={hasQueuePanel} />,
    track ? <FavoriteIcon key="favorite" track={track} /> : <FavoriteButton key="favorite" />,
    <LyricsIcon key="lyrics" />,
    <MenuIcon key="menu" track={track} />,
  ]
}

/**
 * With the padding, 29 + 2 × 14 gives 57 across and 29 + 2 × 8 gives 45 down. The lyrics icon
 * takes only the size from here and pads by 8 on all sides, which makes a square of 45.
 */
const padded = { size: 29, hitAreaPadding: { paddingHorizontal: 14, paddingVertical: 8 } }

function QueueIcon({ hasPanel }: { hasPanel: boolean }) {
  const context = useViewContext()
  const s = useS()
  const panel = useTabletQueue()
  // A layout without a panel ignores the holder, whatever its value. The icon then counts as
  // closed, reports no expanded state, and a tap opens the drawer.
  const queue = hasPanel ? panel : undefined
  const isOpen = queue?.value === true
  const open = () => {
    if (queue) queue.value = !isOpen
    else NowPlayingQueueDrawer.show(context)
  }
  return (
    <UiLogPoint itemDescription={isOpen ? 'Close queue button' : 'Open queue button'}>
      <InteractiveIcon
        {...padded}
        icon="queue"
        defaultColorId={isOpen ? colorIds.accent : active}
        automationId="nowplaying_queue"
        accessibilityLabel={s.queue}
        accessibilityState={queue && { expanded: isOpen }}
        onTap={open}
      />
    </UiLogPoint>
  )
}

function FavoriteIcon({ track }: { track: Track }) {
  const { favoriteManager, libraryManager } = useCore()
  // useSyncExternalStore subscribes anew whenever it is given another function. Without the
  // callback being kept, each render would drop the subscription and make a new one.
  const subscribe = useCallback(
    (onChange: () => void) => {
      // A change in either manager has both flags read again. They are plain booleans, so a change
      // that concerns another track causes no render here.
      const subscription = merge(favoriteManager.changes, libraryManager.changes).subscribe(onChange)
      return () => subscription.unsubscribe()
    },
    [favoriteManager, libraryManager],
  )
  const isFavorite = useSyncExternalStore(subscribe, () => track.isFavorite)
  const isInLibrary = useSyncExternalStore(subscribe, () => track.isInLibrary)
  const toggle = () => {
    // Leaves before the review prompt, which is to follow only a track being marked, not unmarked.
    if (isFavorite) return track.unMarkAsFavorite()
    track.markAsFavorite()
    askForReviewAfter('libraryAdd')
  }
  // Without a handler the button is disabled: a track outside the library still shows its mark,
  // but it can't be changed here.
  return <FavoriteButton isFavorite={isFavorite} onTap={isInLibrary ? toggle : undefined} />
}

/**
 * The icon's key changes with the mark, which gives the switcher a new child to fade to. With a
 * constant key React would keep the same icon and merely alter its properties.
 */
function FavoriteButton({ isFavorite = false, onTap }: { isFavorite?: boolean; onTap?: () => void }) {
  const s = useS()
  return (
    <UiLogPoint itemDescription="Favorite button">
      <View testID="nowplaying_favorite">
        <CrossFadeSwitcher rate="slow">
          <InteractiveIcon
            {...padded}
            key={String(isFavorite)}
            icon={isFavorite ? 'favorite' : 'notFavorite'}
            defaultColorId={active}
            disabledColorId={colorIds.disabledOutline}
            enabledState={onTap ? 'enabled' : 'disabled'}
            accessibilityLabel={s.favorite}
            accessibilityState={{ selected: isFavorite }}
            onTap={onTap}
          />
        </CrossFadeSwitcher>
      </View>
    </UiLogPoint>
  )
}

function LyricsIcon() {
  const s = useS()
  const queue = useTabletQueue()
  const { nowPlayingPanePreferences } = di.get(PreferencesManager)
  const showsLyrics = useShowsLyrics()
  // On a low screen the button is disabled even for a track that has lyrics.
  const hasRoom = !useAppUiConfiguration().isLowScreen
  // Timed lyrics win where a track has both kinds. With neither, or with nothing playing, this is
  // undefined and disables the button; its icon is then the plain one.
  const kind = usePlayer(({ playQueue }) => {
    const state = playQueue.currentlyPlaying?.track.state
    return state?.hasLRC ? 'timed' : state?.hasLyrics ? 'plain' : undefined
  })
  return (
    <UiLogPoint itemDescription="Lyrics drawer button">
      <View testID="nowplaying_lyrics">
        <CircularSelectionIndicator isSelected={showsLyrics}>
          <AnimatedContentSwapper>
            <InteractiveIcon
              size={padded.size}
              // As large as the circle, in whose middle it stands.
              hitAreaPadding={{ padding: 8 }}
              key={String(kind === 'timed')}
              icon={kind === 'timed' ? 'timedLyrics' : 'lyrics'}
              defaultColorId={showsLyrics ? colorIds.white : active}
              hoveredColorId={showsLyrics ? colorIds.white : undefined}
              disabledColorId={colorIds.disabledOutline}
              enabledState={kind && hasRoom ? 'enabled' : 'disabled'}
              accessibilityLabel={s.hasLyrics}
              accessibilityState={{ selected: showsLyrics }}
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
    // Both menus need a track, so a tap without one ends here.
    if (!track) return
    // An album with show data gets the menu for live shows.
    const menu = track.state.album.showData ? LiveShowTrackMenu : TrackMenu
    menu.show(context, track)
  }
  return (
    <View ref={context.ref}>
      <ContextMenuButton
        icon="more"
        iconSize={29}
        padding={padded.hitAreaPadding}
        colorId={active}
        automationId="nowplaying_more"
        onTap={open}
      />
    </View>
  )
}

/*
 * Tells whether lyrics have their place in the player, and switches them. The stored wish is kept
 * while an open queue covers them, so both values count each time.
 */
import type { ValueNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import type { NowPlayingPanePreferences } from '#src/preferences/general_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useTabletQueue } from '#src/ui/now_playing/queue/tablet_queue_visibility.tsx'
import { usePlayer } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'

/** Whether the playing track has lyrics, the user wants to see them, and nothing else needs their place. */
export function useShowsLyrics(): boolean {
  const { nowPlayingPanePreferences } = di.get(PreferencesManager)
  useListenable(nowPlayingPanePreferences)
  const queue = useTabletQueue()
  const { isLowScreen } = useAppUiConfiguration()
  // Either kind of lyrics is enough. Without a playing track, or while its flags are unknown, the
  // answer is no.
  const hasLyrics = usePlayer(({ playQueue }) => {
    const state = playQueue.currentlyPlaying?.track.state
    return state !== undefined && (state.hasLyrics === true || state.hasLRC === true)
  })
  return hasLyrics && nowPlayingPanePreferences.lyricsDisplayEnabled && !queue?.value && !isLowScreen
}

/** Lyrics take the place that an open queue leaves. */
export function toggleLyrics(
  queue: ValueNotifier<boolean> | undefined,
  preferences: Pick<NowPlayingPanePreferences, 'lyricsDisplayEnabled'>,
): void {
  // Read before the queue is closed, as the next line overwrites it. With the queue open, the
  // lyrics end up on even if the preference was on already; with it closed, on becomes off.
  const wasOpen = queue?.value === true
  if (queue) queue.value = false
  preferences.lyricsDisplayEnabled = wasOpen || !preferences.lyricsDisplayEnabled
}

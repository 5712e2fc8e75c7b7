import type { ValueNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import type { NowPlayingPanePreferences } from '#src/preferences/general_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { usePlayer } from './play_queue_listening.tsx'
import { useTabletQueue } from './tablet_queue_visibility.tsx'

/** A phone held sideways has only room for a small picture beside the texts, and none for lyrics. */
export const useIsLow = (): boolean => (useWindow()?.height ?? 844) < 480

/** Whether the playing track has lyrics, the user wants to see them, and nothing else needs their place. */
export function useShowsLyrics(): boolean {
  const { nowPlayingPanePreferences } = di.get(PreferencesManager)
  useListenable(nowPlayingPanePreferences)
  const queue = useTabletQueue()
  const isLow = useIsLow()
  const hasLyrics = usePlayer(({ playQueue }) => {
    const state = playQueue.currentlyPlaying?.track.state
    return state !== undefined && (state.hasLyrics === true || state.hasLRC === true)
  })
  return hasLyrics && nowPlayingPanePreferences.lyricsDisplayEnabled && !queue?.value && !isLow
}

/** Lyrics take the place that an open queue leaves. */
export function toggleLyrics(
  queue: ValueNotifier<boolean> | undefined,
  preferences: Pick<NowPlayingPanePreferences, 'lyricsDisplayEnabled'>,
): void {
  const wasOpen = queue?.value === true
  if (queue) queue.value = false
  preferences.lyricsDisplayEnabled = wasOpen || !preferences.lyricsDisplayEnabled
}

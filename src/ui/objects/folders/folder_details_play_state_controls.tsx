/*
 * Draws the play button of a folder page and the button that turns its mark. The mark lives in a
 * FolderMarkState, which takes in new server data through the folder prop and the user's own edits
 * through turn(), and redraws the controls when it changes. Playing asks the server for the
 * folder's tracks with the page's filter and order, then hands them to the play request manager.
 */
import { useLayoutEffect, useMemo } from 'react'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { latestWish } from '#src/library/play_requests/latest_wish.ts'
import { PlayRequestManager } from '#src/library/play_requests/play_request_manager.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FolderContentLocation } from '#src/records/folder_content_location.ts'
import type { FolderData } from '#src/records/folder_records.ts'
import { SectionPlayStateControls } from '#src/ui/controls/section_play_state_controls.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { FolderMarkState } from './folder_mark_state.ts'

const icons = { banned: 'ban', favorite: 'favorite', none: 'notFavorite' } as const

export interface FolderDetailsPlayStateControlsProps {
  folder: FolderData
  contentLocation: FolderContentLocation
  /** As the page lists the tracks, so they are played. */
  textFilter: string | undefined
  sortKey: string
  sortOrder: 'asc' | 'desc'
  /** The server has another mark for the folder now. */
  onChanged: () => void
}

/** Plays a folder of the server's storage, and marks it as a favourite or as banned. */
export function FolderDetailsPlayStateControls({
  folder,
  contentLocation,
  textFilter,
  sortKey,
  sortOrder,
  onChanged,
}: FolderDetailsPlayStateControlsProps) {
  const s = useS()
  const core = useCore()
  // Taken apart so that the memo compares two strings: a new location object with the same values
  // keeps the state and its listeners.
  const { locationId, relativePath } = contentLocation
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the server says later is followed
  const state = useMemo(
    () => new FolderMarkState(core, { locationId, relativePath }, folder),
    [core, locationId, relativePath],
  )
  // Following may notify listeners, which must not happen during rendering, so it waits for the
  // commit. It does nothing when the marks are the same as before.
  useLayoutEffect(() => state.follow(folder), [state, folder])
  useListenable(state)
  const { mark } = state
  const icon = <Icon name={icons[mark]} size={35} />
  const play = async (isWanted: () => boolean) => {
    const { browseSettings } = di.get(PreferencesManager)
    const answer = await core.api.getFolderTracks(browseSettings, contentLocation, textFilter, {
      sortKey,
      sortOrder,
    })
    // A failed or empty answer starts nothing. Whether the wish still holds is asked after the
    // request, because a newer one may have come while the server was answering.
    if (isFailure(answer) || answer.data.length === 0 || !isWanted()) return
    const tracks = answer.data.map(track => ({ track }))
    new PlayRequestManager(core).playTracks('playNow', tracks, { sourceObjectType: 'folder_item' })
  }
  return (
    <UiLogPoint itemDescription="Play State Controls">
      <View style={{ alignItems: 'flex-start' }}>
        <SectionPlayStateControls
          automationId="folder_play"
          playLabel={s.playNow}
          onPlay={() => unawaited(latestWish(play, undefined), 'playing a folder')}
          toggleAutomationId="folder_favorite"
          toggleAccessibilityLabel={mark === 'banned' ? s.unbanThisFolder : s.favorite}
          toggleInitialState={mark === 'favorite' ? 'activated' : 'deactivated'}
          toggleActivatedContent={icon}
          toggleDeactivatedContent={
            <CrossFadeSwitcher rate="slow">
              <View key={mark}>{icon}</View>
            </CrossFadeSwitcher>
          }
          onToggle={() => {
            // The mark changes before turn() first waits, so the next line already reads the new
            // one: from none it answers 'activated', from favorite, which becomes banned,
            // 'deactivated'. The page hears of the change after the edits are stored and
            // synchronised, and not at all if that fails.
            unawaited(state.turn().then(onChanged), 'marking a folder')
            return state.mark === 'favorite' ? 'activated' : 'deactivated'
          }}
        />
      </View>
    </UiLogPoint>
  )
}

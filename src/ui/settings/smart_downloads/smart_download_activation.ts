import { di } from '#common/service_locator.ts'
import type { WidgetEnabledState } from '#src/design_system/controls/interaction_state.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { useListenable } from '#toolkit/tree/follow.ts'

export function useAreSmartDownloadsOn(): boolean {
  const { smartDownloadPreferences } = di.get(PreferencesManager)
  useListenable(smartDownloadPreferences)
  return smartDownloadPreferences.enabled
}

/** Whether the phone has as much free space as smart downloads need; true until it is known. */
export function useHasRoomForSmartDownloads(): boolean {
  const { freeDiskSpaceNotifier, smartDownloads } = useCore().downloadManager
  useListenable(freeDiskSpaceNotifier)
  const hasRoom = usePromised(
    () => smartDownloads.space.validateOperationalStorageCapacityRequirements(),
    freeDiskSpaceNotifier.value,
  )
  return hasRoom ?? true
}

/** Of what switches smart downloads on and off: off they can always go. */
export function useActivationState(): WidgetEnabledState {
  const areOn = useAreSmartDownloadsOn()
  return useHasRoomForSmartDownloads() || areOn ? 'enabled' : 'disabled'
}

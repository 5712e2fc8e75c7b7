/*
 * Draws the two icons that reflect smart downloads: one that pauses them or has them go on at a
 * tap, and one that moves while they run. Both get their state from the same hook, which
 * subscribes to the controller and to the preferences, so a notice from either renders them again.
 * A tap goes straight to the controller, and no copy of the state is kept here.
 */
import type { ReactNode } from 'react'
import { di } from '#common/service_locator.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import type { SmartDownloadState } from '#src/downloads/smart/smart_download_controller.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { VectorAnimation } from '#toolkit/views/picture.tsx'

/**
 * A forced pause looks like idleness instead of offering a play icon, because a tap does nothing
 * in that state.
 */
const icons: Record<SmartDownloadState, TarnImageName> = {
  idle: 'smartDownloadIcon',
  active: 'pauseCircleIcon',
  paused: 'playCircleIcon',
  forciblyPaused: 'smartDownloadIcon',
}

/**
 * Subscribes the calling component, so call it while rendering. The state is reported even when
 * the switch is off, which is why both users check isEnabled along with it.
 */
function useSmartDownloads() {
  const { smartDownloads } = useCore().downloadManager
  const { smartDownloadPreferences } = di.get(PreferencesManager)
  useListenable(smartDownloads)
  useListenable(smartDownloadPreferences)
  return { smartDownloads, state: smartDownloads.effectiveState, isEnabled: smartDownloadPreferences.enabled }
}

/** How smart downloads are getting on. A tap pauses them, or has them go on. */
export function SmartDownloadsPauseControlIcon({ trailingContent }: { trailingContent?: ReactNode }) {
  const { smartDownloads, state, isEnabled } = useSmartDownloads()
  const color = useThemeColor(colorIds.objectIcon) ?? '#ffffff'
  // The argument says whether to pause: 'active' passes true and 'paused' passes false. In the
  // other two states, or while switched off, the tap is ignored.
  const toggle = () => {
    if (isEnabled && (state === 'active' || state === 'paused'))
      smartDownloads.setPauseState(state === 'active')
  }
  // The key makes each state a child of its own, which lets the swapper animate from one icon to
  // the next. While switched off the child is false, so just the trailing content is left.
  return (
    <InteractionScaler automationId="smart_downloads_pause" onTap={toggle}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 10 }}>
        <AnimatedContentSwapper>
          {isEnabled && (
            <TarnImage key={state} image={icons[state]} style={{ width: 24, height: 24, color }} />
          )}
        </AnimatedContentSwapper>
        {trailingContent}
      </View>
    </InteractionScaler>
  )
}

/** Moves while smart downloads are under way. */
export function SmartDownloadsInteractiveActivityIcon({ automationId }: { automationId?: string }) {
  const { state, isEnabled } = useSmartDownloads()
  const isActive = isEnabled && state === 'active'
  return (
    <InteractionScaler automationId={automationId}>
      <VectorAnimation
        source="assets/animations/lottie/smart_download_animated_icon.json"
        isPlaying={isActive}
        isTinted
        motion={useThemeMotion('fastGeneralColorTransition')}
        style={{
          width: 50,
          height: 40,
          color: useThemeColor(isActive ? colorIds.downloaded : colorIds.objectIcon),
        }}
      />
    </InteractionScaler>
  )
}

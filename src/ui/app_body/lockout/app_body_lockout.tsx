/*
 * Swaps the application's children for a lockout page whenever the gate reports at least one
 * lockout type. The gate is built during render from the core's actions and primed with the
 * current connectivity state, then effects make it follow the source and dispose it. Each
 * notification from the gate renders this view again, which picks the branch, locks the overlays
 * and hands the gate down under `lockoutGateKey`.
 */
import { type ReactNode, useEffect, useMemo } from 'react'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { registeredReviewReadiness } from '#src/reviews/review_readiness.ts'
import { Overlays } from '#src/ui/overlays/overlays.tsx'
import { ConnectionLossRecorder, DownloadsDoneReviewAsker } from '#src/ui/reviews/review_watchers.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { connectivityKey } from '../../connectivity_app_providers.tsx'
import { useCore } from '../../core_scope.tsx'
import { ConnectivityLockoutGate } from './connectivity_lockout_gate.ts'
import { LockoutPageChoice } from './lockout_page_choice.tsx'
import { lockoutGateKey } from './lockout_scope.ts'
import { forcedLockout } from './lockout_type.ts'

/**
 * Readiness is looked up at each call, so one registered after this module loads is still found;
 * with none registered the call does nothing.
 */
const recordProblem = () => registeredReviewReadiness()?.recordProblem()

/** Puts a page in place of the application while that can't be used. */
export function AppBodyLockout({ children }: { children?: ReactNode }) {
  const core = useCore()
  const source = useInherited(connectivityKey)!
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows the source by itself
  const gate = useMemo(() => {
    const made = new ConnectivityLockoutGate({
      syncApiVersion: RemoteConfig.coreSyncApiVersion,
      forced: forcedLockout,
      isShuttingDown: () => core.isShuttingDown,
      holdSyncMismatchWatch: isHeld => core.connectivity.holdSyncMismatchWatch(isHeld),
      pause: () => core.transport.setPause('Pause', { reason: 'lockout' }),
      report: recordProblem,
      sync: () => core.sync(),
    })
    // Effects run only after the first render, so without this an application that is already
    // locked would show its children for a moment. `follow` takes the same state again later,
    // which the gate ignores because equal facts change nothing.
    made.take(source.state)
    return made
  }, [core])
  useEffect(() => () => gate.dispose(), [gate])
  useEffect(() => gate.follow(source), [gate, source])
  useListenable(gate)
  const { duration, curve } = useThemeMotion('slowGeneralCrossFade')
  const { types, isSessionRevoked } = gate
  const isLocked = types.size > 0
  const context = useViewContext()
  // A change from one lockout type to another leaves `isLocked` true, so the overlays stay locked
  // throughout. The cleanup unlocks them when the lockout ends or this view unmounts.
  useEffect(() => {
    const overlays = Overlays.of(context)
    if (!isLocked || !overlays) return
    overlays.isLocked = true
    return () => {
      overlays.isLocked = false
    }
  }, [context, isLocked])
  // The key differs only between page and application, so going from one lockout type to another
  // doesn't start a new fade.
  return (
    <ConnectionLossRecorder port={core.connectivity} recordProblem={recordProblem}>
      <Inherited of={lockoutGateKey} value={gate}>
        <Swapper alignment="fill" transition={{ away: { opacity: 0 }, duration, curve }} style={{ flex: 1 }}>
          <View key={isLocked ? 'page' : 'application'} style={{ flex: 1 }}>
            {isLocked ? (
              <LockoutPageChoice types={types} isSessionRevoked={isSessionRevoked} />
            ) : (
              <DownloadsDoneReviewAsker
                finishedSessions={core.downloadManager.progressNotifier.finishedSessions}
              >
                {children}
              </DownloadsDoneReviewAsker>
            )}
          </View>
        </Swapper>
      </Inherited>
    </ConnectionLossRecorder>
  )
}

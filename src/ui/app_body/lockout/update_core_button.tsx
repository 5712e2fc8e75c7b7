/*
 * Shows one button whose look and action follow the progress of an update, or the failure view in
 * its place. Two states are combined: `known`, derived from the connectivity facts, and `own`,
 * which covers a request this button has made or joined. A press opens the store or triggers the
 * server's update and then waits for it; when the wait ends without a timeout, `own` is cleared
 * and the facts decide again.
 */
import { useEffect, useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { serverAvailable } from '#src/connectivity/network/answers/screen_answer.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { waitForServerUpdate } from '#src/connectivity/network/server_update_wait.ts'
import { CoreUpdateUtility } from '#src/core/core_update_utility.ts'
import { ActionWaitButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { appStoreUriKey } from '#src/ui/navigation/app_store_uri.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { connectivityKey } from '../../connectivity_app_providers.tsx'
import { useCore } from '../../core_scope.tsx'
import { UpdateFailed } from './update_failed.tsx'

/** `ready`: somebody may press it. */
type UpdateState = 'failed' | 'waiting' | 'done' | 'ready'

/**
 * The order matters: an error outranks progress, and a server still loading counts as waiting even
 * when its versions fit. With matching versions, 'upToDate', a ready server and `serverAvailable`
 * true this gives 'done'; if only the server's sync is out of date, it gives 'ready'.
 */
function stateOf(facts: Facts): UpdateState {
  const { updateState, isAppSyncOutOfDate, isServerSyncOutOfDate } = CoreUpdateUtility.serverInfoOf(facts)
  const { discovered } = facts.connection
  if (updateState === 'error') return 'failed'
  if (updateState === 'inProgress' || (discovered && discovered.loadStatus !== 'ready')) return 'waiting'
  const fits = !isAppSyncOutOfDate && !isServerSyncOutOfDate
  return fits && updateState === 'upToDate' && serverAvailable(facts) ? 'done' : 'ready'
}

/** Has the server update itself, and tells how that goes; or leads to the store when the application is the older one. */
export function UpdateCoreButton() {
  const { connectivity } = useCore()
  const s = useS()
  const source = useInherited(connectivityKey)!
  const storeUri = useInherited(appStoreUriKey)
  const known = useStateOf(source, stateOf)
  const [own, setOwn] = useState<'waiting' | 'failed'>()
  const leaving = useRef(new AbortController()).current
  // A ref, not state, so that setting it takes effect at once and causes no render.
  const hasWaited = useRef(false)

  const wait = async (limit?: number) => {
    hasWaited.current = true
    setOwn('waiting')
    const end = await waitForServerUpdate(source, connectivity, leaving.signal, limit)
    // After unmounting nothing may be set any more.
    if (!leaving.signal.aborted) setOwn(end === 'timedOut' ? 'failed' : undefined)
  }
  const update = async () => {
    const { isAppSyncOutOfDate, isServerSyncOutOfDate } = CoreUpdateUtility.serverInfoOf(source.state)
    if (isAppSyncOutOfDate) return storeUri && phone.urlLauncher.open(storeUri)
    if (!isServerSyncOutOfDate || own === 'waiting') return
    // Set before the request is sent, so the button shows waiting at once and a second press is
    // turned away above.
    setOwn('waiting')
    if (await CoreUpdateUtility.triggerCoreUpdate(connectivity.requests)) await wait()
    else setOwn('failed')
  }
  useEffect(() => () => leaving.abort(), [leaving])
  // An update that was asked for elsewhere, such as from the banner, is waited for too.
  useEffect(() => {
    // Runs after each render, since a request can appear at any time; `hasWaited` lets it start no
    // more than one wait, limited to what is left of the window.
    const { updateWindowLeft } = CoreUpdateUtility
    if (!hasWaited.current && updateWindowLeft !== undefined)
      unawaited(wait(updateWindowLeft), 'waiting for an update')
  })

  // `own` normally wins, but a failure in the facts shows even while `own` is 'waiting'.
  const state = own ?? known
  if (state === 'failed' || known === 'failed') return <UpdateFailed />
  return (
    <ActionWaitButton
      automationId="update_core"
      sizeCategory="standard"
      waiting={state === 'waiting'}
      squareContent={state === 'done'}
      onTap={() => unawaited(update(), 'updating')}
    >
      {state === 'done' ? <Icon name="check" size={20} /> : s.updateNow}
    </ActionWaitButton>
  )
}

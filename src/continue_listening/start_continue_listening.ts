/*
 * Builds the parts of continue listening for one core and connects them to the events that drive
 * them. The cubit and the reporter share one client and one store, so both see the same pending
 * report. Most settings are handed over as functions, because server, profile, zone and flags can
 * change while these parts live on. After construction, playback and car events tell the cubit who
 * is playing, and changes of profile, flags, server or app state make it refresh. What is
 * registered here is handed to the disposer.
 */
import { filter } from 'rxjs'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { LumoV2Envelope } from '#src/analytics/lumo_v2_envelope.ts'
import { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import type { AppConnectivityPort } from '#src/connectivity/launch/app_connectivity_port.ts'
import type { Event } from '#src/events/event_bus.ts'
import type { CoreObjectsManager } from '#src/library/objects/core_objects_manager.ts'
import type { CoreDisposer } from '#src/logging/core_disposer.ts'
import type { Transport } from '#src/transport/transport.ts'
import { isPlaying } from './car_start_hold.ts'
import { ContinueListeningActions } from './continue_listening_actions.ts'
import { ContinueListeningCarResume } from './continue_listening_car_resume.ts'
import { ContinueListeningClient } from './continue_listening_client.ts'
import { ContinueListeningCubit } from './continue_listening_cubit.ts'
import { ContinueListeningPlayer } from './continue_listening_player.ts'
import {
  listenForContinueListeningPushes,
  registerContinueListeningBackgroundPush,
} from './continue_listening_push.ts'
import { ContinueListeningReporter } from './continue_listening_reporter.ts'
import { lumoZoneIdOf } from './continue_listening_session.ts'
import { ContinueListeningStore } from './continue_listening_store.ts'

export interface ContinueListeningCore {
  readonly connectivity: Pick<
    AppConnectivityPort,
    'requests' | 'server' | 'account' | 'serverAnswerChanges' | 'showsOfflineContent'
  >
  readonly disposer: CoreDisposer
  readonly objects: Pick<CoreObjectsManager, 'readObject'>
  readonly profile: { readonly profileId: string } | undefined
  readonly transport: Transport
}

/** To be called once for each `Core`, when it has its transport. */
export function startContinueListening(core: ContinueListeningCore): ContinueListeningCubit {
  const { connectivity, disposer, transport } = core
  const preferences = di.get(Preferences)
  const isEnabled = () => LumoFeatureFlags.continueListeningEnabled
  const ownZoneId = () => lumoZoneIdOf(transport.transportPreferences.zoneId)
  // Reads the profile from the core at each call; taking it out of the core above would freeze the
  // value of the start.
  const profileId = () => core.profile?.profileId
  const serverId = () => connectivity.server?.coreId
  // Both parts are required, so nothing is stored under half a scope. Server "a" with profile "b"
  // gives "a/b".
  const scope = () => {
    const [server, profile] = [serverId(), profileId()]
    return server === undefined || profile === undefined ? undefined : `${server}/${profile}`
  }
  // Made anew for each call, and undefined until both the server and the account are known.
  const envelope = () => {
    const [server, userId] = [serverId(), connectivity.account?.userId]
    return server === undefined || userId === undefined ? undefined : new LumoV2Envelope(userId, server)
  }
  /** For each listener, from when it listens. */
  const serverAnswers = connectivity.serverAnswerChanges.pipe(filter(answers => answers))

  const client = new ContinueListeningClient({ requests: connectivity.requests, ownZoneId, serverId })
  const store = new ContinueListeningStore(preferences, scope)
  const player = new ContinueListeningPlayer({
    transport,
    objects: core.objects,
    ownZoneId,
    profileId,
    showsOfflineContent: () => connectivity.showsOfflineContent,
  })
  // Created before the cubit, which asks it through playsLocally whether the music is a car
  // resume.
  const carResume = new ContinueListeningCarResume(transport, Analytics.carSession !== undefined)
  const cubit = new ContinueListeningCubit({
    actions: new ContinueListeningActions({
      ownZoneId,
      envelope,
      preferences,
      report: event => Analytics.report(event),
    }),
    client,
    store,
    isEnabled,
    ownZoneId,
    profileId,
    isPlaying: () => isPlaying(transport),
    // Music that a car resume has started doesn't count as the listener's own playback here,
    // though isPlaying above still reports it.
    playsLocally: () => isPlaying(transport) && !carResume.playsCarResume,
    listenerCommands: () => transport.listenerCommands,
    play: (session, hasMovedOn) => player.play(session, hasMovedOn),
  })
  // Needs the cubit to exist already, since a pause reported here leads to a refresh there.
  new ContinueListeningReporter({
    transport,
    client,
    store,
    ownZoneId,
    profileId,
    isEnabled,
    carPlayToCount: () => LumoFeatureFlags.continueListeningCarPlayToCount,
    serverAnswers,
    refreshAfterPause: () => cubit.refreshAfterPause(),
  }).start(disposer)
  registerContinueListeningBackgroundPush(disposer, isEnabled)
  listenForContinueListeningPushes(disposer, phone.pushMessages.foregroundMessages, () => cubit.refresh())

  // Remembers the last known answer, so that the cubit hears of a car resume when it begins or
  // ends and not at every change of the transport.
  let wasCarResume = carResume.playsCarResume
  const followCarResume = () => {
    const { playsCarResume } = carResume
    if (playsCarResume && !wasCarResume) cubit.carResumeBegan()
    else if (!playsCarResume && wasCarResume) cubit.localPlaybackChanged()
    wasCarResume = playsCarResume
  }
  transport.subscribeOnChange(followCarResume)
  // The same function has to be given back as was subscribed, which is why it has a name.
  disposer.subscription({ unsubscribe: () => transport.unsubscribeOnChange(followCarResume) })
  // The order matters: the playback is noted first, and then the remembered answer is brought up
  // to date. The next change of the transport therefore doesn't announce the same switch a second
  // time. The cubit is told in any case.
  disposer.busHandler('playback.playqueue.state', () => {
    carResume.notePlayback()
    wasCarResume = carResume.playsCarResume
    cubit.localPlaybackChanged()
  })
  disposer.busHandler('MusicAppSharedEvent.carConnectionChanged', ({ payload }: Event<boolean>) => {
    // The car resume has to learn of the connection before it is asked again. Following it here at
    // once avoids waiting for the next change of the transport.
    carResume.carConnectionChanged(payload)
    followCarResume()
  })
  // Not awaited, because the handlers below have no use for the result; the text says what was
  // being done if it fails.
  const refresh = () => unawaited(cubit.refresh(), 'looking for something to go on with')
  disposer.busHandler('core.profile.changed', refresh)
  disposer.busHandler('bits.updated', refresh)
  disposer.busHandler('MusicAppSharedEvent.appLifecycleChanged', ({ payload }: Event) => {
    // Other changes of the app's state, such as leaving it, cause no refresh.
    if (payload === 'resumed') refresh()
  })
  // Subscribed last, when the cubit and all handlers are in place, so an answer that arrives at
  // once finds everything ready.
  disposer.subscription(serverAnswers.subscribe(refresh))
  return cubit
}

import type { S } from '#src/l10n/s.ts'
import type { OnboardingCoreStatus } from '#src/onboarding/onboarding_core.ts'

/** `failureDelayed`: it may yet turn out well, so that nobody is told of a failure for the first minute. */
export type TarnCoreOperationStatus = 'success' | 'warning' | 'failureDelayed' | 'failure'

type TextOf = (s: S) => string

/** What a server's row says below its name, and what its button does. */
export interface ServerStatusLook {
  readonly availability?: {
    readonly status: TarnCoreOperationStatus
    /** `lastSeen` is how long ago the cloud heard of the server. */
    readonly text: (s: S, lastSeen: string | undefined) => string
  }
  readonly icon?: 'alert' | 'failure'
  readonly title?: TextOf
  readonly subtitle?: TextOf
  /** None: there is nothing that the user can do here. */
  readonly button?: TextOf
}

const connect: TextOf = s => s.connect

export const serverStatusLooks: Readonly<Record<OnboardingCoreStatus, ServerStatusLook>> = {
  Success: {
    availability: { status: 'success', text: s => s.onlineAndReady },
    button: connect,
  },
  Warn: {
    availability: { status: 'warning', text: s => s.onlyAvailableOnYourNetwork },
    title: s => s.yourTarnServerIsntConfiguredForAccessOutsideOfYourNetwork,
    button: connect,
  },
  WarnUpdateRequired: {
    icon: 'alert',
    title: s => s.timeForAnUpdate,
    subtitle: s => s.updateTarnServerToReconnect,
    button: s => s.updateNow,
  },
  WarnUpdateRequiredNoUpdateAvailable: {
    icon: 'alert',
    title: s => s.timeForAnUpdate,
    subtitle: s => s.updateTarnServerToReconnect,
  },
  WarnClientUpdateRequired: {
    icon: 'alert',
    title: s => s.timeForAnUpdate,
    subtitle: s => s.updateLumoToReconnect,
    button: s => s.updateLumo,
  },
  ErrorCannotConnect: {
    availability: {
      status: 'failureDelayed',
      text: (s, lastSeen) => (lastSeen === undefined ? '' : s.tarnServerLastSeenTimeAgo(lastSeen)),
    },
    title: s => s.toConnectMakeSureYourTarnServerIsTurnedOnAndConfiguredForRemoteAccess,
    button: connect,
  },
  ErrorCoreInaccessible: {
    availability: { status: 'failureDelayed', text: s => s.notAccessibleOutsideOfYourNetwork },
    title: s => s.toConnectMakeSureYourTarnServerIsConfiguredForRemoteAccess,
    button: connect,
  },
  ErrorCouldNotUpdate: {
    icon: 'failure',
    title: s => s.couldntUpdateYourTarnServer,
    subtitle: s => s.moreInfo,
  },
}

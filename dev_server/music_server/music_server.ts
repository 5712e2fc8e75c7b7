import { createHash } from 'node:crypto'
import { clock } from '#common/clock.ts'
import type { Cloud } from '../cloud/cloud.ts'
import type { MusicServerSettings } from '../settings.ts'

/** What the cloud knows about a server, as the phone's discovery reads it. */
export interface DiscoveryEntry {
  machineId: string
  name: string
  platform: string
  osVersion: string
  machineVersion: string
  displayVersion: string
  product: string
  deviceType: string
  deviceClass: string
  isDev: boolean
  sameNetworkAsDevice: boolean
  endpoints: string[]
  localEndpoints: string[]
  publicEndpoints: string[]
  lastPortTestStatus: string
  lastPortTestAt: string
  /** Follows the clock while this is undefined. */
  lastSeen?: string
  clientData: {
    accessStatus: string
    accountStatus: string
    loadStatus: string
    currentSyncApiVersion: number
    minSyncApiVersion: number
    updateStatus: string
    serverCapabilities: { focusSupported: boolean; nugsSupported: boolean; boxSetsSupported: boolean }
  }
  tarnLumoLink?: { endpointId: string; relayUrl: string; protocol: number }
}

const stableId = (...words: string[]) => createHash('sha256').update(words.join('/')).digest('hex')

/** One music server of the account. */
export class MusicServer {
  readonly cloud: Cloud
  readonly coreId: string
  /** Tests change what discovery says about the server here. */
  readonly entry: DiscoveryEntry
  listed = true

  constructor(settings: MusicServerSettings, cloud: Cloud, folder?: string) {
    this.cloud = cloud
    this.coreId = settings.coreId
    this.entry = {
      machineId: stableId('machine', settings.coreId).slice(0, 32),
      name: settings.name,
      platform: 'linux',
      osVersion: '6.12',
      machineVersion: '200000148',
      displayVersion: '2.0 (build 148)',
      product: 'TarnServer',
      deviceType: 'core',
      deviceClass: 'server',
      isDev: false,
      sameNetworkAsDevice: true,
      endpoints: [],
      localEndpoints: [],
      publicEndpoints: [],
      lastPortTestStatus: 'success',
      lastPortTestAt: new Date(clock.now()).toISOString(),
      clientData: {
        accessStatus: 'Ready',
        accountStatus: 'LoggedIn',
        loadStatus: 'Ready',
        currentSyncApiVersion: 5,
        minSyncApiVersion: 5,
        updateStatus: 'UpToDate',
        serverCapabilities: { focusSupported: true, nugsSupported: true, boxSetsSupported: true },
      },
    }
  }

  discoveryEntry() {
    const { lastSeen = new Date(clock.now()).toISOString(), ...entry } = this.entry
    return { coreId: this.coreId, ...entry, lastSeen }
  }

  playbackStatusOf(trackId: string, takeover: 'ask' | 'allow'): string {
    return 'Success'
  }

  playbackPathOf(trackId: string, quality: string): string {
    return `playback/${trackId}/${quality}`
  }

  flush(): void {}
}

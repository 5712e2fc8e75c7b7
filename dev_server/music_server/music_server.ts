import { createHash, createHmac, randomBytes } from 'node:crypto'
import { clock } from '#common/clock.ts'
import type { Cloud } from '../cloud/cloud.ts'
import { AudioFiles, type Quality } from '../library/audio.ts'
import { Library } from '../library/library.ts'
import type { MusicServerSettings } from '../settings.ts'
import { ContinueListening } from './continue_listening.ts'
import { furnish } from './demo_people.ts'
import { Pictures } from './images.ts'
import type { PacketTrouble } from './packets.ts'
import { RadioSessions } from './radio.ts'
import { UserData } from './user_data.ts'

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

export interface KeptDownload {
  objectType: string
  objectId: string
  profileId: string
  isSmart: boolean
  bytes: number
}

/** One music server of the account. */
export class MusicServer {
  readonly cloud: Cloud
  readonly coreId: string
  /** Names the server on the remote link. */
  readonly linkEndpointId: string
  /** Tests change what discovery says about the server here. */
  readonly entry: DiscoveryEntry
  listed = true
  /** As if it were switched off: every connection is cut, and the cloud no longer sees it. */
  isAway = false
  packetTrouble: PacketTrouble = {}
  /** How long an update of the server takes, in milliseconds. */
  updateLength = 8000
  readonly library: Library
  readonly userData: UserData
  readonly pictures = new Pictures()
  readonly radio = new RadioSessions()
  readonly continueListening = new ContinueListening()
  /** What the phones have said that they keep, by its id. */
  readonly downloads = new Map<string, KeptDownload>()
  /** A larger answer to a sync is given in pieces. */
  mostChanges = 25_000
  #lastSeen = clock.now()
  readonly #audio = new AudioFiles()
  readonly #playbackKey = randomBytes(32)

  constructor(settings: MusicServerSettings, cloud: Cloud, folder?: string) {
    this.cloud = cloud
    this.coreId = settings.coreId
    this.linkEndpointId = stableId('link', settings.coreId)
    this.library = new Library(settings.tracks)
    this.userData = new UserData(folder, settings.coreId, this.library)
    if (this.userData.isNew) furnish(this.userData, this.library)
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
    if (!this.isAway) this.#lastSeen = clock.now()
    const { lastSeen = new Date(this.#lastSeen).toISOString().replace('Z', '+00'), ...entry } = this.entry
    return { coreId: this.coreId, ...entry, lastSeen }
  }

  /** Installs a waiting update: the server goes away for a while and comes back with the newer version. */
  update(): void {
    const { clientData } = this.entry
    if (clientData.updateStatus !== 'Available' && clientData.updateStatus !== 'Pending') return
    clientData.updateStatus = 'Installing'
    clock.after(200, () => {
      this.isAway = true
    })
    clock.after(this.updateLength, () => {
      this.isAway = false
      clientData.updateStatus = 'UpToDate'
      clientData.currentSyncApiVersion = Math.max(clientData.currentSyncApiVersion, 5)
    })
  }

  /** What the cloud says instead of "Success" when this track is to be played. */
  readonly playbackStatuses = new Map<string, string>()

  playbackStatusOf(trackId: string, takeover: 'ask' | 'allow'): string {
    if (!this.library.tracks.has(trackId)) return 'NotFound'
    const status = this.playbackStatuses.get(trackId) ?? 'Success'
    return takeover === 'allow' && status.endsWith('PlayingOnAnotherDevice') ? 'Success' : status
  }

  /** Below the server's address; whoever has it may play this track. */
  playbackPathOf(trackId: string, quality: Quality): string {
    return `playback/${encodeURIComponent(trackId)}?quality=${quality}&signature=${this.signatureOf(trackId)}`
  }

  signatureOf(trackId: string): string {
    const signature = createHmac('sha256', this.#playbackKey).update(trackId).digest('hex').slice(0, 32)
    return this.cloud.secrets.note(signature)
  }

  audioOf(trackId: string, quality: Quality) {
    const track = this.library.tracks.get(trackId)
    const album = track && this.library.albums.get(track.albumId)
    if (!album) throw new Error(`There is no track ${trackId}`)
    return this.#audio.get(track, album, quality)
  }

  flush(): void {
    this.userData.flush()
  }
}

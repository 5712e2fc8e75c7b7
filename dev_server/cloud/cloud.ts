/*
 * Puts the services together into the one object that route handlers receive as `home` and guards
 * as `cloud`. Services that need the settings or keys are made in the constructor, the others as
 * fields.
 */
import type { MusicServer } from '../music_server/music_server.ts'
import type { Addresses, Keys, Settings } from '../settings.ts'
import { Accounts } from './accounts.ts'
import { Analytics } from './analytics.ts'
import { Bits } from './bits.ts'
import { Keypairs } from './keypairs.ts'
import { Messages } from './messaging.ts'
import { Presets } from './preset_sync.ts'
import { Secrets } from './secrets.ts'
import { Support } from './support.ts'

/** The maker's cloud. Each service keeps its state in a class of its own, in the file that has its routes. */
export class Cloud {
  readonly keys: Keys
  readonly secrets = new Secrets()
  readonly accounts: Accounts
  readonly keypairs: Keypairs
  readonly bits = new Bits()
  readonly analytics = new Analytics()
  readonly messages: Messages
  readonly presets: Presets
  readonly support = new Support()
  /**
   * These two start empty and are filled in from outside, so what reads them, such as discovery
   * and the concert addresses, gives useful answers only after that.
   */
  musicServers: MusicServer[] = []
  addresses: Addresses = { http: '', https: '', endpoints: [] }

  constructor(settings: Settings, keys: Keys) {
    this.keys = keys
    // `secrets` is a field, so it exists before this body runs and can be handed on below.
    for (const secret of [keys.signingKey, keys.keypairRecipient.privateKey, keys.bugReportingToken])
      this.secrets.note(secret)
    this.accounts = new Accounts(settings, this.secrets)
    this.keypairs = new Keypairs(settings.folder, keys, this.secrets)
    this.messages = new Messages(settings)
    this.presets = new Presets(settings.folder)
  }

  flush(): void {
    // A new service that keeps stored state has to join this list.
    for (const part of [this.accounts, this.keypairs, this.messages, this.presets]) part.flush()
  }
}

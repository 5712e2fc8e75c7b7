import { StateHolder } from '#common/state_holder.ts'
import type { Source } from '#src/connectivity/network/request_spec.ts'
import {
  initialSession,
  type KeyMaterial,
  type SessionAccount,
  type SessionSnapshot,
} from './session_records.ts'

/** Holds the session's key and the bound server's keypair, and renews them in time. */
export class SessionCubit extends StateHolder<SessionSnapshot> {
  constructor() {
    super(initialSession)
  }

  /** Shows this account until the stored session has been read. */
  seed(account: SessionAccount | undefined): void {}
  async load(): Promise<void> {}
  /** Resolves when the key is stored. */
  async onLoggedIn(material: KeyMaterial): Promise<void> {}
  /** Resolves when nothing is stored any more. */
  async logout(): Promise<void> {}

  onServerBound(coreId: string): void {}
  onServerUnbound(): void {}
  onEnvironment(foreground: boolean, networkUsable: boolean): void {}

  /** A call made with the key of this generation was answered with 401 or 403. */
  noteRefused(source: Source, keyGeneration: number): void {}
  noteKeypairMissing(coreId: string): void {}
  noteKeypairUnusable(coreId: string): void {}
  noteCloudAnswered(): void {}
  /** A request to the cloud is about to go. */
  noteCloudRequest(): void {}
  /** A request to the cloud could not go, since the session is refused or expired. */
  noteCloudRequestStopped(): void {}
}

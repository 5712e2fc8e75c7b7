import { RemoteLinkStandIn } from './remote_link_stand_in.ts'

/** With the code 0 the text is a JSON object; otherwise it tells what went wrong, where anything does. */
export interface LinkAnswer {
  readonly code: number
  readonly text?: string
}

/** Stops one probe, from whichever thread. */
export type LinkCancel = Int32Array<SharedArrayBuffer>

/** The library that reaches a music server from afar: directly, or through a relay. Settings are JSON objects. */
export interface RemoteLink {
  version(): string
  /** The key under which this phone shows itself to a relay and a server. */
  newKey(): LinkAnswer
  /** How the phone's address looks from outside. Keeps its thread busy until it has ended. */
  publicAddress(settings: string): Promise<LinkAnswer>
  /** Finds out how the server can be reached. Keeps its thread busy until it has ended. */
  probe(settings: string, cancel: LinkCancel): Promise<LinkAnswer>
  newCancel(): LinkCancel
  cancel(cancel: LinkCancel): void
}

/** The phone has no such library, or can't load it. */
export class LibraryLoadError extends Error {
  override name = 'LibraryLoadError'
}

const standIn = new RemoteLinkStandIn()
let library: RemoteLink | undefined = standIn

/** Fails with a `LibraryLoadError`. */
export function loadRemoteLink(): RemoteLink {
  if (!library) throw new LibraryLoadError('tarn_lumo_link was not found')
  return library
}

/** What this thread loads from now on: the usual library, another one, or none. */
export function setRemoteLink(next: RemoteLink | 'usual' | undefined): void {
  library = next === 'usual' ? standIn : next
}

/*
 * Runs the download flow of a worker in the caller's own thread, against a plain HTTP server.
 * `startDownloading` opens the store, has files unknown to it deleted, and only then builds the
 * controller around a reader from `plainReader`. That reader sends requests by `fetch`, except
 * those for the cloud, which it answers itself.
 */
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { NEVER } from 'rxjs'
import { Store } from '#platform/object_store/store.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import type { IsolateConnectivityReader } from '#src/connectivity/workers/isolate_connectivity_reader.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { DownloadFlowController, type DownloadFlowOptions } from '../worker/download_flow_controller.ts'
import type { SendReport } from '../worker/download_worker_messages.ts'
import { deleteUnknownFiles } from '../worker/removal.ts'

const json = { 'content-type': 'application/json' }

/** Reaches a server of the test by plain calls. The cloud gives each track an address there. */
export function plainReader(address: string): IsolateConnectivityReader {
  // The method is put in upper case because `fetch` does so by itself only for some methods, not
  // for `patch`. Body and signal are left out altogether when there are none.
  const call = ({ method, path, query, headers, body }: RequestSpec, signal?: AbortSignal) => {
    const url = new URL(path, address)
    for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value)
    return fetch(url, {
      method: method.toUpperCase(),
      headers: { ...headers },
      ...(body && { body: Buffer.from(body) }),
      ...(signal && { signal }),
    })
  }
  const resultOf = ({ status }: Response) => ({ status, firstByteReceived: true })
  const headersOf = (answer: Response) => Object.fromEntries(answer.headers)
  const send = async (spec: RequestSpec, signal?: AbortSignal) => {
    // Nothing goes over the network here: a request for track `t1` gets `api:playback/t1` as its
    // only playback address.
    if (spec.source === 'cloud') {
      const { trackId } = JSON.parse(Buffer.from(spec.body ?? []).toString()) as { trackId: string }
      const body = Buffer.from(
        JSON.stringify({ status: 'Success', playbackUris: [`api:playback/${trackId}`] }),
      )
      return { result: { status: 200, firstByteReceived: true }, headers: json, body }
    }
    const answer = await call(spec, signal)
    // Waits for the whole body, unlike `open`, which hands over a stream as soon as the headers
    // are there.
    return { result: resultOf(answer), headers: headersOf(answer), body: await answer.bytes() }
  }
  const open = async (spec: RequestSpec, signal?: AbortSignal) => {
    const answer = await call(spec, signal)
    // An answer without a body becomes an empty stream, so callers can read from it in either
    // case.
    const body = answer.body ? Readable.fromWeb(answer.body as never) : Readable.from([])
    return { result: resultOf(answer), headers: headersOf(answer), body }
  }
  // Both change streams stay silent, so the connection remains available on wifi for the whole
  // test. The cast below hides from the type checker what this object lacks: code that starts to
  // use another member of the reader needs it added here.
  const reader = {
    status: 'available',
    networkType: 'wifi',
    endpoint: address,
    serverId: 'server',
    cloudEndpoints: { mobileService: 'http://cloud/' },
    statusChanges: NEVER,
    networkChanges: NEVER,
    requests: new ServerRequests(() => {}, open, send),
    send,
  }
  return reader as unknown as IsolateConnectivityReader
}

/** The downloads of a worker without its thread. `home` is that of the phone. */
export async function startDownloading(
  home: string,
  address: string,
  send: SendReport,
  options: Partial<DownloadFlowOptions> = {},
): Promise<DownloadFlowController> {
  const directory = join(home, 'store')
  // A store given in the options is used for the deletion too, and no second one is opened.
  const store = options.store ?? Store.open(directory, getStoreModel())
  const mediaDir = join(home, 'media')
  await deleteUnknownFiles(mediaDir, store)
  return new DownloadFlowController({
    reader: plainReader(address),
    store,
    preferences: new PreferencesManager(new Preferences(join(home, 'preferences.db'))),
    mediaDir,
    imageCacheDir: join(home, 'img'),
    quality: 'cd',
    isBackgroundExecution: false,
    initialPauseFacts: { freeDiskSpace: 1 },
    outOfStorageThresholdBytes: 0,
    maxAcceptableThermalState: 'severe',
    send,
    cacheAlbumImage: async () => {},
    log: () => {},
    // Tasks run directly. The options are spread after this, so a test can replace any of these
    // defaults.
    runTask: task => task(),
    ...options,
  })
}

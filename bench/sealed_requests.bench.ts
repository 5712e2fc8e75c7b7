/*
 * Measures what sealing adds to a request by sending the same question to a local server over two
 * paths. One caller goes through the app's transport and gets a sealed answer, the other uses a
 * bare HTTP client and gets the same answer in the clear. Both parse the JSON, so the results are
 * alike. The keys must exist before the server starts, since the answer is sealed for them in
 * advance.
 */
import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { Client } from 'undici'
import { newBoxKeys, seal } from '#common/boxes.ts'
import { HttpClientOwner } from '#src/connectivity/http/http_clients.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { TarnHttpCloud } from '#src/connectivity/network/wire/cloud_signing.ts'
import { TarnTransport } from '#src/connectivity/network/wire/tarn_transport.ts'
import { Credentials } from '#src/connectivity/session/session_records.ts'
import type { Benchmark } from './benchmark.ts'

const rounds = 60
const requestsPerRound = 100

const ask = Buffer.from(JSON.stringify({ albumId: 'a7', profileId: 'ada', browseSettings: {} }))
/** Part of a library's albums, as lists ask for them. */
const albums = Array.from({ length: 200 }, (_, index) => ({
  albumId: `album-${index}`,
  title: `Album ${index}`,
  artist: 'Somebody',
  imageUri: `api:images/album/${index}/__TARN_IMAGE_SIZE__`,
  releaseDate: '1959-08-17',
}))
const answer = Buffer.from(JSON.stringify({ albums }))

/** A server in a thread of its own that sends the same answer each time, in the clear or sealed. */
async function startServer(sealed: Uint8Array): Promise<{ url: string; stop: () => void }> {
  // Runs as a script given as text, hence require instead of import. The request body is drained
  // unread, so the server spends no time on opening it. Port 0 lets the system choose a free port.
  const code = `
    const { parentPort, workerData } = require('node:worker_threads')
    require('node:http').createServer((request, response) => {
      request.resume().on('end', () => {
        const body = request.url === '/sealed' ? workerData.sealed : workerData.plain
        response.writeHead(200, {
          'content-type': 'application/json', 'content-length': body.length, 'x-tarnmobile-keypair-id': 'k',
        }).end(body)
      })
    }).listen(0, '127.0.0.1', function () { parentPort.postMessage(this.address().port) })`
  const worker = new Worker(code, { eval: true, execArgv: [], workerData: { sealed, plain: answer } })
  // The port is posted once the server listens, so no caller can come too early.
  const [port] = await once(worker, 'message')
  return { url: `http://127.0.0.1:${port}`, stop: () => void worker.terminate() }
}

function sealedCaller(url: string, keys: ReturnType<typeof newBoxKeys>): () => Promise<unknown> {
  const publicKey = keys.publicKey.toString('hex')
  const validity = { validFrom: '', validTo: '' }
  // One pair serves both directions. The private key must belong to the public key with which the
  // answer was sealed, and the id 'k' must be the same here, in the credentials and in the
  // server's response header.
  const keypair = {
    keypairId: 'k',
    transmitKey: { publicKey, ...validity },
    receiveKey: { publicKey, privateKey: keys.secretKey.toString('hex'), ...validity },
  }
  const owner = new HttpClientOwner()
  const transport = new TarnTransport({
    owner,
    cloud: new TarnHttpCloud(),
    keypairOf: () => keypair,
    mobileService: url,
  })
  const credentials = new Credentials('token', 1, { serverId: 'core', keypairId: 'k', validTo: 0 })
  const spec = new RequestSpec({
    source: 'server',
    method: 'post',
    path: '/sealed',
    headers: { 'Content-Type': 'application/json' },
    body: ask,
  })
  // The controller is not kept, so this signal never aborts a request.
  const { signal } = new AbortController()
  return async () => {
    const { body } = await transport.send(spec, credentials, signal, `${url}/`, () => {})
    return JSON.parse(Buffer.from(body).toString())
  }
}

function plainCaller(url: string): () => Promise<unknown> {
  // One client for all calls, so that its connection is used again and connecting doesn't count
  // each time.
  const client = new Client(url)
  const request = {
    method: 'POST',
    path: '/plain',
    body: ask,
    headers: { 'content-type': 'application/json' },
  } as const
  return async () => (await client.request(request)).body.json()
}

async function timeOf(call: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  // One after the other: a call starts only when the answer before has been read and parsed.
  for (let count = 0; count < requestsPerRound; count++) await call()
  return performance.now() - start
}

async function sealedRequests(): Promise<{ ours: number; yardstick: number }> {
  const keys = newBoxKeys()
  // Sealed once, before any clock runs, so that sealing the answer is not part of the measured
  // time.
  const server = await startServer(seal(answer, keys.publicKey))
  const [sealedCall, plainCall] = [sealedCaller(server.url, keys), plainCaller(server.url)]
  // Infinity makes the first round the best one so far, whatever it takes.
  const times = { ours: Number.POSITIVE_INFINITY, yardstick: Number.POSITIVE_INFINITY }
  // The two sides take turns, so that a slow spell of the machine meets both. In all, each sends
  // 60 times 100, or 6,000 requests.
  for (let round = 0; round < rounds; round++) {
    times.yardstick = Math.min(times.yardstick, await timeOf(plainCall))
    times.ours = Math.min(times.ours, await timeOf(sealedCall))
  }
  server.stop()
  return times
}

export const benchmarks: Benchmark[] = [
  { name: 'sealed requests over one connection, against the same ones plain', limit: 3, run: sealedRequests },
]

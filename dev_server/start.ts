/*
 * Runs a whole development backend in one process: a cloud behind an http and an https listener,
 * and one more http listener for each music server in the settings. Startup has a fixed order:
 * keys are loaded or made, a certificate is issued from their authority, ports are opened, and the
 * resulting addresses go into the cloud, the music servers' entries and the phone's environment.
 * All request listeners share one `Switches`, so a fault set through the returned object can reach
 * either half. The same `close` ends a running server and tidies up after a failed start.
 */
import { createServer as createHttpServer, type RequestListener as Handle, type Server } from 'node:http'
import { createServer as createHttpsServer } from 'node:https'
import type { AddressInfo, Socket } from 'node:net'
import { z } from 'zod'
import { createAuthority, createServerCertificate, isValid } from './authority.ts'
import { Cloud } from './cloud/cloud.ts'
import { cloudRoutes } from './cloud/routes.ts'
import { controlRoutes } from './control.ts'
import { type Arrival, RequestListener } from './http/listener.ts'
import { type Switch, Switches } from './http/switches.ts'
import { MusicServer } from './music_server/music_server.ts'
import { musicServerRoutes } from './music_server/routes.ts'
import {
  createKeys,
  defaultSettings,
  type Keys,
  keysSchema,
  type PhoneEnvironment,
  phoneEnvironment,
  type Settings,
} from './settings.ts'
import { Stored } from './stored.ts'

export interface DevServer {
  /** What the phone's environment file must say to find this server; the build's own facts are not among it. */
  environment: PhoneEnvironment
  cloud: Cloud
  /** The first music server; all of them are in `cloud.musicServers`. */
  musicServer: MusicServer
  /** Changes what a path of either half answers, until the function that it returns is called. */
  switch(entry: Switch): () => void
  clearSwitches(): void
  /** The latest requests to the cloud and to the music servers, with their bodies in the clear. */
  arrivals: { cloud: Arrival[]; musicServer: Arrival[] }
  close(): Promise<void>
}

/**
 * Resolves to the port actually taken, which the caller can't know beforehand when it asks for 0.
 * The error handler goes once listening has begun, because a later error could no longer reject
 * the settled promise and would vanish.
 */
function listen(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', () => {
      server.off('error', reject)
      resolve((server.address() as AddressInfo).port)
    })
  })
}

/** Starts the maker's cloud and the music servers. Any number of them can run in one process. */
export async function startDevServer(changes: Partial<Settings> = {}): Promise<DevServer> {
  // The merge is shallow: a list of accounts or music servers in `changes` replaces the default
  // list whole.
  const settings = { ...defaultSettings, ...changes }
  const storedKeys = new Stored<{ keys?: Keys }>(
    settings.folder,
    'keys',
    z.object({ keys: keysSchema.optional() }),
    () => ({}),
  )
  const keys = storedKeys.value.keys ?? (await createKeys())
  // Only the authority is renewed here; the other keys stay, so what was signed or sealed with
  // them still fits.
  if (!isValid(keys.authority)) keys.authority = await createAuthority()
  storedKeys.value.keys = keys
  // `flush` writes only while a change is pending, so `changed` has to come first.
  storedKeys.changed()
  storedKeys.flush()

  const cloud = new Cloud(settings, keys)
  const switches = new Switches()
  const cloudListener = new RequestListener([...cloudRoutes, ...controlRoutes(switches)], cloud, switches)
  const certificate = await createServerCertificate(keys.authority)
  const servers: Server[] = []
  /** Of all kinds: a server doesn't count those that still agree on their keys among its own. */
  const connections = new Set<Socket>()
  const open = async (server: Server, port: number) => {
    // Registered before it listens, so that `close` also covers a server whose port turns out to
    // be taken.
    servers.push(server)
    server.on('connection', socket => {
      connections.add(socket)
      socket.once('close', () => connections.delete(socket))
    })
    return listen(server, port)
  }
  // With port 8000, http gets 8000, https 8001 and the music servers 8002, 8003 and so on; with 0,
  // each listener gets its own free port.
  const portAfter = (steps: number) => (settings.port === 0 ? 0 : settings.port + steps)

  const close = async () => {
    cloud.support.sockets.close()
    for (const client of cloud.support.sockets.clients) client.terminate()
    // `server.close` calls back only when its connections have ended, so they are destroyed before
    // the wait. A server that never listened calls back with an error, which merely resolves the
    // promise.
    const areClosed = servers.map(server => new Promise(resolve => server.close(resolve)))
    for (const connection of connections) connection.destroy()
    await Promise.all(areClosed)
    cloud.flush()
    for (const server of cloud.musicServers) server.flush()
  }

  try {
    const http = createHttpServer(cloudListener.handle as Handle)
    const https = createHttpsServer(
      { cert: certificate.certificate, key: certificate.privateKey },
      cloudListener.handle as Handle,
    )
    for (const server of [http, https]) {
      server.on('upgrade', (request, socket, head) => {
        // Node leaves an upgraded socket to this handler, so any other path must be ended here.
        // The comparison is exact: `/push?x=1` is turned away too.
        if (request.url !== '/push') return socket.destroy()
        const { sockets } = cloud.support
        sockets.handleUpgrade(request, socket, head, client => sockets.emit('connection', client, request))
      })
    }
    const addresses = {
      http: `http://127.0.0.1:${await open(http, portAfter(0))}`,
      https: `https://127.0.0.1:${await open(https, portAfter(1))}`,
      endpoints: [] as string[],
    }
    const arrivals = { cloud: cloudListener.arrivals, musicServer: [] as Arrival[] }
    for (const [index, facts] of settings.musicServers.entries()) {
      const musicServer = new MusicServer(facts, cloud, settings.folder)
      const listener = new RequestListener(musicServerRoutes, musicServer, switches, arrivals.musicServer)
      // `isAway` is read at each request, so a test can change it while the server runs. The
      // caller then sees a broken connection, not an error status.
      const handle: Handle = (request, response) =>
        musicServer.isAway ? void request.socket.destroy() : void listener.handle(request, response)
      const port = await open(createHttpServer(handle), portAfter(2 + index))
      const endpoint = `http://127.0.0.1:${port}/`
      musicServer.entry.endpoints = [endpoint]
      musicServer.entry.localEndpoints = [endpoint]
      musicServer.entry.tarnLumoLink = {
        endpointId: musicServer.linkEndpointId,
        relayUrl: `${addresses.https}/link-relay/`,
        protocol: 1,
      }
      // Both lists grow together, so `endpoints[i]` belongs to `cloud.musicServers[i]`.
      addresses.endpoints.push(endpoint)
      cloud.musicServers.push(musicServer)
    }
    cloud.addresses = addresses
    const [musicServer] = cloud.musicServers
    if (!musicServer) throw new Error('The settings name no music server')
    return {
      environment: phoneEnvironment(addresses, keys, settings.secure),
      cloud,
      musicServer,
      switch: entry => switches.set(entry),
      clearSwitches: () => switches.clear(),
      arrivals,
      close,
    }
  } catch (error) {
    await close()
    throw error
  }
}

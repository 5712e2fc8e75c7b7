import { z } from 'zod'
import { json, Refusal } from '../http/answers.ts'
import { openTo } from './guards.ts'

/** Which servers an account has, and how to reach them. */
export const discoveryRoutes = [
  openTo.sessions.get('/2/lumo/discover', ({ home }) =>
    json({ cores: home.musicServers.filter(({ listed }) => listed).map(server => server.discoveryEntry()) }),
  ),
  openTo.sessions.post(
    '/2/lumo/tarn-lumo-link-relay-pass',
    z.object({ endpointId: z.string() }),
    ({ home, body: { endpointId } }) => {
      if (!/^[0-9a-f]{64}$/.test(endpointId)) throw new Refusal(400, 'The endpoint id is not well formed')
      const server = home.musicServers.find(({ entry }) => entry.tarnLumoLink?.endpointId === endpointId)
      if (!server) throw new Refusal(403, 'No server of this account has the endpoint')
      return json({ tarnLumoLink: { relayPass: `pass-of-${endpointId.slice(0, 12)}` } })
    },
  ),
]

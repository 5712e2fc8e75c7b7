import { createHmac } from 'node:crypto'
import { z } from 'zod'
import { json, missing, Refusal } from '../http/answers.ts'
import type { Cloud } from './cloud.ts'
import { openTo } from './guards.ts'

const endpointId = z.string().regex(/^[0-9a-f]{64}$/)

/** Admits the phone with this endpoint id to the relay. */
const passOf = (cloud: Cloud, phone: string) =>
  cloud.secrets.note(createHmac('sha256', cloud.keys.keypairSender.privateKey).update(phone).digest('hex'))

/** The remote link, over which phones find the music servers from afar. Only phones with a pass are let in. */
export const linkRelayRoutes = [
  openTo.sessions.post('/2/lumo/tarn-lumo-link-relay-pass', z.object({ endpointId }), ({ home, body }) =>
    json({ tarnLumoLink: { relayPass: passOf(home, body.endpointId) } }),
  ),
  openTo.anybody.get('/link-relay/address', ({ request }) => json({ address: request.from })),
  openTo.anybody.post(
    '/link-relay/connections',
    z.object({ endpointId, pass: z.string().nullable(), coreEndpointId: endpointId }),
    ({ home, body }) => {
      if (body.pass !== passOf(home, body.endpointId)) throw new Refusal(403, 'The pass is not right')
      const server = home.musicServers.find(({ linkEndpointId }) => linkEndpointId === body.coreEndpointId)
      if (!server || server.isAway) throw missing('such endpoint')
      const addresses = server.entry.localEndpoints.map(endpoint => {
        const { hostname, port } = new URL(endpoint)
        return { host: hostname, port: Number(port) }
      })
      return json({ addresses })
    },
  ),
]

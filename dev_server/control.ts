import { z } from 'zod'
import type { Cloud } from './cloud/cloud.ts'
import { json, nothing, Refusal } from './http/answers.ts'
import { routesBehind } from './http/routes.ts'
import { type Switches, switchSchema } from './http/switches.ts'
import { PacketTrouble } from './music_server/packets.ts'

/** Programs on this machine. Any page that is open in a browser here could ask too, but only with its origin. */
const programs = routesBehind<Cloud>(({ headers, body }) => {
  if (headers['origin'] !== undefined) throw new Refusal(403, 'This is not for web pages')
  return { body }
})

/** The control address: tests that run in another process set and clear the switches here. */
export const controlRoutes = (switches: Switches) => [
  programs.get('/control/switches', () => json(switches.list)),
  programs.post('/control/switches', switchSchema, ({ body }) => {
    switches.set(body)
    return nothing(204)
  }),
  programs.delete('/control/switches', () => {
    switches.clear()
    return nothing(204)
  }),
  programs.post(
    '/control/servers/:coreId',
    z.object({
      listed: z.boolean().optional(),
      entry: z.looseObject({}).optional(),
      packetTrouble: PacketTrouble.optional(),
    }),
    ({ home, params, body }) => {
      const server = home.musicServers.find(({ coreId }) => coreId === params.coreId)
      if (!server) return json({ error: 'There is no server of this id' }, 404)
      server.listed = body.listed ?? server.listed
      Object.assign(server.entry, body.entry)
      server.packetTrouble = body.packetTrouble ?? server.packetTrouble
      return nothing(204)
    },
  ),
]

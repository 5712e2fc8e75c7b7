import { z } from 'zod'
import { openTo } from './cloud/guards.ts'
import { json, nothing } from './http/answers.ts'
import { type Switches, switchSchema } from './http/switches.ts'
import { PacketTrouble } from './music_server/packets.ts'

/** The control address: tests that run in another process set and clear the switches here. */
export const controlRoutes = (switches: Switches) => [
  openTo.anybody.get('/control/switches', () => json(switches.list)),
  openTo.anybody.post('/control/switches', switchSchema, ({ body }) => {
    switches.set(body)
    return nothing(204)
  }),
  openTo.anybody.delete('/control/switches', () => {
    switches.clear()
    return nothing(204)
  }),
  openTo.anybody.post(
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

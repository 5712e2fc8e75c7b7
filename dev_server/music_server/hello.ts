/*
 * Lets a phone make sure that it talks to the server with the id it expects, and set off that
 * server's update.
 */
import { z } from 'zod'
import { json, missing, nothing } from '../http/answers.ts'
import { openTo } from './guards.ts'

export const helloRoutes = [
  openTo.phones.post('/hello', z.object({ coreId: z.string() }), ({ home, body }) => {
    if (body.coreId !== home.coreId) throw missing('server of this id here')
    return json({ coreId: home.coreId, name: home.entry.name })
  }),
  openTo.phones.get('/coreupdate', ({ home }) => {
    home.update()
    return nothing(204)
  }),
]

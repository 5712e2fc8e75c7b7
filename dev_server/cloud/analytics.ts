import { z } from 'zod'
import { nothing } from '../http/answers.ts'
import { openTo } from './guards.ts'

const mostEvents = 10_000

const eventSchema = z.looseObject({
  type: z.string(),
  user_ids: z.unknown().optional(),
  properties: z.record(z.string(), z.unknown()).optional(),
})

/** The events that the application reported, newest last. */
export class Analytics {
  readonly events: z.infer<typeof eventSchema>[] = []
}

export const analyticsRoutes = [
  // Some events come without a signature, so that they can be sent before anybody has signed in.
  openTo.anybody.post('/1/events/push', z.looseObject({ events: z.array(eventSchema) }), ({ home, body }) => {
    const { events } = home.analytics
    events.push(...body.events)
    events.splice(0, Math.max(0, events.length - mostEvents))
    return nothing(204)
  }),
]

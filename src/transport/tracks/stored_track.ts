import * as z from 'zod'
import { orNone } from '#common/json_records.ts'
import { playActionAgents } from '#src/records/play_action_agent.ts'

const agentIndex = z.codec(
  z
    .int()
    .min(0)
    .max(playActionAgents.length - 1),
  z.enum(playActionAgents),
  { decode: index => playActionAgents[index]!, encode: agent => playActionAgents.indexOf(agent) },
)

/** A track of the queue as it is stored, without what the library knows of it. */
export const StoredTrack = z.object({
  id: z.string(),
  /** Whether it was heard. */
  'p?': z.boolean(),
  pid: z.string(),
  sid: orNone(z.string()),
  sot: z.string(),
  st: agentIndex,
  spi: orNone(z.string()),
})
export type StoredTrack = z.infer<typeof StoredTrack>

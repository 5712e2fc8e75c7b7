import * as z from 'zod'
import { orNone, renamed, snakeKeyed } from '#common/json_records.ts'

export const MQACapabilities = renamed({ none: 'none', fullDecoder: 'full_decoder', renderer: 'renderer' })
export type MQACapabilities = z.infer<typeof MQACapabilities>

/** What an output device does with MQA by itself, and whether to decode for it. */
export const MQASettings = snakeKeyed(
  z.object({ mqaCapabilities: orNone(MQACapabilities), enableMqaDecoder: orNone(z.boolean()) }),
)
export type MQASettings = z.infer<typeof MQASettings>

/** Unless the user says otherwise, it is decoded for devices that can do something with it. */
export const mqaWithDefaults = ({
  mqaCapabilities = 'none',
  enableMqaDecoder = mqaCapabilities !== 'none',
}: MQASettings) => ({ mqaCapabilities, enableMqaDecoder })

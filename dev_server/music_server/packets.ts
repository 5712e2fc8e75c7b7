import { Readable } from 'node:stream'
import { z } from 'zod'
import { delay } from '#common/clock.ts'
import { type Answer, bytes } from '../http/answers.ts'

/** What is wrong with the packets of downloads. That they break off or stall is a switch, as for every answer. */
export const PacketTrouble = z.object({
  /** Those with sound claim to be so many bytes longer. */
  lengthBy: z.int().optional(),
  /** One of a type that nobody knows comes before the last. */
  unknownType: z.boolean().optional(),
  /** The last one, which says that all has come, is missing. */
  withoutEnd: z.boolean().optional(),
  contentType: z.string().optional(),
  bytesPerSecond: z.int().positive().optional(),
})
export type PacketTrouble = z.infer<typeof PacketTrouble>

function packet(type: string, payload: Uint8Array, lengthBy = 0): Uint8Array[] {
  const head = Buffer.alloc(8)
  head.write(type, 'latin1')
  head.writeUInt32BE(Math.max(0, payload.length + lengthBy), 4)
  return [head, payload]
}

/** A download: packets of a type, a length and a payload, so that facts about the file can travel within it. */
export function packets(file: Uint8Array, facts: unknown, trouble: PacketTrouble): Answer {
  const { bytesPerSecond, contentType = 'tarn/etdp', lengthBy, unknownType, withoutEnd } = trouble
  const parts = packet('meta', Buffer.from(JSON.stringify(facts), 'latin1'))
  const nothing = new Uint8Array()
  for (let at = 0; at < file.length; at += 65536)
    parts.push(...packet('data', file.subarray(at, at + 65536), lengthBy))
  if (unknownType) parts.push(...packet('what', nothing))
  if (!withoutEnd) parts.push(...packet('end ', nothing))
  const content = Buffer.concat(parts)
  if (bytesPerSecond === undefined) return bytes(contentType, content)
  return {
    status: 200,
    headers: { 'content-type': contentType },
    body: { kind: 'stream', stream: Readable.from(slowly(content, bytesPerSecond)) },
  }
}

async function* slowly(content: Uint8Array, bytesPerSecond: number): AsyncGenerator<Uint8Array> {
  const piece = Math.ceil(bytesPerSecond / 10)
  for (let at = 0; at < content.length; at += piece) {
    yield content.subarray(at, at + piece)
    await delay(100)
  }
}

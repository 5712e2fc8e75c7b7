/*
 * Checks the engine's positional lists against zod schemas and turns them into typed values. A
 * decoder parses the list, drops the registration number in front and gives the rest as a record
 * or as one value. A list of another length, or with an element of another type, makes `parse`
 * throw, so no half-read message reaches a caller.
 */
import * as z from 'zod'
import { ObfuscationHelper } from '#platform/playback_engine/obfuscation_helper.ts'
import { type PauseStatus, type PlaybackFailure, pauseStatuses, type VolumeState } from './engine_types.ts'
import { PlayFeedback } from './play_feedback.ts'
import { type PlayFeedbackType, playFeedbackTexts } from './play_feedback_type.ts'

/** A list from the engine; it begins with the number of the registration that it is for. */
export type EngineMessage = readonly unknown[]

/**
 * Broken UTF-8 throws here instead of turning into replacement characters, and a leading byte
 * order mark stays in the text.
 */
const utf8 = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })
const text = z
  .union([z.array(z.int().min(0).max(255)), z.instanceof(Uint8Array)])
  .transform(bytes => utf8.decode(Uint8Array.from(bytes)))

/** A position in a list of names. */
const member = <Name extends string>(names: readonly Name[]) =>
  z
    .int()
    .min(0)
    .max(names.length - 1)
    .transform(code => names[code] as Name)

const id = z.int()
const feedback = z.tuple([
  id,
  member(Object.keys(playFeedbackTexts) as PlayFeedbackType[]),
  z.boolean(),
  z.int(),
  text,
  text,
  text,
  z.int(),
])
/**
 * The second number picks the name by position: `[3, 1]` decodes to 'Unpause', and `[3, 2]` fails
 * the range check.
 */
const pauseAnswer = z.tuple([id, member(pauseStatuses)])
const seekAnswer = z.tuple([id, z.boolean()])
const failure = z.tuple([id, text, text, z.int()])
const textMessage = z.tuple([id, text])
const volume = z.tuple([
  id,
  z.int(),
  z.number(),
  z.number(),
  z.number(),
  z.boolean(),
  z.number(),
  z.number(),
  z.number(),
])

export function decodePlayFeedback(message: EngineMessage): PlayFeedback {
  const [, type, isLastMessage, ms, key, value, reason, requestId] = feedback.parse(message)
  return new PlayFeedback({
    type,
    isLastMessage,
    ms,
    key,
    value: key === 'signal_path' ? ObfuscationHelper.deobfuscate(value) : value,
    reason,
    id: requestId,
  })
}

export const decodePauseStatus = (message: EngineMessage): PauseStatus => pauseAnswer.parse(message)[1]

export const decodeSeekAnswer = (message: EngineMessage): boolean => seekAnswer.parse(message)[1]

export function decodePlaybackFailure(message: EngineMessage): PlaybackFailure {
  const [, url, debugInfo, requestId] = failure.parse(message)
  return { url, debugInfo, requestId }
}

export const decodeText = (message: EngineMessage): string => textMessage.parse(message)[1]

/** None when the engine could not say. */
export function decodeVolumeState(message: EngineMessage): VolumeState | undefined {
  // This has to come before the parse: a list as short as `[7, -1]` gives none here, while the
  // schema would throw on it.
  if (typeof message[1] === 'number' && message[1] < 0) return undefined
  const [, , rangeMin, rangeMax, level, muted] = volume.parse(message)
  return { rangeMin, rangeMax, level, muted }
}

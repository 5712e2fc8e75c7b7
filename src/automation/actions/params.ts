/*
 * Turns an action's parameters, which arrive as strings, into numbers within their limits, and
 * answers anything else with a bad request. `coordinateIn` expects its parameter to be present, so
 * `requireParams` has to run before it.
 */
import { badRequest } from '../server/route.ts'
import type { ActionParams, DrellLumoActionRequest } from './action_request.ts'

/** None for what isn't a decimal number. */
function numberFrom(text: string): number | undefined {
  // Stricter than `Number`, which would also read '0x10' as 16. '1e999' fits the pattern but comes
  // out infinite, hence the second check.
  const isNumber = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(text)
  return isNumber && Number.isFinite(Number(text)) ? Number(text) : undefined
}

export function requireParams(
  { type, params }: DrellLumoActionRequest,
  required: readonly string[],
  optional: readonly string[] = [],
): void {
  const accepted = [...required, ...optional]
  const isComplete = required.every(name => name in params)
  // Unknown names are refused too, so a misspelt optional one doesn't go unnoticed.
  if (isComplete && Object.keys(params).every(name => accepted.includes(name))) return
  throw badRequest(`${type} requires ${required.join(', ')} and accepts only ${accepted.join(', ')}`)
}

/** How far it is across something, where that is said. */
export function fractionIn(params: ActionParams, name: string): number | undefined {
  const text = params[name]
  if (text === undefined) return undefined
  const fraction = numberFrom(text)
  if (fraction !== undefined && fraction >= 0 && fraction <= 1) return fraction
  throw badRequest(`${name} must be a fraction between 0 and 1`)
}

/** A way in pixels, to either side. */
export function wayIn(params: ActionParams, name: string): number {
  const way = numberFrom(params[name]!)
  if (way !== undefined) return way
  throw badRequest(`${name} must be a number of points`)
}

/** A place on the screen, which reaches so far in this direction; in pixels, or as a part of it: "50%". */
export function coordinateIn(params: ActionParams, name: string, extent: number): number {
  const text = params[name]!
  const number = numberFrom(text.replace(/%$/, ''))
  // '50%' of 390 is 195, while '50' stays 50. Both ends count as inside.
  const value = number !== undefined && text.endsWith('%') ? (number / 100) * extent : number
  if (value !== undefined && value >= 0 && value <= extent) return value
  throw badRequest(`${name} must be points or a percentage inside the screen`)
}

export function durationIn({ duration_ms: text = '250' }: ActionParams): number {
  // Digits only: '1e3' and '250.0' are refused, although `Number` reads both as whole numbers.
  if (/^\d+$/.test(text) && Number(text) >= 1 && Number(text) <= 10_000) return Number(text)
  throw badRequest('duration_ms must be a whole number from 1 to 10000')
}

export function pixelsIn({ pixels = '' }: ActionParams): number {
  const number = numberFrom(pixels)
  // No sign is accepted here, because the caller applies the one of the direction.
  if (number !== undefined && number > 0) return number
  throw badRequest('jump pixels must be a positive number')
}

import { inLatinDigits } from '#common/latin_digits.ts'

/** What a field takes. A text that breaks a rule is refused, and the one before stays. */
export interface EditRules {
  /** Those of other scripts become Latin ones. */
  digitsOnly?: boolean
  /** The least number. Text shorter than this one's passes, so that the first digits of a larger one can be typed. */
  least?: number
  most?: number
}

function allows({ digitsOnly, least, most }: EditRules, text: string): boolean {
  if (text === '') return true
  if (digitsOnly && !/^\d+$/.test(text)) return false
  if (least === undefined && most === undefined) return true
  if (!/^[-+]?\d+$/.test(text)) return false
  const value = Number(text)
  if (most !== undefined && value > most) return false
  return least === undefined || text.length < String(least).length || value >= least
}

/** What a field has once this was typed; none where its rules refuse it. */
export function taken(rules: EditRules | undefined, text: string): string | undefined {
  const typed = rules?.digitsOnly ? inLatinDigits(text) : text
  return !rules || allows(rules, typed) ? typed : undefined
}

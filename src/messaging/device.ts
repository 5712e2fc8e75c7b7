import * as z from 'zod'
import type { Rule, SimpleRule } from '#src/records/message_records.ts'

/** This phone, as the messaging service knows it. */
export const Device = z.object({
  id: z.string(),
  /** Push messages to the phone are addressed to it. */
  token: z.string(),
  userId: z.string(),
  tarnPlatform: z.string(),
  tarnVersion: z.string(),
  tarnProduct: z.string(),
  language: z.string(),
})
export type Device = z.infer<typeof Device>

// Versions are compared as texts, too.
const operators: Record<SimpleRule['op'], (device: string, value: string) => boolean> = {
  '<': (device, value) => device < value,
  '<=': (device, value) => device <= value,
  '>': (device, value) => device > value,
  '>=': (device, value) => device >= value,
  '!=': (device, value) => device !== value,
  '==': (device, value) => device === value,
}

export const RuleChecker = {
  /** Whether a message with this rule is for the device. */
  checkRule(rule: Rule, device: Device): boolean {
    if ('field' in rule) return operators[rule.op](device[rule.field], rule.value)
    const holds = (part: Rule) => RuleChecker.checkRule(part, device)
    return rule.op === 'and' ? rule.rules.every(holds) : rule.rules.some(holds)
  },
}

/** As the maker's services know the phone. */
export const getDeviceIdFromAppInstallId = (appInstallId: string): string => `${appInstallId}_tarnLumo`

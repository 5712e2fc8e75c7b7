import * as z from 'zod'
import { orNone } from '#common/json_records.ts'

export const MessageType = z.enum(['inbox', 'hero'])
export type MessageType = z.infer<typeof MessageType>

export const MessageStatus = z.enum(['delivered', 'seen', 'engaged'])
export type MessageStatus = z.infer<typeof MessageStatus>

/** What a message shows. */
export const Template = z.object({
  title: z.string(),
  body: z.string(),
  /** The call to action's label, and the address that it opens. */
  ctaText: orNone(z.string()),
  ctaUrl: orNone(z.string()),
})
export type Template = z.infer<typeof Template>

export const SimpleRule = z.object({
  op: z.enum(['<', '<=', '>', '>=', '!=', '==']),
  field: z.enum(['tarnPlatform', 'tarnProduct', 'tarnVersion']),
  value: z.string(),
})
export type SimpleRule = z.infer<typeof SimpleRule>

export interface CombinedRule {
  op: 'and' | 'or'
  rules: Rule[]
}

/** On which devices a message shows. */
export type Rule = SimpleRule | CombinedRule

export const CombinedRule: z.ZodType<CombinedRule> = z.object({
  op: z.codec(z.unknown().optional(), z.enum(['and', 'or']), {
    decode: op => (op === 'and' ? 'and' : 'or'),
    encode: op => op,
  }),
  get rules() {
    return z.array(Rule)
  },
})

const hasValue = (rule: unknown) => ((rule as { value?: unknown } | null)?.value ?? undefined) !== undefined

/** An object with a value is a simple rule, any other a combined one. */
export const Rule: z.ZodType<Rule> = z.lazy(() =>
  z.codec(z.unknown(), z.unknown(), {
    decode: json => (hasValue(json) ? SimpleRule : CombinedRule).parse(json),
    encode: rule => z.encode(hasValue(rule) ? SimpleRule : CombinedRule, rule as never),
  }),
) as never

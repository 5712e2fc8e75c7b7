/*
 * Checks how `RuleChecker` matches rules against a phone, each rule first parsed as it would be in
 * a message.
 */
import { expect, test } from 'vitest'
import { Rule } from '#src/records/message_records.ts'
import { type Device, RuleChecker } from './device.ts'

const phone = { tarnPlatform: 'android', tarnProduct: 'TarnLumo', tarnVersion: '1.9' } as Device
const version = (op: string, value: string) => ({ op, field: 'tarnVersion', value })
const android = { op: '==', field: 'tarnPlatform', value: 'android' }

// Texts are compared character by character: '1.9' is greater than '1.10', as '9' sorts after '1'.
// An empty 'and' holds, an empty 'or' doesn't.
test.each([
  [version('>=', '1.10'), true],
  [version('<', '1.10'), false],
  [version('!=', '1.9'), false],
  [{ op: 'and', rules: [android, version('>', '1.8')] }, true],
  [{ op: 'and', rules: [] }, true],
  [{ op: 'any other word', rules: [version('<=', '1.8'), android] }, true],
  [{ op: 'or', rules: [] }, false],
  [{ rules: [version('<=', '1.8'), android] }, true],
])('a message with the rule %j: %s', (rule, expected) => {
  expect(RuleChecker.checkRule(Rule.parse(rule), phone)).toBe(expected)
})

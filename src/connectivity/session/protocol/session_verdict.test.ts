import { expect, test } from 'vitest'
import { checkSessionRevoked } from './session_verdict.ts'

const account = { token: 't' } as Parameters<typeof checkSessionRevoked>[1]

test.each([
  ['Unauthorized', 'Unauthorized', 'revoked'],
  ['Unauthorized', 'Success', 'tokenUsable'],
  ['Success', 'Unauthorized', 'tokenUsable'],
  ['Unauthorized', '', 'unavailable'],
  ['Busy', 'Unauthorized', 'unavailable'],
  [undefined, 'Success', 'tokenUsable'],
  ['Unauthorized', undefined, 'unavailable'],
])('a login token that is %s to one service and %s to the other', async (userInfo, authLumo, verdict) => {
  const answering = (status: string | undefined) => async () => {
    if (status === undefined) throw new Error('no answer')
    return { status, user: undefined }
  }
  const accountServer = { userInfo: answering(userInfo), authLumo: answering(authLumo) }
  expect(await checkSessionRevoked(accountServer, account)).toBe(verdict)
  expect(await checkSessionRevoked(accountServer, undefined)).toBe('unavailable')
})

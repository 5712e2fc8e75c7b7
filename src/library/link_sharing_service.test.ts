/*
 * Checks that asking twice for the same album gives two links that share their address but differ
 * in `linkId`.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { LinkSharingService } from './link_sharing_service.ts'

// The service throws if this value is missing when a link is made.
givenTestApp({ LINK_SHARING_BASE_URL: 'https://share.test/' })

test('each shared link is another one', async () => {
  const service = new LinkSharingService()
  const links = [1, 2].map(() => service.getShareableLink({ objectType: 'album', objectId: '47:1' }))
  const [first, second] = await Promise.all(links)
  expect(first).toMatch(/^https:\/\/share\.test\/album\/47:1\?linkId=[0-9a-f-]{36}$/)
  expect(second).not.toBe(first)
})

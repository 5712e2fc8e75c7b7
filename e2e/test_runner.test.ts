import { loadImage } from '@napi-rs/canvas'
import { beforeEach, expect, test } from 'vitest'
import { PhoneVisit, patience } from './phone_visit.ts'

// A program that knows nothing of the phone but where it listens, and its token.
const visit = new PhoneVisit()
const headers = { authorization: 'Bearer a token' }

beforeEach(() => {
  Object.assign(visit.server.environment, {
    DRELL_LUMO_ENABLED: 'true',
    DRELL_LUMO_TOKEN: 'a token',
    DRELL_LUMO_PORT: '0',
    DRELL_LUMO_BIND: 'loopback',
    DRELL_LUMO_FAKE_NETWORK: 'true',
  })
  visit.server.cloud.bits.values.set('tarnmobile.dev_modal.enabled', true)
})

function send(method: string, path: string, body?: object): Promise<Response> {
  const [, address] = /Test runners find the application at (\S+)/.exec(visit.phone.output) ?? []
  return fetch(`${address}${path}`, { method, headers, body: body ? JSON.stringify(body) : null })
}

test('it follows the screen, and takes the phone off the net', async () => {
  await visit.arrive()
  const isOnline = () => visit.phone.run(({ connectivity }) => connectivity.isOnline)
  await expect.poll(isOnline, patience).toBe(true)

  const { body } = await send('GET', '/stream')
  await send('POST', '/capture/start')
  let events = ''
  for await (const chunk of body!.pipeThrough(new TextDecoderStream())) {
    events += chunk
    if (/event: frame\n.*\n\n/.test(events)) break
  }
  const [, frame] = /event: frame\ndata: (.*)/.exec(events)!
  const { width, height, jpeg } = JSON.parse(frame!)
  const picture = await loadImage(Buffer.from(jpeg, 'base64'))
  expect([width, height, picture.width, picture.height]).toEqual([370, 800, 370, 800])

  await send('POST', '/network', { type: 'none' })
  await expect.poll(isOnline, patience).toBe(false)
})

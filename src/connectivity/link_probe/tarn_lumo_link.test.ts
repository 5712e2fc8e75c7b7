import { afterEach, describe, expect, test } from 'vitest'
import { type LinkAnswer, loadRemoteLink, setRemoteLink } from '#platform/remote_link/remote_link.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { type ProbeSettings, TarnLumoLink } from './tarn_lumo_link.ts'

const cloud = givenRealCloud()
afterEach(() => setRemoteLink('usual'))

const relayUrl = () => `${cloud.server.cloud.addresses.https}/link-relay/`
const connections = '/link-relay/connections'

function settingsWith(fields: Partial<ProbeSettings> = {}): ProbeSettings {
  return {
    secretKey: 'secret',
    coreEndpointId: cloud.server.musicServer.linkEndpointId,
    tarnLumoLinkRelayUrl: relayUrl(),
    tarnLumoLinkRelayPass: undefined,
    speedTest: false,
    deadline: 25_000,
    ...fields,
  }
}

describe('with the library', () => {
  test("the phone's public address has a port", async () => {
    expect(await TarnLumoLink.findPublicAddress(relayUrl())).toEqual({
      publicV4: expect.stringMatching(/^127\.0\.0\.1:\d+$/),
      publicV6: undefined,
    })
    await expect(TarnLumoLink.findPublicAddress('https://127.0.0.1:1/')).rejects.toMatchObject({
      name: 'TarnLumoLinkException',
      code: 'failed',
    })
  })

  test('a probe ends with what stopped it', async () => {
    const run = (fields?: Partial<ProbeSettings>, signal = new AbortController().signal) =>
      TarnLumoLink.probe(settingsWith(fields), signal)
    expect(await run()).toMatchObject({
      outcome: 'failed',
      failure: { kind: 'tarn_lumo_link_relay_refused' },
    })
    cloud.server.switch({ path: connections, fault: { kind: 'silence' } })
    expect(await run({ deadline: 50 })).toMatchObject({ outcome: 'incomplete', incomplete: 'deadline' })
    const end = new AbortController()
    const probe = run({}, end.signal)
    await expect.poll(() => cloud.server.arrivals.cloud.at(-1)?.path).toBe(connections)
    end.abort()
    expect(await probe).toMatchObject({ outcome: 'incomplete', incomplete: 'cancelled' })
  })
})

describe('with another library', () => {
  const givenLibrary = (answer: LinkAnswer, version = '0.3.1') =>
    setRemoteLink(
      Object.assign(Object.create(loadRemoteLink()), { version: () => version, newKey: () => answer }),
    )

  test.each<[LinkAnswer, string]>([
    [{ code: 0 }, 'TarnLumoLinkException(failed): tarn-lumo-link gave the code 0 and wrote no text'],
    [{ code: 5 }, 'TarnLumoLinkException(panic): tarn-lumo-link gave the code 5 and wrote no text'],
    [{ code: 2, text: '{"message":"no socket"}' }, 'TarnLumoLinkException(failed): no socket'],
    [{ code: 1, text: '{"message":3}' }, 'TarnLumoLinkException(invalidArgument): {"message":3}'],
    [{ code: 2, text: 'no socket' }, 'TarnLumoLinkException(failed): no socket'],
    [{ code: 7, text: 'odd' }, 'Error: tarn-lumo-link gave the unknown code 7'],
    [{ code: 0, text: '{"secret_key":"s"}' }, 'FormatError: the JSON object has no endpoint_id'],
  ])('%j fails', (answer, failure) => {
    givenLibrary(answer)
    expect(() => TarnLumoLink.createDeviceKey()).toThrow(
      expect.toSatisfy(error => String(error) === failure) as unknown as Error,
    )
  })

  test('of another version, or without one, nothing is asked', async () => {
    givenLibrary({ code: 0, text: '{"secret_key":"s","endpoint_id":"e"}' }, '0.4.0')
    expect(() => TarnLumoLink.createDeviceKey()).toThrow(
      'has the version 0.4.0, and this binding needs 0.3.1',
    )
    await expect(TarnLumoLink.probe(settingsWith(), AbortSignal.abort())).rejects.toThrow('0.4.0')
    setRemoteLink(undefined)
    expect(() => TarnLumoLink.createDeviceKey()).toThrow('cannot find or load its native library')
  })
})

/*
 * Tries the picture component and its cache lookup against a cache in a temporary directory, with
 * a mounted screen in the page's place. The first tests ask only which keys a lookup gives. The
 * later ones fire `onLoad` and `onError` by hand and emit connectivity states, then check which
 * source is shown. They share the cache singleton, the served names and the copies put there at
 * the start, so their order counts: one removes a copy that an earlier one looks up.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { StateHolder } from '#common/state_holder.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import type { Core } from '#src/core/core.ts'
import { UriImageCacheManager } from '#src/library/images/uri_image_cache_manager.ts'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { mount } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { endpointUnknownStatus, servedImages } from './served_images.ts'
import { UriImage, type UriImageProps } from './uri_image.tsx'
import { keyInMemory, UriImageUtils } from './uri_image_utils.ts'

const spec = 'api:art/__TARN_IMAGE_SIZE_ASPECT__'
/**
 * Filled in, this is `api:art/1by1_256`, kept under `home:api:art/1by1_256`.
 */
const wanted = { uri: spec, size: 256, aspectRatio: '1by1', scope: 'home' }

let home = ''
beforeAll(async () => {
  home = mkdtempSync(join(tmpdir(), 'lumo-'))
  process.env['LUMO_HOME'] = home
  for (const name of ['1by1_64', '1by1_128', '4by3_32', '4by3_512'])
    await UriImageCacheManager.instance.putFile('', Buffer.from(name), { key: `home:api:art/${name}` })
})
afterAll(() => {
  UriImageCacheManager.instance.close()
  delete process.env['LUMO_HOME']
  rmSync(home, { recursive: true, force: true })
})

// The ratio is restricted in each of these, yet `tryHigherResImage` takes the 4by3 copy. `none`
// answers with the key of the wanted size, 1by1_256, which was never put there.
test.each([
  ['none', '1by1_256'],
  ['acceptsLowerResImage', '1by1_64'],
  ['forceLowerResImage', '1by1_64'],
  ['forceAnyResImage', '1by1_128'],
  ['prioritizeHighResImage', '1by1_128'],
  ['tryHigherResImage', '4by3_512'],
] as const)('%s finds %s among the copies on the phone', (type, name) => {
  expect(keyInMemory(wanted, type, true)).toBe(`home:api:art/${name}`)
  expect(keyInMemory({ ...wanted, scope: undefined }, type, true)).toBeUndefined()
})

test('copies in another ratio come last, and only where they do', () => {
  const search = { searchPredicate: (size: number) => size === 64 }
  const names = (restrictToRequestedAspectRatio: boolean) =>
    [...UriImageUtils.candidateImageCacheKeys(wanted, { ...search, restrictToRequestedAspectRatio })].map(
      key => key.slice('home:api:art/'.length),
    )
  expect(names(true)).toEqual(['1by1_64'])
  // The wanted ratio leads, then the size without a ratio, then a round of ratios. That round
  // doesn't leave out the wanted one, so 1by1_64 comes twice.
  expect(names(false)).toEqual(['1by1_64', '64', '1by1_64', '16by7_64', '4by3_64', '3by4_64'])
})

/** What the page is answered when it asks for an image. */
async function ask(source: string): Promise<number> {
  let status = 0
  // Just what `serve` touches: `writeHead` returns the response because `end` is chained to it,
  // and a missing `destroyed` counts as still open.
  const response = {
    writeHead: (code: number) => {
      status = code
      return response
    },
    end: () => response,
  }
  await servedImages.serve(
    source.replace('images/', ''),
    {} as IncomingMessage,
    response as unknown as ServerResponse,
  )
  return status
}

test('an image that failed is asked for again with each way to the server; one that came stays', async () => {
  const { state } = (await givenConnected()).controller
  const lastSeenAt = (lastSendTo?: string) => ({ ...state, connection: { ...state.connection, lastSendTo } })
  const facts = new StateHolder(lastSeenAt(undefined))
  const show = (props: Partial<UriImageProps> = {}) => (
    <Inherited of={connectivityKey} value={facts as ConnectivityCubit}>
      <UriImage
        uri="api:new/__TARN_IMAGE_SIZE__"
        core={{ connectivity: { cacheScope: 'home' } } as Core}
        errorContent={<Text>missing</Text>}
        style={{ width: 100, height: 100 }}
        {...props}
      />
    </Inherited>
  )
  const screen = mount(show())
  const image = () => screen.all(({ type }) => type === 'image')[0]
  const source = image()!.props.source as string
  expect(source).not.toContain('new')
  expect(await ask(source)).toBe(endpointUnknownStatus)
  await screen.fire(image()!, 'onError', { status: endpointUnknownStatus, reason: '' })
  expect([screen.text, image()]).toEqual(['missing', undefined])
  facts.emit(lastSeenAt('http://home/'))
  // The failure was noted for the former endpoint, so it no longer holds. The source is the same
  // string because its name is hashed from the cache key, not from the address.
  await expect.poll(() => image()?.props.source).toBe(source)
  await screen.fire(image()!, 'onError', { status: 502, reason: '' })
  expect(screen.text).toBe('missing')
  facts.emit(lastSeenAt(undefined))
  await expect.poll(() => image()?.props.source).toBe(source)
  await screen.fire(image()!, 'onError', { status: endpointUnknownStatus, reason: '' })
  facts.emit(lastSeenAt('http://home/'))
  await expect.poll(() => image()?.props.source).toBe(source)
  await screen.fire(image()!, 'onLoad', { width: 256, height: 256 })
  // This brings back the endpoint of the last failure, which a load doesn't clear, so the image
  // counts as missing again. What keeps it on the screen is the source remembered by `onLoad`.
  facts.emit(lastSeenAt(undefined))
  await settle()
  expect(image()?.props.source).toBe(source)

  // Where it comes again, nothing else stands in its place.
  const placeholder = <Text>disc</Text>
  // A new mount starts as loaded, because this source was noted as shown less than `keptFor`
  // seconds ago. `api:other` never was, so its placeholder stands.
  expect(mount(show({ placeholder })).text).toBe('')
  expect(mount(show({ placeholder, uri: 'api:other' })).text).toBe('disc')

  // Another size that can't be had leaves this one.
  const larger = show({ style: { width: 400, height: 400 } })
  // The same `uri` keeps the component and its state, while the larger box gives another size and
  // so another source. When that one fails, the one loaded before is still there to fall back on.
  screen.show(larger)
  expect(image()?.props.source).not.toBe(source)
  await screen.fire(image()!, 'onError', { status: endpointUnknownStatus, reason: '' })
  expect(image()?.props.source).toBe(source)
  screen.show(show({ uri: undefined }))
  expect(screen.text).toBe('missing')
  expect(await ask('images/guessed')).toBe(404)

  // What is kept of it and no picture at all is forgotten.
  const key = 'home:api:art/1by1_128'
  screen.show(show({ uri: spec, aspectRatio: '1by1', resCacheLookupType: 'tryHigherResImage' }))
  expect(UriImageCacheManager.instance.isInMemory(key)).toBe(true)
  // Status 200 means that an answer came but no picture could be read from it, so the copy is
  // removed. The removal isn't awaited by the component, hence the poll.
  await screen.fire(image()!, 'onError', { status: 200, reason: '' })
  await expect.poll(() => UriImageCacheManager.instance.isInMemory(key)).toBe(false)
})

test('an image that failed while the server was lost comes once that answers again', async () => {
  const { state } = (await givenConnected()).controller
  // The address stays the same in both states, so a retry can't come from a changed endpoint, only
  // from `AskAgain`.
  const when = (heldByTraffic: boolean) => ({
    ...state,
    connection: { ...state.connection, verdict: 'reachable' as const, heldByTraffic },
  })
  const facts = new StateHolder(when(false))
  const screen = mount(
    <Inherited of={connectivityKey} value={facts as ConnectivityCubit}>
      <UriImage
        uri="api:tunnel/__TARN_IMAGE_SIZE__"
        core={{ connectivity: { cacheScope: 'home' } } as Core}
        errorContent={<Text>missing</Text>}
        style={{ width: 100, height: 100 }}
      />
    </Inherited>,
  )
  const image = () => screen.all(({ type }) => type === 'image')[0]
  await screen.fire(image()!, 'onError', { status: 502, reason: '' })
  facts.emit(when(true))
  // `AskAgain` has to render once while the server doesn't answer, as it asks again only on the
  // step from not answering to answering.
  await settle()
  expect([screen.text, image()]).toEqual(['missing', undefined])
  facts.emit(when(false))
  await expect.poll(image).toBeDefined()
})

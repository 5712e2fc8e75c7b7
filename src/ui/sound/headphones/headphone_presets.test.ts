/*
 * Checks how headphone presets are loaded, found, chosen, updated and cleared, on a small made-up
 * database. Loads are answered by hand, so a test can look at the state between a request and its
 * answer and can let answers arrive late. The finder runs on the loader's browser, into which a
 * database is put directly. The last test goes through a whole life of a chosen preset with a
 * sample sound core.
 */
import { expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { TarnOpenHeadphonesDatabase } from '#src/dsp/headphones/open_headphones_database.ts'
import type { Equalizer, Product } from '#src/records/sound/headphone_presets.ts'
import { SampleSoundCore } from '../testing/sample_sound_core.ts'
import { applyUpdate, chooseHeadphones, type HeadphoneEqCore, updateOf } from './chosen_headphones.ts'
import { HeadphoneDatabaseLoader, type LoaderCore, repositoryUrlFrom } from './headphone_database_loader.ts'
import { HeadphonePresetFinder } from './headphone_preset_finder.ts'
import { HeadphonePresetMenu } from './headphone_preset_menu.tsx'

const usualUrl = 'https://presets.example/list/'
givenTestApp({ HEADPHONE_PRESETS_BASE_URL: usualUrl })

/**
 * The ids follow the position: v0 is Okra, v1 Pine Okra, v2 Okra Sound and v3 Yew. For the text
 * "okra" that gives an equal name, one that contains it, one that begins with it and one without
 * it.
 */
const vendors = ['Okra', 'Pine Okra', 'Okra Sound', 'Yew'].map((name, index) => ({ id: `v${index}`, name }))
const product = (vendorId: string, name: string): Product => ({
  id: name,
  vendorId,
  name,
  type: 'headphones',
  subType: 'inEar',
})
/**
 * Yew can be found by "okra" only through its model Okra Edition. The two models of v0 are out of
 * order, and one has an accent, to try both sorting and filtering.
 */
const products = [
  product('v3', 'Okra Edition'),
  product('v1', 'Two'),
  product('v2', 'Three'),
  product('v0', 'Ten'),
  product('v0', 'Élan'),
]
/**
 * The single preset belongs to the model Two, hence to Pine Okra. Another gain under the same id
 * makes a newer version of the same preset.
 */
const equalizer = (gainDb = -3): Equalizer => ({
  id: 'e',
  productId: 'Two',
  author: 'Ada',
  type: 'parametricEq',
  parameters: {
    gainDb,
    bands: [{ type: 'peakDip', frequency: 100, gainDb: 3, q: undefined, slope: undefined }],
  },
})
const database = (gainDb?: number) => new TarnOpenHeadphonesDatabase(vendors, products, [equalizer(gainDb)])

/** Each load waits for its answer. */
function givenRepositories() {
  const connectivity = { isOnline: true }
  const loads: {
    url: string
    bypassesCache: boolean
    answer: PromiseWithResolvers<TarnOpenHeadphonesDatabase>
  }[] = []
  const openHeadphonesDatabaseManager = {
    loadDatabase(url: string, bypassesCache: boolean) {
      const answer = Promise.withResolvers<TarnOpenHeadphonesDatabase>()
      loads.push({ url, bypassesCache, answer })
      return answer.promise
    },
  }
  // Only the two members that the tests need are there, which is why the type has to be forced.
  const core = { connectivity, openHeadphonesDatabaseManager } as unknown as LoaderCore
  return { connectivity, loads, loader: new HeadphoneDatabaseLoader(core) }
}

test('only the last repository that was asked for counts', async () => {
  const { connectivity, loads, loader } = givenRepositories()
  connectivity.isOnline = false
  await loader.load()
  expect([loads.length, loader.error]).toEqual([0, 'offline'])
  connectivity.isOnline = true
  const usual = loader.load()
  // This one returns although the first request is still open, and it adds no request of its own:
  // the list below holds one entry for the usual address.
  await loader.load()
  const own = loader.chooseRepository(repositoryUrlFrom(' own.example/a/database_v1.jsonl// '))
  expect(loads.map(({ url, bypassesCache }) => [url, bypassesCache])).toEqual([
    [usualUrl, false],
    ['https://own.example/a/', true],
  ])
  // The failure belongs to the repository that was left, so it must neither end the loading of the
  // new one nor show as its error.
  loads[0]!.answer.reject(new Error('late'))
  await usual
  expect([loader.isLoading, loader.error]).toEqual([true, undefined])
  loads[1]!.answer.resolve(database())
  await own
  expect([loader.isLoading, loader.browser.database?.vendors]).toEqual([false, vendors])
  // Without the slash at the end it still counts as the usual repository. The old presets are gone
  // at once, before any answer, so the call isn't awaited.
  void loader.chooseRepository(' https://presets.example/list')
  expect([loader.usingCustomRepository, loader.browser.database]).toEqual([false, undefined])
})

test('presets that could not be had are asked for again, those that are there are not', async () => {
  const { loads, loader } = givenRepositories()
  const load = loader.load()
  loads[0]!.answer.reject(new Error('a busy server'))
  await load
  // Not awaited yet, as its answer is given below. The request is made and the old error removed
  // as soon as the method is called.
  const again = loader.loadIfMissing()
  expect([loads.length, loader.isLoading, loader.error]).toEqual([2, true, undefined])
  loads[1]!.answer.resolve(database())
  await again
  await loader.loadIfMissing()
  expect(loads).toHaveLength(2)
})

test('headphones are found by maker or by what is typed', () => {
  const { loader } = givenRepositories()
  loader.browser.database = database()
  const finder = new HeadphonePresetFinder(loader.browser)
  // Pine Okra leads with one preset. The others have none and keep the order of their names, since
  // sorting by count is stable.
  expect(finder.vendors.map(({ name }) => name)).toEqual(['Pine Okra', 'Okra', 'Okra Sound', 'Yew'])
  finder.search('okra')
  expect(finder.phase).toBe('search')
  // The likenesses are 0, 1, 2 and 3 in this order; Yew comes last because only its model matches.
  expect(finder.searchResults.map(({ vendor }) => vendor.name)).toEqual([
    'Okra',
    'Okra Sound',
    'Pine Okra',
    'Yew',
  ])
  finder.openVendor(vendors[0]!)
  expect([finder.phase, finder.textController.text]).toEqual(['product', ''])
  expect(finder.products.map(({ name }) => name)).toEqual(['Élan', 'Ten'])
  // Typed without accent or capital, it still finds Élan, and the phase stays with the maker's
  // models instead of changing to the search.
  finder.search('elan')
  expect([finder.phase, finder.products.length]).toEqual(['product', 1])
  finder.openProduct(vendors[1]!, products[1]!)
  expect([finder.phase, finder.equalizers.length]).toEqual(['equalizer', 1])
  finder.showVendors()
  // Any text leads from the makers to the search, and emptying it leads back.
  finder.search('x')
  finder.search('')
  expect([finder.phase, finder.vendor]).toEqual(['vendor', undefined])
})

test('a preset is used as it was chosen until its new version is taken', () => {
  using core = new SampleSoundCore()
  const sound = core as unknown as HeadphoneEqCore
  core.plugIn()
  const { loader } = givenRepositories()
  const [vendor, product] = [vendors[1]!, products[1]!]
  chooseHeadphones(sound, loader, { vendor, product, equalizer: equalizer() })
  // A function, because choosing, updating and clearing change the settings; each call reads what
  // holds at that moment.
  const chosen = () => core.dspPresetsManager.selectedPreset.dspSettings.headphoneEq
  expect(chosen()).toMatchObject({ isEnabled: false, repositoryUrl: usualUrl, equalizer: { id: 'e' } })
  // No database is loaded yet, so there is nothing to compare with. After the next line there is
  // one, but with the same gain of -3, and still no update is offered.
  expect(updateOf(chosen(), loader.browser)).toBeUndefined()
  loader.browser.database = database()
  expect(updateOf(chosen(), loader.browser)).toBeUndefined()
  // Same id, but -6 instead of -3: now there is a newer version.
  loader.browser.database = database(-6)
  const preset = core.dspPresetsManager.selectedPreset
  // Kept before a shared equaliser is attached, so the end of the test can tell whether updating
  // or clearing wrote the shared bands into the preset's own settings.
  const ownBands = preset.dspSettings.parametricEq.bands
  preset.equalizerPreset.target = core.equalizerPresetsManager.createPreset('Shared')
  applyUpdate(sound, updateOf(chosen(), loader.browser)!)
  expect(chosen()).toMatchObject({ repositoryUrl: usualUrl, equalizer: { parameters: { gainDb: -6 } } })
  expect(updateOf(chosen(), loader.browser)).toBeUndefined()
  HeadphonePresetMenu.clearSelectedHeadphonePreset(sound)
  expect(chosen().equalizer).toBeUndefined()
  // The equaliser that others share hasn't taken the place of its own.
  preset.equalizerPreset.target = undefined
  // Compares identity, not content: even an equal copy of the bands would fail.
  expect(preset.dspSettings.parametricEq.bands).toBe(ownBands)
})

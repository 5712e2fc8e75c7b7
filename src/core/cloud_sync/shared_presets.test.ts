/*
 * Lets two phones, each with its own store and presets manager, edit the same presets through one
 * cloud held in memory. An edit goes from the manager into the store, from there with the real
 * `syncPresets` to `PresetCloud`, and reaches the other phone when that one synchronises. Nothing
 * synchronises by itself, so the order of the `sync` calls decides what a phone knows at each
 * point.
 */
import { expect, onTestFinished, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { syncPresets } from './sync_presets.ts'

givenTestApp()

interface Mutation {
  type: string
  dspPresetId: string
  data: object | null
}

/** Keeps the last word on each preset. */
class PresetCloud {
  /**
   * Grows only at its end. Its length serves as the token, so a token tells how many changes a
   * phone has seen.
   */
  readonly changes: { dspPresetId: string; data: object | null }[] = []

  answer({ token, mutations }: { token: string | null; mutations: Mutation[] }): object {
    // Added before the answer is made, so a phone also gets back what it has just sent.
    this.changes.push(...mutations)
    // A token of "3" skips the first three changes. A phone without one sends null, which counts
    // as 0, and gets them all.
    const news = [
      ...Map.groupBy(this.changes.slice(Number(token)), ({ dspPresetId }) => dspPresetId).values(),
    ]
    const latest = news.map(ofPreset => ofPreset.at(-1)!)
    const none = { updated: [], removed: [] }
    return {
      token: String(this.changes.length),
      registry: none,
      equalizerPreset: none,
      dspPreset: {
        updated: latest.filter(({ data }) => data),
        removed: latest.filter(({ data }) => !data).map(({ dspPresetId }) => dspPresetId),
      },
    }
  }
}

function phoneOn(cloud: PresetCloud) {
  const temporary = temporaryStore()
  onTestFinished(() => temporary[Symbol.dispose]())
  const { store } = temporary
  const presets = new DSPPresetsManager({
    store,
    profileManager: Object.assign(new ChangeNotifier(), { selectedProfile: { profileId: 'ada' } }),
    transport: {
      subscribeOnAudioDeviceChange() {},
      unsubscribeOnAudioDeviceChange() {},
      wantFullAudioDeviceData() {},
    },
    // The manager may ask for a synchronisation after an edit; here that does nothing, and the
    // tests choose the moment.
    cloudSync: async () => {},
  })
  const connectivity = {
    cloudEndpoints: { cloudSyncService: 'http://cloud' },
    send: async ({ body }: RequestSpec) => ({
      result: { status: 200 },
      headers: {},
      body: Buffer.from(JSON.stringify(cloud.answer(JSON.parse(Buffer.from(body!).toString())))),
    }),
  }
  return {
    presets,
    named: (name: string) => presets.getAllPresets().find(preset => preset.name === name)!,
    list: () =>
      presets
        .getAllPresets()
        .map(({ name, dspSettings }) => `${name} ${dspSettings.crossfeed.frequency ?? 'flat'}`),
    sync: () =>
      syncPresets.run({
        store,
        connectivity,
        // Whatever the event, the manager is told to look at its presets again.
        emit: async () => presets.notifyPresetsChange(),
        getLoggerByName: () => ({ info() {}, warning() {} }),
      } as unknown as TaskContext),
    waiting: () => store.box(PendingCloudMutation).count(),
  }
}

test('a new preset moves the others, and leaves them as another phone has set them meanwhile', async () => {
  const cloud = new PresetCloud()
  const [one, other] = [phoneOn(cloud), phoneOn(cloud)]
  for (const name of ['Car', 'Sofa', 'Bed']) one.presets.createPreset('custom', name)
  await one.sync()
  await other.sync()
  const setCrossfeed = (phone: typeof one, name: string, frequency: number) => {
    const preset = phone.named(name)
    phone.presets.selectPreset(preset)
    preset.dspSettings.crossfeed.frequency = frequency
    phone.presets.updatePreset(preset)
  }
  setCrossfeed(other, 'Car', 400)
  setCrossfeed(other, 'Sofa', 500)
  other.presets.deletePreset(other.named('Bed'))
  await other.sync()

  one.presets.selectPreset(one.named('Car'))
  // The new preset goes to the top and so moves "Car", of which this phone doesn't know yet that
  // it was set to 400 elsewhere.
  one.presets.createPreset('custom', 'Garden')
  setCrossfeed(one, 'Sofa', 900)
  one.presets.selectPreset(one.named('Car'))
  // Two exchanges: the first sends the edits that are not moves and brings "Car" with 400; the
  // second sends the moved "Car" whole, now with 400 in it. Sent in one go, it would have carried
  // the old settings over those of the other phone.
  await one.sync()
  expect([one.presets.selectedPreset.dspSettings.crossfeed.frequency, one.waiting()]).toEqual([400, 0])
  await other.sync()
  for (const phone of [one, other]) expect(phone.list()).toEqual(['Garden flat', 'Sofa 900', 'Car 400'])
})

test('presets that were made at the same time stand in one order on all phones', async () => {
  const cloud = new PresetCloud()
  const phones = [phoneOn(cloud), phoneOn(cloud)]
  for (const [index, phone] of phones.entries()) phone.presets.createPreset('custom', `Car ${index}`)
  // The phones take turns, three each. The first can't hear of the second's preset before its
  // second turn.
  for (const phone of [...phones, ...phones, ...phones]) await phone.sync()
  const [one, other] = phones.map(({ presets }) => presets.getAllPresets().map(({ name }) => name))
  // Which order they agree on is left open. The length makes sure that two equal but incomplete
  // lists don't pass.
  expect([one!.length, one]).toEqual([2, other])
})

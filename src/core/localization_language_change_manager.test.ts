/*
 * Runs a whole core against a test server and follows metadataUpdateState while languages are
 * chosen and the settings page is left. It goes from a plain change, through one that comes in
 * during an update, to changes made offline, and ends with a server that cuts off metadata
 * requests. The steps build on each other: each one starts from the state and the languages the
 * one before has left.
 */
import { expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { anyOf } from '#platform/object_store/conditions.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { LocalizationLanguageChangeManager } from './localization_language_change_manager.ts'

const phone = givenCore()

test('the library is described in the languages that were chosen last', async () => {
  const core = await phone.startWithLibrary()
  const { browseSettings } = di.get(PreferencesManager)
  const states = phone.store.box(CoreObjectState)
  const allThere = () =>
    vi.waitFor(() => {
      expect(states.query(anyOf({ dbMetadata: undefined }, { needsUpdate: true })).count()).toBe(0)
      expect(browseSettings.needsToRebuildPageCache).toBe(false)
    })
  await allThere()

  const albumId = '47:1:net-loft'
  const shown = await core.objects.readObject('album', albumId)

  const manager = core.metadataLocalizationChangeManager
  // Languages are only ever added, so after de and fr both are enabled.
  const choose = (language: string) => {
    browseSettings.languageLocalizationPreferences = browseSettings.languageLocalizationPreferences.map(
      preference => ({ ...preference, enabled: preference.enabled || preference.language === language }),
    )
  }
  const leavePage = () => bus.emit(new Event('preferences.localization_language_preferences_page_left'))
  // Without a change before it, leaving the page has nothing to start: the handler acts only on
  // settingsTouched.
  leavePage()
  choose('de')
  await vi.waitFor(() => expect(manager.metadataUpdateState).toBe('settingsTouched'))
  leavePage()
  await vi.waitFor(() => expect(manager.metadataUpdateState).toBe('cacheCleared'))
  choose('fr')
  await allThere()
  // The change to fr came after the update for de had begun, so that update may not set the state
  // to none.
  expect(manager.metadataUpdateState).toBe('settingsTouched')
  // Emptied so that the request found below can only come from the update that follows.
  phone.server.arrivals.musicServer.length = 0
  leavePage()
  await vi.waitFor(() => expect(manager.metadataUpdateState).toBe('none'))
  await allThere()
  const last = phone.server.arrivals.musicServer.findLast(({ path }) => path.endsWith('/metadata'))
  expect(JSON.stringify(last)).toContain('"fr"')
  // Whoever shows an album goes on hearing of it.
  expect(shown).toBeDefined()
  expect(core.objects.cached('album', albumId)).toBe(shown)

  // What is chosen without a connection is done as soon as there is one …
  const chooseOffline = async (language: string) => {
    core.connectivity.setForcedOffline(true)
    choose(language)
    await vi.waitFor(() => expect(manager.metadataUpdateState).toBe('settingsTouched'))
  }
  const comeBack = async () => {
    await settle()
    core.connectivity.setForcedOffline(false)
    await vi.waitFor(() => expect(manager.metadataUpdateState).toBe('none'))
    await allThere()
  }
  await chooseOffline('sv')
  // Offline the state stays settingsTouched, and the manager waits for the connection.
  leavePage()
  await comeBack()
  // … also by a phone that has started meanwhile.
  await chooseOffline('nl')
  // Nobody leaves the page this time: the constructor finds the stored settingsTouched and waits
  // by itself.
  const next = new LocalizationLanguageChangeManager(core)
  await comeBack()
  next.dispose()

  // Who is without a connection before the new names are there still has the old ones.
  phone.server.switch({ path: '/metadata', fault: { kind: 'cut' } })
  choose('es')
  await vi.waitFor(() => expect(manager.metadataUpdateState).toBe('settingsTouched'))
  leavePage()
  await vi.waitFor(() => expect(manager.metadataUpdateState).toBe('none'))
  // The state reaches none without waiting for the metadata, so marked objects may remain, still
  // with their old description.
  expect(states.query({ needsUpdate: true }).count()).toBeGreaterThan(0)
  expect(states.query({ dbMetadata: undefined }).count()).toBe(0)
})

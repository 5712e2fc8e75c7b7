import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach } from 'vitest'
import { di } from '#common/service_locator.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { setEnvironment } from '#src/environment/env_config.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'

/**
 * Gives each test of a file what start-up prepares: a phone whose home is empty, its preferences and settings in the
 * service locator, an environment, and a clock that stands still.
 */
export function givenTestApp(environment: Record<string, string> = {}) {
  const app = {
    time: new VirtualClock(),
    get preferences() {
      return di.get(Preferences)
    },
  }
  let home = ''
  beforeEach(() => {
    home = mkdtempSync(join(tmpdir(), 'lumo-'))
    process.env['LUMO_HOME'] = home
    app.time = new VirtualClock().install()
    setEnvironment(environment)
    di.pushNewScope('test')
    di.registerSingleton(Preferences, new Preferences(join(home, 'preferences.db')), store => store.close())
    di.registerSingleton(PreferencesManager, new PreferencesManager(app.preferences))
  })
  afterEach(async () => {
    await di.popScopesTill('test')
    setEnvironment(undefined)
    app.time.restore()
    delete process.env['LUMO_HOME']
    // Something may still be writing there.
    rmSync(home, { recursive: true, force: true, maxRetries: 3 })
  })
  return app
}

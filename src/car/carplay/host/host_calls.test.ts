import { EMPTY } from 'rxjs'
import { expect, test, vi } from 'vitest'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import { CarPlayOrchestrator, type CarPlayPushes } from '../orchestrator.ts'
import type { AppSources } from '../sources/app_sources.ts'
import { TestSources } from '../testing/test_sources.ts'
import { HostCalls, holdRootScreenFlag } from './host_calls.ts'

givenTestApp()

test('a developer can keep the tabs from the car, and give them back', () => {
  CommonEphemeralStore.initialize()
  // `getRootState` reads nothing but `rootState`, so these partial objects are enough.
  const calls = new HostCalls({} as AppSources, { rootState: { kind: 'ready' } } as CarPlayOrchestrator)
  CommonEphemeralStore.instance!.put(true, holdRootScreenFlag)
  expect(() => calls.getRootState()).toThrow('dev-panel fault')
  CommonEphemeralStore.instance!.put(false, holdRootScreenFlag)
  expect(calls.getRootState()).toEqual({ kind: 'ready' })
})

test('what was heard elsewhere is looked for once when a car comes, however often that is told', () => {
  const refresh = vi.fn(async () => true)
  di.registerSingleton(ContinueListeningCubit, { refresh } as unknown as ContinueListeningCubit)
  const sources = new TestSources()
  const gridRules = {
    current: { landscape: 0, portrait: 0, userPrefersGrid: false, minPixels: 0 },
    changes: EMPTY,
  }
  const orchestrator = new CarPlayOrchestrator(sources, gridRules, {} as CarPlayPushes)
  const calls = new HostCalls(sources as unknown as AppSources, orchestrator)
  // The numbers 0, 1 and 2 rise, so none of these is dropped as out of order. The repeated 'front'
  // and the added 'rear' reach `attach`, and still bring no second refresh.
  for (const [number, scene] of ['front', 'front', 'rear'].entries())
    calls.onCarPlayConnected(scene, number, true)
  expect(refresh).toHaveBeenCalledTimes(1)
  // 3 and 4 go on from the 2 last seen of 'rear'; a lower number would be ignored.
  calls.onCarPlayDisconnected('rear', 3)
  calls.onCarPlayConnected('rear', 4, true)
  expect(refresh).toHaveBeenCalledTimes(2)
  orchestrator.dispose()
})

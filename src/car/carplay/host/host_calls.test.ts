import { expect, test } from 'vitest'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import type { CarPlayOrchestrator } from '../orchestrator.ts'
import type { AppSources } from '../sources/app_sources.ts'
import { HostCalls, holdRootScreenFlag } from './host_calls.ts'

test('a developer can keep the tabs from the car, and give them back', () => {
  CommonEphemeralStore.initialize()
  const calls = new HostCalls({} as AppSources, { rootState: { kind: 'ready' } } as CarPlayOrchestrator)
  CommonEphemeralStore.instance!.put(true, holdRootScreenFlag)
  expect(() => calls.getRootState()).toThrow('dev-panel fault')
  CommonEphemeralStore.instance!.put(false, holdRootScreenFlag)
  expect(calls.getRootState()).toEqual({ kind: 'ready' })
})

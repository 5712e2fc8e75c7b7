import { typedJsonText } from '#common/typed_json.ts'
import { Bits } from '#src/bits/bits.ts'
import { probeLogger } from './probe_logger.ts'

const probeTriggers = ['app_start', 'foreground', 'network_change', 'server_change'] as const
/** What can lead to a probe. */
export type ProbeTrigger = (typeof probeTriggers)[number]

export interface ProbeSwitches {
  readonly speedTestEnabled: boolean
  /** Those that count. */
  readonly triggers: ReadonlySet<ProbeTrigger>
}

const prefix = 'tarnmobile.connection.tarn_lumo_link_probe.'
/** Odd values that were logged already. */
const warned = new Set<string>()

/** Whether the remote link is probed at all. */
export const readTarnLumoLinkProbeBit = (): boolean => Bits.get(`${prefix}enabled`).value === true

export const readTarnLumoLinkProbeSwitches = (): ProbeSwitches => ({
  speedTestEnabled: readSwitch(`${prefix}speed_test_enabled`),
  triggers: new Set(probeTriggers.filter(trigger => readSwitch(`${prefix}trigger_${trigger}`))),
})

/** On unless it is switched off. */
function readSwitch(name: string): boolean {
  const { value = true } = Bits.get(name)
  if (typeof value === 'boolean') return value
  const oddValue = `${name}=${typedJsonText(value)}`
  if (!warned.has(oddValue))
    probeLogger.warning(`the bit ${name} is not a bool, so the tarn-lumo-link probe keeps it on`)
  warned.add(oddValue)
  return true
}

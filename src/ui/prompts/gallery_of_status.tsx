/*
 * Shows the server status in several connection states, one titled section for each. Every state
 * is laid over a common base, wrapped in a holder that takes the place of the connectivity source,
 * and given to its section by an `Inherited`, so the same `CoreStatus` is drawn from different
 * facts.
 */
import { StateHolder } from '#common/state_holder.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { type ConnectivitySnapshot, initialConnection } from '#src/connectivity/network/facts.ts'
import type { Core } from '#src/core/core.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import { CoreStatus } from '#src/ui/connection/core_status.tsx'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { SampleCore } from '#src/ui/objects/testing/sample_core.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'

const answering = { verdict: 'reachable', cloudReach: 'reachable' } as const
/**
 * Where `answering` is spread first, what follows it wins: the server that is off keeps
 * `cloudReach` as reachable but has its own verdict. Its last success lies 400 seconds, or 6
 * minutes 40, before this module was loaded.
 */
const connections: Record<string, Partial<ConnectivitySnapshot>> = {
  'all is well': answering,
  'the server is off': {
    ...answering,
    verdict: 'unreachable',
    cloudHint: 'notOnline',
    lastSuccessAt: Date.now() - 400_000,
  },
  searching: { verdict: 'unknown' },
  'offline on purpose': { ...answering, offlineMode: true },
}

const core = Object.assign(new SampleCore(), { profileManager: { selectedProfile: {} } })

/**
 * The case is spread last and overrides the base; 'searching' sets only the verdict and keeps the
 * rest of it.
 */
const factsOf = (connection: Partial<ConnectivitySnapshot>) =>
  new StateHolder({
    rootStarted: true,
    session: { state: 'active', credentials: { token: 'gallery' }, account: { email: 'ada@tarn.test' } },
    connection: { ...initialConnection, online: true, binding: { name: 'The Granary' }, ...connection },
  }) as unknown as ConnectivityCubit

/**
 * Made once for the module, so a new render doesn't replace the holders.
 */
const sources = Object.entries(connections).map(([name, connection]) => [name, factsOf(connection)] as const)

/** The server and the way to it, as the settings show them. */
export const statusPages = routedPages('the server', () => (
  <CoreScope core={core as unknown as Core}>
    {sources.map(([name, source]) => (
      <Section key={name} title={name}>
        <Inherited of={connectivityKey} value={source}>
          <CoreStatus />
        </Inherited>
      </Section>
    ))}
  </CoreScope>
))

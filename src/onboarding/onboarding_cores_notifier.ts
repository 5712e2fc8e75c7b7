import { ChangeNotifier } from '#common/change_notifier.ts'
import { isEqual } from '#common/equality.ts'
import { OnboardingCore } from './onboarding_core.ts'
import type { ServerRow } from './server_list.ts'

/** The servers to choose from. One that the cloud no longer names stays, so that nothing moves under the user's finger. */
export class OnboardingCoresNotifier extends ChangeNotifier {
  #cores: readonly OnboardingCore[] = []
  #unreadable: readonly ServerRow[] = []

  constructor(rows: readonly ServerRow[]) {
    super()
    this.#take(rows)
  }

  get cores(): readonly OnboardingCore[] {
    return this.#cores
  }

  /** Those of which nothing but the name can be shown. */
  get unreadable(): readonly ServerRow[] {
    return this.#unreadable
  }

  get isEmpty(): boolean {
    return this.#cores.length === 0 && this.#unreadable.length === 0
  }

  updateRows(rows: readonly ServerRow[]): void {
    this.#take(rows)
    this.refresh()
  }

  /** How the servers stand depends on how long ago they were seen, too. */
  refresh(): void {
    for (const core of this.#cores) core.recalculateTarnCoreStatus()
    this.notifyListeners()
  }

  #take(rows: readonly ServerRow[]): void {
    const servers = new Map(rows.flatMap(({ coreId, server }) => (server ? [[coreId, server]] : [])))
    for (const core of this.#cores) {
      const server = servers.get(core.server.coreId)
      servers.delete(core.server.coreId)
      if (!server || isEqual(server, core.server)) continue
      core.server = server
      core.notifyListeners()
    }
    this.#cores = [...this.#cores, ...[...servers.values()].map(server => new OnboardingCore(server))]
    const known = new Set(this.#cores.map(({ server }) => server.coreId))
    this.#unreadable = rows.filter(({ coreId, server }) => !server && !known.has(coreId))
  }
}

/*
 * Turns what the car's host asks and tells into calls on the orchestrator and the sources, and
 * logs how they went. Failures in getting the root state or a screen are logged and thrown on, so
 * the host hears of them too. News of scenes passes through `#isNews` before it touches the
 * orchestrator, because it may arrive late. Apart from the numbers seen of each scene and the last
 * root kind logged, no state is kept here.
 */
import { clock } from '#common/clock.ts'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type {
  ActionRef,
  ActionResult,
  CarPlayAppApiServer,
  HostLimits,
  ImageKey,
  LogLevel,
  NowPlayingConfig,
  RootState,
  ScreenData,
  ScreenRef,
} from '#platform/car/carplay_api.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger, levels, stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { TaskRunner } from '#src/tasks/task_runner.ts'
import type { CarPlayOrchestrator } from '../orchestrator.ts'
import { costOfAll } from '../screens/screen_budget.ts'
import type { AppSources } from '../sources/app_sources.ts'

const log = Loggers.carPlayV2

/** A switch in the developer panel: while it is on, the car gets no tabs. */
export const holdRootScreenFlag = 'carplay_v2.fault.hold_root_screen'
/**
 * Compared with `true`, so a store that isn't there yet, or a flag never set, counts as off.
 */
const isRootScreenHeld = () => CommonEphemeralStore.instance?.value(holdRootScreenFlag) === true

/** What else keeps the phone busy, for who wonders why a car had to wait. */
function taskActivity(): string {
  // Asked first, so that a log line doesn't depend on a task runner being registered.
  if (!di.isRegistered(TaskRunner)) return 'tasks=unknown'
  const { isRunning, isEmpty, queue } = di.get(TaskRunner).state
  // Tasks that are queued count as busy even if none is running at the moment.
  return isRunning || !isEmpty ? `tasks=busy(running=${isRunning}, queued=${queue.length})` : 'tasks=idle'
}

/** Answers all that the car's host asks while there is a `Core`. */
export class HostCalls implements CarPlayAppApiServer {
  readonly #sources: AppSources
  readonly #orchestrator: CarPlayOrchestrator
  /** The highest number that has come of each scene. */
  readonly #sceneNumbers = new Map<string, number>()
  /**
   * Serves the log alone: the host may ask often, and only a change of kind is worth a line.
   */
  #lastRootKind: RootState['kind'] | undefined

  constructor(sources: AppSources, orchestrator: CarPlayOrchestrator) {
    this.#sources = sources
    this.#orchestrator = orchestrator
  }

  // — What is shown —

  getRootState(): RootState {
    try {
      // Thrown inside the `try`, so the switch takes the same way as a real failure: a warning,
      // then the error to the host.
      if (isRootScreenHeld()) throw new Error('root-state pull failed by the dev-panel fault')
      const state = this.#orchestrator.rootState
      this.#noteRoot(state)
      return state
    } catch (error) {
      log.warning(`root-state: failed err=${error}`, error, stackOf(error))
      throw error
    }
  }

  #noteRoot({ kind, tabs = [] }: RootState): void {
    // Going from 'ready' with four tabs to 'ready' with two is therefore not logged.
    if (kind === this.#lastRootKind) return
    const detail = kind === 'ready' ? ` tabs=${tabs.length}` : ''
    log.info(`root-state: ${kind}${detail} (was: ${this.#lastRootKind ?? 'none'})`)
    this.#lastRootKind = kind
  }

  async getScreenData(ref: ScreenRef, screenId: string, registrationId: string): Promise<ScreenData> {
    log.fine(`screen: request ref=${ref.kind}`)
    const startedAt = clock.elapsed()
    // A function, because the time and the activity are to be those of the moment when loading has
    // ended, not when it began.
    const after = (outcome = '') =>
      `in ${Math.trunc(clock.elapsed() - startedAt)}ms${outcome} · ${taskActivity()}`
    try {
      const data = await this.#orchestrator.screens.open({ ref, screenId, registrationId })
      const items = costOfAll(data.sections)
      // A screen without items is no failure. The host gets it like any other, but it leaves a
      // warning.
      if (items === 0) log.warning(`screen: empty ref=${ref.kind} ${after()}`)
      else log.fine(() => `screen: loaded ref=${ref.kind} items=${items} ${after()}`)
      return data
    } catch (error) {
      const failure = ` error=${errorNameOf(error)}`
      log.severe(`screen: failed ref=${ref.kind} ${after(failure)}`, error, stackOf(error))
      throw error
    }
  }

  onScreenDisposed(screenId: string, registrationId: string): void {
    // The registration goes along because a screen may have been opened anew under the same id; a
    // late disposal of the older one then leaves the newer open.
    this.#orchestrator.screens.close({ screenId, registrationId })
  }

  onTabSelected(tabId: string): void {
    Logger.named('AppleCarPlayV2').fine(`CarPlay tab selected: ${tabId}`)
  }

  getNowPlayingConfig(): NowPlayingConfig {
    return this.#orchestrator.nowPlaying
  }

  requestImage(key: ImageKey, pixels: number): Promise<Uint8Array | undefined> {
    return this.#sources.artwork.loadImage(key, pixels)
  }

  limitsChanged(limits: HostLimits): void {
    this.#orchestrator.setLimits(limits)
  }

  // — What the driver does —

  async executeAction(action: ActionRef): Promise<ActionResult> {
    // An action that fails says so in its result, which goes back to the host either way.
    const result = await this.#orchestrator.execute(action)
    if (result.ok) log.info(`action: ${action.kind} ok`)
    else log.warning(`action: ${action.kind} failed err=${result.errorMessage ?? ''}`)
    return result
  }

  onCarPlayConnected(sceneId: string, number: number, isOtherAudio: boolean): void {
    // Comes before `attach`, or a connection that arrives after its own disconnection would bring
    // back a car that has gone.
    if (!this.#isNews('connect', sceneId, number)) return
    log.info(`scene: connected id=${sceneId} otherAudio=${isOtherAudio} · ${taskActivity()}`)
    const hasCome = this.#orchestrator.attach(sceneId, isOtherAudio)
    // Whoever gets into the car has often been listening elsewhere.
    if (hasCome) unawaited(di.get(ContinueListeningCubit).refresh(), 'looking for something to go on with')
  }

  onCarPlayDisconnected(sceneId: string, number: number): void {
    if (!this.#isNews('disconnect', sceneId, number)) return
    log.info(`scene: disconnected id=${sceneId} · ${taskActivity()}`)
    this.#orchestrator.detach(sceneId)
  }

  /** What is told of a car may arrive in another order than it was sent. */
  #isNews(what: 'connect' | 'disconnect', sceneId: string, number: number): boolean {
    const last = this.#sceneNumbers.get(sceneId)
    // After number 3 of a scene, a 2 or another 3 is dropped and a 4 passes. Connections and
    // disconnections share the count, and each scene has its own. The first number of a scene
    // always passes, whatever it is.
    if (last !== undefined && number <= last) {
      log.info(`scene: ignoring an out-of-order ${what} id=${sceneId} seq=${number} seen=${last}`)
      return false
    }
    // Kept after a disconnection too, so that older news still counts as old.
    this.#sceneNumbers.set(sceneId, number)
    return true
  }

  // — The host's own log —

  log(level: LogLevel, tag: string, message: string): void {
    log.log(levels[level], `${tag} ${message}`)
  }
}

import type { Port } from '#platform/threads/port.ts'
import { connectivityBridgePort } from './connectivity_bridge_port.ts'
import { CurrentGate } from './current_gate.ts'
import { IsolateConnectivityReader } from './isolate_connectivity_reader.ts'
import { IsolateRequestGate } from './isolate_request_gate.ts'

type TransportFactory = Parameters<typeof IsolateRequestGate.connect>[0]['transportOf']

/** A worker's link to the main thread's connectivity. */
export class ConnectivityIsolate {
  readonly #transportOf: TransportFactory
  readonly #onClose: () => void
  #current: CurrentGate | undefined
  #bridge: Port | undefined
  #isWorker = false
  /** Of the latest join; what an earlier one still brings is of no use any more. */
  #generation = 0
  #isClosed = false
  #rejoining: Promise<void> | undefined

  /** `onClose` releases what the transports stand on. */
  constructor(transportOf: TransportFactory, onClose: () => void = () => {}) {
    this.#transportOf = transportOf
    this.#onClose = onClose
  }

  /** Tries once, for a task that the phone's scheduler runs in the background. None when the bridge doesn't answer. */
  join(bridge: Port): Promise<IsolateConnectivityReader | undefined> {
    this.leave()
    return this.#join(bridge, true, this.#generation)
  }

  /** Tries as long as there is a bridge, which may take its time to answer. */
  async joinUntilAnswered(
    bridge: Port | undefined,
    { isWorker = false } = {},
  ): Promise<IsolateConnectivityReader | undefined> {
    this.leave()
    const generation = this.#generation
    while (bridge && !this.#isClosed && generation === this.#generation) {
      const reader = await this.#join(bridge, isWorker, generation)
      if (reader) return reader
      bridge = connectivityBridgePort()
    }
    return undefined
  }

  /** While it runs, the main thread knows of it. Joins again first when the bridge has been lost. */
  async runTask<R>(task: () => Promise<R>): Promise<R> {
    if (this.#current?.gate.bridgeLost) {
      this.#rejoining ??= this.#joinAgain().finally(() => {
        this.#rejoining = undefined
      })
      await this.#rejoining
    }
    return this.#current ? this.#current.gate.runTask(task) : task()
  }

  leave(): void {
    this.#generation++
    this.#current?.close()
    this.#current = undefined
  }

  close(): void {
    if (this.#isClosed) return
    this.#isClosed = true
    this.leave()
    this.#onClose()
  }

  async #join(
    bridge: Port,
    isWorker: boolean,
    generation: number,
  ): Promise<IsolateConnectivityReader | undefined> {
    if (this.#isClosed) return undefined
    this.#bridge = bridge
    this.#isWorker = isWorker
    const gate = await this.#connect(bridge)
    if (!gate || generation !== this.#generation) {
      gate?.close()
      return undefined
    }
    this.#current = new CurrentGate(gate)
    return new IsolateConnectivityReader(this.#current)
  }

  async #joinAgain(): Promise<void> {
    const current = this.#current
    const bridge = connectivityBridgePort() ?? this.#bridge
    if (!current || !bridge) return
    this.#bridge = bridge
    const gate = await this.#connect(bridge)
    if (current === this.#current && gate) current.follow(gate)
    else gate?.close()
  }

  #connect(bridge: Port): Promise<IsolateRequestGate | undefined> {
    return IsolateRequestGate.connect({ bridge, transportOf: this.#transportOf, isWorker: this.#isWorker })
  }
}

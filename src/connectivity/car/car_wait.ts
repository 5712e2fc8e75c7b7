import { type CarAnswer, carAnswer, zonesAnswer } from '#src/connectivity/network/answers/car_answer.ts'
import type { Facts, ServerVerdict } from '#src/connectivity/network/facts.ts'

export interface CarState {
  readonly answer: CarAnswer
  readonly loading: boolean
}

export const carStateText = ({ answer, loading }: CarState): string => answer + (loading ? ', loading' : '')

/** Nothing but the first word on the server is missing. */
const lacksOnlyVerdict = (facts: Facts, answer: CarAnswer): boolean =>
  zonesAnswer(facts) === 'unknown' &&
  facts.session.state !== 'expired' &&
  (answer === 'noProfile' || answer === 'starting' || answer === 'notSignedIn')

interface Memory {
  readonly serverId: string | undefined
  readonly verdict: ServerVerdict
  readonly isWaiting: boolean
  /** The car has once shown more than the start. */
  readonly isSettled: boolean
}

const atFirst: Memory = { serverId: undefined, verdict: 'unknown', isWaiting: true, isSettled: false }

/** Keeps a car from flickering while it isn't known yet whether the server answers. */
export class CarWait {
  readonly state: CarState
  readonly #memory: Memory

  constructor(facts: Facts, previous?: CarWait) {
    const before = previous ? previous.#memory : atFirst
    const { binding, verdict } = facts.connection
    const answer = carAnswer(facts)
    const isStarting = answer === 'starting'
    const isInQuestion =
      binding?.coreId !== before.serverId || (before.verdict !== 'unknown' && verdict === 'unknown')
    const isWaiting = (before.isWaiting || isInQuestion) && lacksOnlyVerdict(facts, answer)
    const isSettled = !isWaiting && (!isStarting || (before.isSettled && !isInQuestion))
    const loading = isWaiting ? isStarting || answer === 'noProfile' : isStarting && !isSettled
    this.#memory = { serverId: binding?.coreId, verdict, isWaiting, isSettled }
    this.state = { answer, loading }
  }
}

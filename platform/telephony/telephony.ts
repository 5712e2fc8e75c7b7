import { Answer } from '../answer.ts'

/** What the phone's radio says; each entry may be missing. */
export interface TelephonyFacts {
  networkOperatorName?: string
  networkOperator?: string
  roaming?: boolean
  simOperatorName?: string
  simOperator?: string
}

export interface Telephony {
  /** None on a phone without a SIM. Fails with a PlatformException. */
  read(): Promise<TelephonyFacts | undefined>
}

export class TelephonyStandIn implements Telephony {
  readonly answer = new Answer<[], TelephonyFacts | undefined>('telephony.read', () => undefined)
  readonly read = this.answer.ask
}

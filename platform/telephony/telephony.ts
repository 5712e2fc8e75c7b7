import { Answer } from '../answer.ts'
import { flag, optional, record, text, type ValueOf } from '../channels/kinds.ts'
import type { Messenger } from '../channels/messenger.ts'
import { channelApi, operation, serve } from '../channels/operations.ts'

/** What the phone's radio says. */
export const TelephonyReading = record('TelephonyReading', 129, {
  networkOperatorName: optional(text),
  networkOperator: optional(text),
  roaming: optional(flag),
  simOperatorName: optional(text),
  simOperator: optional(text),
})
export type TelephonyReading = ValueOf<typeof TelephonyReading>

export const TelephonyHostApi = channelApi('tarn_android_telephony.TelephonyHostApi', {
  /** None on a phone without a SIM. */
  read: operation([], optional(TelephonyReading)),
})

/** A phone without a SIM, until somebody gives another answer. */
export class TelephonyStandIn {
  readonly answer = new Answer<[], TelephonyReading | undefined>('telephony.read', () => undefined)

  constructor(messenger: Messenger) {
    serve(messenger, TelephonyHostApi, { read: this.answer.ask })
  }
}

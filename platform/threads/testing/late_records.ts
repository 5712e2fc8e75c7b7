import { registerRecords, threadFunction } from '../codec.ts'
import type { Port } from '../port.ts'

/** Only the sending side knows this class at first. */
export class LateRecord {
  readonly number: number

  constructor(number: number) {
    this.number = number
  }

  get doubled(): number {
    return this.number * 2
  }
}

registerRecords(import.meta.url, LateRecord)

export const sendLate = threadFunction(import.meta.url, 'sendLate', (to: Port) => {
  to.send(new LateRecord(21))
  to.send('after')
})

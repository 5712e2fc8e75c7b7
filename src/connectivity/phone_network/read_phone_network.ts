/*
 * Asks the platform for its network transports and its telephony facts side by side, and joins
 * both into one record. Each read runs under its own time limit, and an error or a timeout becomes
 * a logged warning and an undefined field. So one source that fails leaves the other's answer as
 * it is.
 */
import { TimeoutError, withTimeout } from '#common/clock.ts'
import { callerOf } from '#platform/channels/operations.ts'
import { phone } from '#platform/phone.ts'
import { TelephonyHostApi } from '#platform/telephony/telephony.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { cellularFactsOf, type PhoneNetwork, transportsOf } from './phone_network.ts'

const limit = 2000

const telephony = callerOf(phone.messenger, TelephonyHostApi)
const logger = Logger.named('Connectivity.phoneNetwork')

/** What the source gives; none when it fails or is silent. */
async function attempt<T>(what: string, source: () => Promise<T>): Promise<T | undefined> {
  try {
    // Without the await here, a rejection would pass by the catch and reach the caller.
    return await withTimeout(source(), limit)
  } catch (error) {
    if (error instanceof TimeoutError) logger.warning(`the read of the ${what} gave no answer in time`)
    else logger.warning(`the read of the ${what} failed: ${errorNameOf(error)}`, undefined, stackOf(error))
    return undefined
  }
}

/** Never fails, and takes two seconds at most. */
export async function readPhoneNetwork(): Promise<PhoneNetwork> {
  // Both limits run at the same time, so two silent sources still cost one limit and not two.
  const [transports, cellular] = await Promise.all([
    attempt('transports', async () => transportsOf(await phone.networkState.check())),
    attempt('telephony', async () => cellularFactsOf(await telephony.read())),
  ])
  return { transports, cellular }
}

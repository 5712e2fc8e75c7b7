/*
 * Has the logs packed and uploaded on the user's request and turns the outcome into one of three
 * results. The log side gets a callback instead of an address, and calls it when it wants an
 * upload slot. That callback notes in `slot` how the request ended, and the note decides
 * afterwards whether a failure is final.
 */
import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import {
  type ConnectivitySupportUpload,
  SupportUploadSlotError,
} from '#src/connectivity/services/upload_slot.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { TextEntry } from './support_archive.ts'
import type { SupportLogsImpl } from './support_logs.ts'

/** `unavailable`: it may work another time. */
export type CustomerLogUploadResult = 'sent' | 'failed' | 'unavailable'

/**
 * Gives the same instant twice, in UTC and in the phone's local time, which is what the log files
 * are named by.
 */
const noteOf = (time: Date): TextEntry => ({
  name: 'customer_upload.txt',
  contents: `Customer-initiated upload.
Requested at ${time.toISOString()} (UTC)
Local time on device: ${localDateText(time)}

The customer pressed "Send" in Settings at the time above. What they
were reporting may have happened before it.

This timestamp does not establish that the logs are current: a gap
between the last log line and this time may mean there was nothing to
record, or that recording had stopped.
`,
})

/** Sends the logs of this phone to the maker's support because the user wants it. */
export async function sendLogsToSupport(
  accountToken: string,
  service: Pick<ConnectivitySupportUpload, 'requestSupportUploadSlot'>,
  logs: Pick<SupportLogsImpl, 'uploadToResolvedUrl'>,
): Promise<CustomerLogUploadResult> {
  const logger = Loggers.supportUpload
  logger.info('customer log upload: requested')
  // The cast keeps the whole union: the compiler doesn't see the assignments inside `resolve` and
  // would otherwise take the value for "notRequested" below.
  let slot = 'notRequested' as 'notRequested' | 'granted' | 'refused' | 'unavailable'
  const resolve = async () => {
    const answer = await service.requestSupportUploadSlot(accountToken)
    if (!isFailure(answer)) {
      slot = 'granted'
      return answer.data.uploadUrl
    }
    // A slot error brings its own verdict, and a failure of another kind counts as refused.
    slot = answer.error instanceof SupportUploadSlotError ? answer.error.failure : 'refused'
    logger.warning(`customer log upload: no upload slot (${slot})`)
    return undefined
  }
  const extraTextEntries = [noteOf(new Date(clock.now()))]
  if (await logs.uploadToResolvedUrl(resolve, { extraTextEntries, naming: 'slotStable' })) {
    logger.info('customer log upload: sent')
    return 'sent'
  }
  logger.warning(`customer log upload: the package did not go up (${slot})`)
  // With a granted slot the upload itself went wrong, so another try may work. "notRequested" and
  // "refused" give "failed".
  return slot === 'granted' || slot === 'unavailable' ? 'unavailable' : 'failed'
}

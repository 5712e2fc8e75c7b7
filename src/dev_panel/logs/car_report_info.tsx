/*
 * Lets a person paste an address and send the log files there together with a text on the car
 * session. The view gathers the address and shows the outcome as a message, while the checks and
 * the upload are in a function of their own that answers with text, for failures of the upload
 * too. The recording state is used twice: polled for the note on the screen, and read afresh when
 * a report is asked for.
 */
import { useState } from 'react'
import { aaReportTextEntries, readAaSessionContext } from '#src/car/android_auto/session_context.ts'
import { StandardTextField } from '#src/design_system/controls/inputs/text_fields.tsx'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { useLastBusEvent, usePromised } from '#src/ui/layout/following.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { Text, View } from '#toolkit/views/basic.ts'
import { messagesKey } from '#toolkit/views/message_host.tsx'
import { TextController } from '#toolkit/views/text_input.tsx'
import { useWork } from '../deeds.ts'
import { PanelButton } from '../panel_button.tsx'
import { ReadOut, usePolled } from '../read_out.tsx'

/** Why there are no log files to send: as a note, and as the answer to who tries it all the same. */
const hindrances = {
  off: {
    note: 'Recording is off, so there is nothing to send. Turn on "Record to disk at level" in the Logs section first.',
    answer: 'Recording is off, so there is nothing to send.',
  },
  starting: {
    note: 'Recording is still starting, so there is nothing to send yet.',
    answer: 'Recording is still starting. Try again in a moment.',
  },
  on: undefined,
  // There may be files from before.
  failed: undefined,
} as const

/** Gives what to tell the person. */
export async function reportLastSession(address: string): Promise<string> {
  // Gives null instead of throwing for what isn't a URL, such as `support.example/slot` without a
  // scheme. An `ftp:` address does parse and is refused by its protocol.
  const url = URL.parse(address.trim())
  if (!url || !['https:', 'http:'].includes(url.protocol)) return 'That is not a support upload URL.'
  // Read again here, as the state may have changed since the note was last drawn.
  const hindrance = hindrances[SupportLogs.recording]
  if (hindrance) return hindrance.answer
  Loggers.androidAuto.info('android auto report requested')
  try {
    // The entries are built inside the `try`, so a failure to read the car session gets an answer
    // just as a failed upload does.
    const isSent = await SupportLogs.uploadTo(url, { extraTextEntries: await aaReportTextEntries() })
    return isSent
      ? 'Uploaded the logs and the Android Auto session context.'
      : 'Nothing was uploaded. The log holds the reason.'
  } catch (error) {
    // Only the name is logged and shown. The message of the error may hold the address with its
    // signature.
    const name = errorNameOf(error)
    Loggers.androidAuto.warning(`android auto report failed (${name})`)
    return `Could not build the report (${name}).`
  }
}

/** Sends the logs to support, with how the phone stands to the car, which is shown here. */
export function CarReportInfo() {
  const changedAt = useLastBusEvent('bits.updated', 'MusicAppSharedEvent.carConnectionChanged')
  // Read again whenever the car connection changes, as the time of that event is the key.
  const situation = usePromised(() => readAaSessionContext(), changedAt)
  const hindrance = hindrances[usePolled(() => SupportLogs.recording)]
  // Kept in state so that the same controller, and with it the typed address, lasts from one
  // drawing to the next.
  const [address] = useState(() => new TextController())
  const messages = useInherited(messagesKey)
  // The button is disabled while this runs, so that a second tap doesn't send the logs twice.
  const [isSending, send] = useWork('reporting', async () => {
    const text = await reportLastSession(address.text)
    messages?.show({ text })
  })
  return (
    <View style={{ gap: 8 }}>
      <Text>
        Uploads the log files on disk plus the current Android Auto session context. Paste the upload URL
        support gave you.
      </Text>
      <StandardTextField
        editingController={address}
        hintText="Support upload URL"
        textInputType="url"
        autoCorrect={false}
        automationId="dev_panel_upload_url"
      />
      {hindrance && <Text>{hindrance.note}</Text>}
      <PanelButton enabledState={isSending ? 'disabled' : 'enabled'} onTap={send}>
        Report Last Session
      </PanelButton>
      {situation !== undefined && <ReadOut lines={[situation]} />}
    </View>
  )
}

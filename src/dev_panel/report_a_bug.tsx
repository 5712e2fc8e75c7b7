/*
 * Shows the latest developer log entries and sends a bug description together with them. The
 * description lives in a text controller and is also written to the kept values with each change,
 * from where a newly mounted form takes it up again. Sending reads the log at that moment, hands
 * everything to the bug reporting manager and closes the route without waiting for the result.
 */
import { useState } from 'react'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { formatTimeAgo } from '#common/time_ago.ts'
import type { Core } from '#src/core/core.ts'
import { TarnTextField } from '#src/design_system/controls/inputs/tarn_text_field.tsx'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import { hideSecrets } from '#src/logging/hide_secrets.ts'
import { Logger } from '#src/logging/logger.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { keptValuesKey } from '#toolkit/views/kept_values.ts'
import { messagesKey } from '#toolkit/views/message_host.tsx'
import { TextController } from '#toolkit/views/text_input.tsx'
import { PanelButton } from './panel_button.tsx'
import { ReadOut, usePolled } from './read_out.tsx'
import { noReports } from './report_button.tsx'

/**
 * Both the log on screen and the one sent with a report stop at this many entries.
 */
const mostEntries = 15

/** The latest doings, newest first. */
const recentInformation = (): string[] =>
  DeveloperInfo.entries
    .slice(-mostEntries)
    .reverse()
    .map(({ time, text, count }) => `[${formatTimeAgo(time)}] ${text}${count === 1 ? '' : ` (x${count})`}`)

/**
 * Polling also keeps the ages current, since they are worked out anew at each read.
 */
export const DevLog = () => <ReadOut lines={usePolled(recentInformation)} />

const draftKey = 'description of a bug'

/** What was written stays when the section is collapsed, so that one can look something up. */
export function BugForm({ core }: { core: Core }) {
  const context = useViewContext()
  const messages = useInherited(messagesKey)
  const kept = useInherited(keptValuesKey)
  // The initialiser runs once per mounting. Without a kept draft, or without a place for kept
  // values, the controller gets undefined.
  const [description] = useState(() => new TextController(kept?.read(draftKey) as string | undefined))
  const send = () => {
    const { bugReportingManager } = core
    // Returns before anything is sent or closed, so the text stays in the field.
    if (!bugReportingManager.isEnabled) return messages?.show({ text: noReports })
    const { text } = description
    Logger.named('DeveloperInfo').fine(text)
    // ReadOut hides secrets for the screen only; these lines take another way out and need the
    // same treatment here.
    const recent = hideSecrets(
      recentInformation()
        .map(line => `${line}\n`)
        .join(''),
    )
    unawaited(bugReportingManager.reportBug(new Date(clock.now()), text, recent), 'reporting a bug')
    context.route?.close()
  }
  return (
    <View ref={context.ref} style={{ gap: 8 }}>
      <TarnTextField
        editingController={description}
        hintText="What went wrong?"
        multiline
        onChanged={text => kept?.write(draftKey, text)}
        automationId="dev_panel_bug_description_field"
      />
      <PanelButton automationId="dev_panel_submit_bug" onTap={send}>
        Submit
      </PanelButton>
    </View>
  )
}

/*
 * Renders a panel button that sends a titled measurement report, or shows a message when reporting
 * is off. The caller gives a function instead of a text, so that the report is generated at the
 * tap and is as new as possible.
 */
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { ButtonProps } from '#src/design_system/controls/buttons/buttons.tsx'
import type { BugReportingManager } from '#src/support/bug_reporting_manager.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { messagesKey } from '#toolkit/views/message_host.tsx'
import { PanelButton } from './panel_button.tsx'

/**
 * Asks only for the two members used here, so a caller needs no whole Core.
 */
export interface ReportingCore {
  readonly bugReportingManager: Pick<BugReportingManager, 'isEnabled' | 'reportPerformanceData'>
}

export const noReports = 'This build sends no reports'

interface ReportButtonProps extends Omit<ButtonProps, 'onTap'> {
  core: ReportingCore
  title: string
  data: () => string
}

/** Sends to the maker what was measured. */
export function ReportButton({ core: { bugReportingManager }, title, data, ...props }: ReportButtonProps) {
  const messages = useInherited(messagesKey)
  const report = () => {
    // Checked first: `data` isn't even called when nothing can be sent.
    if (!bugReportingManager.isEnabled) return messages?.show({ text: noReports })
    const reporting = bugReportingManager.reportPerformanceData(new Date(clock.now()), title, data())
    unawaited(reporting, `reporting “${title}”`)
  }
  return <PanelButton {...props} onTap={report} />
}

import { clock } from '#common/clock.ts'
import type { ButtonProps } from '#src/design_system/controls/buttons/buttons.tsx'
import type { BugReportingManager } from '#src/support/bug_reporting_manager.ts'
import { useDeeds } from './deeds.ts'
import { PanelButton } from './panel_button.tsx'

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
  const act = useDeeds()
  const report = async () => {
    if (!bugReportingManager.isEnabled) return noReports
    await bugReportingManager.reportPerformanceData(new Date(clock.now()), title, data())
    return 'Reported'
  }
  return <PanelButton {...props} onTap={() => act('Report', report)} />
}

import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import type { BugReportingManager } from '#src/support/bug_reporting_manager.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { PanelButton } from '../panel_button.tsx'
import { ReadOut } from '../read_out.tsx'

interface ReportingCore {
  readonly bugReportingManager: Pick<BugReportingManager, 'reportPerformanceData'>
}

/** Shows developers what took how long when the application started, and lets them send it to the maker. */
export function StartupProfilingInfo({ core }: { core: ReportingCore }) {
  const report = AppStartupProfiler.instance.generateReport()
  const send = () =>
    unawaited(
      core.bugReportingManager.reportPerformanceData(
        new Date(clock.now()),
        'App startup profiling',
        `\`\`\`${report}\`\`\``,
      ),
      'reporting the startup profile',
    )
  return (
    <View style={{ gap: 8 }}>
      <ScrollView horizontal>
        <ReadOut lines={report.split('\n')} />
      </ScrollView>
      <PanelButton onTap={send}>Report startup profiling data</PanelButton>
    </View>
  )
}

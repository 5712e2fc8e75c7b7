/*
 * Shows the startup profile as lines of fixed-width text and sends the same text on request. The
 * report is generated while rendering, and the button's function holds on to it, so what is sent
 * is exactly what is on screen.
 */
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { SecondaryButton } from '#src/design_system/controls/buttons.tsx'
import type { BugReportingManager } from '#src/support/bug_reporting_manager.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/**
 * Only the one method is needed, so anything that has it will do as core.
 */
interface ReportingCore {
  readonly bugReportingManager: Pick<BugReportingManager, 'reportPerformanceData'>
}

/** Shows developers what took how long when the application started, and lets them send it to the maker. */
export function StartupProfilingInfo({ core }: { core: ReportingCore }) {
  // Generated again with each render; nothing here polls or listens, so the text stays until the
  // parent renders this view again.
  const report = AppStartupProfiler.instance.generateReport()
  // The three backticks around the text mark it as a code block in Markdown, which keeps its
  // columns aligned. The screen gets the same effect from the fixed-width font, with long lines
  // scrolled sideways instead of wrapped.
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
    <View>
      <ScrollView horizontal>
        <View>
          {report.split('\n').map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines of one text
            <Text key={index} numberOfLines={1} style={{ fontFamily: 'Menlo' }}>
              {line}
            </Text>
          ))}
        </View>
      </ScrollView>
      <SecondaryButton onTap={send}>Report startup profiling data</SecondaryButton>
    </View>
  )
}

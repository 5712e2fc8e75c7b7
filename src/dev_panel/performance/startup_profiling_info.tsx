import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { ReadOut } from '../read_out.tsx'
import { ReportButton, type ReportingCore } from '../report_button.tsx'

/** Shows developers what took how long when the application started, and lets them send it to the maker. */
export function StartupProfilingInfo({ core }: { core: ReportingCore }) {
  const report = AppStartupProfiler.instance.generateReport()
  return (
    <View style={{ gap: 8 }}>
      <ScrollView horizontal accessibilityLabel="Startup profile">
        <ReadOut lines={report.split('\n')} />
      </ScrollView>
      <ReportButton core={core} title="App startup profiling" data={() => `\`\`\`${report}\`\`\``}>
        Report startup profiling data
      </ReportButton>
    </View>
  )
}

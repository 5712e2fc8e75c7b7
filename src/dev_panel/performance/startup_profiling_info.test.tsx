import { expect, test, vi } from 'vitest'
import { AppStartupProfiler } from '#src/analytics/app_startup_profiler.ts'
import { mount } from '#toolkit/testing/mount.tsx'
import { StartupProfilingInfo } from './startup_profiling_info.tsx'

test('developers see what took how long at the start, and can send it', async () => {
  // Before mounting, because the report is generated while the view renders.
  AppStartupProfiler.instance.start()
  const reportPerformanceData = vi.fn(async () => {})
  const screen = mount(
    <StartupProfilingInfo core={{ bugReportingManager: { isEnabled: true, reportPerformanceData } }} />,
  )
  expect(screen.text).toContain('| Startup initiated')
  await screen.tap(screen.all(({ props }) => props.accessibilityRole === 'button')[0]!)
  // The s flag lets the dot match line breaks, as the fenced report has several lines.
  const report = expect.stringMatching(/^```\| Event.*```$/s)
  expect(reportPerformanceData).toHaveBeenCalledWith(expect.any(Date), 'App startup profiling', report)
})

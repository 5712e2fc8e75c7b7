import type { DevPanelSection } from './dev_panel_section.ts'
import { StartupProfilingInfo } from './startup_profiling_info.tsx'

/** All that the panel shows, in this order. */
export const devPanelSections: readonly DevPanelSection[] = [
  { title: 'Startup profiling', Content: StartupProfilingInfo },
]

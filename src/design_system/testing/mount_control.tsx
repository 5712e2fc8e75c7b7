/*
 * Wraps a control in the theme, localizations and input diagnostics it reads from the tree, mounts
 * it, and collects its reports as strings. Both the first mounting and later calls of `show` go
 * through the same wrapper, so a control keeps its surroundings when its properties change.
 */
import type { ReactNode } from 'react'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { type MountedView, mount } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { type InputDiagnostics, inputDiagnosticsKey } from '../log_points/ui_log_point.tsx'
import { TarnTheme } from '../themes/theme.tsx'

/** Shows a control in the light theme, in English; `reports` gets what it tells of its input: "button: pressed". */
export function mountControl(view: ReactNode) {
  // One array serves the whole life of the mounted view. Reports from before and after a `show`
  // pile up in it in order, and nothing here empties it.
  const reports: string[] = []
  // Receives string reports alone; what a control sends to `receiveInt` or `receiveDouble` is not
  // recorded. A `UiLogPoint` inside the view brings diagnostics of its own, so reports from below
  // it go to the logger and not into `reports`.
  const diagnostics: InputDiagnostics = {
    receiveString: ({ description, value }) => reports.push(`${description}: ${value}`),
  }
  const around = (view: ReactNode) => (
    <TarnTheme type="light">
      <Localizations locale={new Locale('en')}>
        <Inherited of={inputDiagnosticsKey} value={diagnostics}>
          {view}
        </Inherited>
      </Localizations>
    </TarnTheme>
  )
  const screen: MountedView = mount(around(view))
  // Use this `show` rather than the one on `screen`, which would put the view in place without
  // theme, locale and diagnostics.
  return { screen, reports, show: (view: ReactNode) => screen.show(around(view)) }
}

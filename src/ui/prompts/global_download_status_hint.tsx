/*
 * Draws an icon button that opens the download browser, wrapped in a log point with a fixed
 * description; it reads no download state.
 */
import { InteractiveIcon } from '#src/design_system/controls/interactive_icon.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { Navigate } from '#src/ui/app_body/navigate.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'

/** Leads to the downloads. It doesn't tell yet how they are getting on. */
export function GlobalDownloadStatusHint() {
  // Handed to `Navigate` on tap, so the navigation starts from the place in the tree where this
  // icon stands.
  const context = useViewContext()
  const s = useS()
  return (
    <UiLogPoint itemDescription="Go To Downloads">
      <InteractiveIcon
        icon={61736}
        size={29}
        hitAreaPadding={{ paddingHorizontal: 16 }}
        defaultColorId={colorIds.secondaryText}
        automationId="home_downloads"
        accessibilityLabel={s.downloads}
        onTap={() => Navigate.downloadBrowser(context)}
      />
    </UiLogPoint>
  )
}

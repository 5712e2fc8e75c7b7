/*
 * Shows toggles for a search radius and for languages in a drawer menu and reports each switch to
 * the caller at once. The current choice lives in two variables inside `show`; a switch updates
 * one of them, calls the matching callback and then asks the drawer to rebuild, so that the rows
 * are made again from the new values.
 */
import { unawaited } from '#common/failures.ts'
import { PrimaryDrawerMenu } from '#src/design_system/controls/drawer_menus.tsx'
import { PrimaryDrawerRebuildRequestNotification } from '#src/design_system/controls/primary_drawer.tsx'
import { S } from '#src/l10n/s.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { headingRow, ResetLink, separatorRow, toggleRow } from './activity_rows.tsx'

/** In kilometres. */
const radii = [25, 50, 100, 250, 500]

export interface StationFilterMenuOptions {
  /** How far local stations may be away, in kilometres; none: as the server thinks. */
  radius: number | undefined
  onRadiusChanged: (radius: number | undefined) => void
  languages: readonly string[]
  selectedLanguages: ReadonlySet<string>
  onLanguagesChanged: (languages: ReadonlySet<string>) => void
}

/** By what the stations of a page are chosen. Each change counts at once. */
export const StationFilterMenu = {
  show(context: ViewContext, options: StationFilterMenuOptions): void {
    // Working copies, because `options` keeps the values from the moment the menu was opened and
    // rows built from it would never change.
    let { radius } = options
    let selected = options.selectedLanguages
    const menu = new PrimaryDrawerMenu({
      itemsBuilder: inside => {
        const s = S.of(inside)
        const rebuild = () => inside.notify(new PrimaryDrawerRebuildRequestNotification())
        const choose = (languages: Iterable<string>) => {
          // A new set each time, so the one the caller passed in is never altered.
          selected = new Set(languages)
          options.onLanguagesChanged(selected)
          rebuild()
        }
        const languageRow = (language: string) =>
          toggleRow({
            automationId: `${language}_language_filter`,
            text: language,
            isOn: selected.has(language),
            // With French and Dutch on, switching Dutch off hands `choose` a list of French alone;
            // switching it on again appends it at the end.
            onSwitched: isOn =>
              choose(isOn ? [...selected, language] : [...selected].filter(other => other !== language)),
          })
        return [
          headingRow(s.localStationsRadius),
          ...radii.map(distance =>
            toggleRow({
              automationId: `${distance}_km_radius_filter`,
              text: s.xKilometerRadius(distance),
              isOn: distance === radius,
              onSwitched: isOn => {
                // One variable for all distances keeps at most one toggle on: with 25 on,
                // switching 50 on sets 50, and the rebuild shows 25 as off. Switching 50 off
                // leaves undefined, so no distance is on.
                radius = isOn ? distance : undefined
                options.onRadiusChanged(radius)
                rebuild()
              },
            }),
          ),
          ...(options.languages.length > 0
            ? [
                separatorRow,
                headingRow(s.languages, undefined, <ResetLink onTap={() => choose([])} />),
                ...options.languages.map(languageRow),
              ]
            : []),
        ]
      },
      selectionHandler: () => false,
    })
    unawaited(menu.show(context), 'the filter of the stations')
  },
}

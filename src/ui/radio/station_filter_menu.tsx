/*
 * Shows a menu of switches for the radius of local stations and for languages. The menu holds the
 * current selection in a notifier; a tap replaces that value, for which the items are built again,
 * and then tells the caller. The options are read once, at opening, so what the caller changes
 * later doesn't reach a menu that is already open.
 */
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { S } from '#src/l10n/s.ts'
import { divider, restingHeading } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListMenu, type ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import { headingWithReset, toggleItem } from '#src/ui/menus/switch_items.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** In kilometres. */
const radii = [25, 50, 100, 250, 500]

export interface StationFilterMenuOptions {
  /** How far local stations may be away, in kilometres; none: as the server thinks. */
  radius: number | undefined
  /**
   * Gets `undefined` when the radius that was on is switched off.
   */
  onRadiusChanged: (radius: number | undefined) => void
  languages: readonly string[]
  selectedLanguages: ReadonlySet<string>
  /**
   * Gets the whole new selection and not just the language tapped; after a reset it is empty.
   */
  onLanguagesChanged: (languages: ReadonlySet<string>) => void
}

/** By what the stations of a page are chosen. Each change counts at once. */
export const StationFilterMenu = {
  show(context: ViewContext, options: StationFilterMenuOptions): void {
    const s = S.of(context)
    const { languages, onRadiusChanged, onLanguagesChanged } = options
    const filter = new ValueNotifier({ radius: options.radius, selected: options.selectedLanguages })
    const chooseRadius = (radius: number | undefined) => {
      // A new object each time, with the other half copied over, so a change of radius keeps the
      // languages.
      filter.value = { ...filter.value, radius }
      onRadiusChanged(radius)
    }
    const chooseLanguages = (selected: ReadonlySet<string>) => {
      filter.value = { ...filter.value, selected }
      onLanguagesChanged(selected)
    }
    const items = (): ListMenuItem[] => {
      const { radius, selected } = filter.value
      return [
        restingHeading(s.localStationsRadius),
        ...radii.map(distance =>
          toggleItem({
            automationId: `${distance}_km_radius_filter`,
            text: s.xKilometerRadius(distance),
            isOn: distance === radius,
            // At most one radius is on, since all switches compare with the same value: with 50
            // on, a tap on 100 moves the selection, and a tap on 50 clears it.
            onSwitched: isOn => chooseRadius(isOn ? distance : undefined),
          }),
        ),
        divider,
        ...(languages.length > 0
          ? [headingWithReset(s.languages, undefined, () => chooseLanguages(new Set()))]
          : []),
        ...languages.map(language =>
          toggleItem({
            automationId: `${language}_language_filter`,
            text: language,
            isOn: selected.has(language),
            // Adds the language if it is missing and removes it if it is there, always in a new
            // set, so the caller's own set stays as it was. From {Deutsch}, Español gives both and
            // Deutsch gives an empty set.
            onSwitched: () => chooseLanguages(selected.symmetricDifference(new Set([language]))),
          }),
        ),
      ]
    }
    const menu = ListMenu.showWithListMenuItemsBuilder(context, items, { listenable: filter })
    unawaited(menu, 'the filter of the stations')
  },
}

/*
 * Builds the two menus of the equaliser, one with actions on the selected band and one to choose a
 * type of filter, and the icon of such a type. Both menus are lists of rows below a title and a
 * divider. The first changes the band through the editor itself, while the second hands the chosen
 * type to its caller.
 */
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { S } from '#src/l10n/s.ts'
import type { ParametricEqBandType } from '#src/records/sound/parametric_eq.ts'
import { actionRow, divider, header } from '#src/ui/menus/common_list_menu_items.tsx'
import { IconRegion, ListMenu, type ListMenuItem } from '#src/ui/menus/list_menu.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { bandTypes, titleForBandType } from './band_rules.ts'
import type { EqualizerEditor } from './equalizer_editor.ts'

const titleRow = (bodyTextType: 'bodyText1' | 'bodyText2', title: string) =>
  header(<BodyText bodyTextType={bodyTextType}>{title}</BodyText>)

/** What can be done with the selected band as a whole. */
export const DspEqualizerEditBandMenu = {
  // Resolves with undefined, without opening a menu, where no band is selected.
  show(context: ViewContext, editor: EqualizerEditor): Promise<string | undefined> {
    const [id, band] = [editor.selectedBandId, editor.selectedBand]
    if (id === undefined || !band) return Promise.resolve(undefined)
    // Binds a change to the curve shown now, while the menu is being built. If another curve has
    // come up by the time a row is chosen, the same id would mean a different band there, and the
    // change is not made.
    const act = (change: () => void) => editor.forThisCurve(change)
    // Ids count from 0 and titles from 1, so the band '0' is headed as band 1.
    return ListMenu.show(context, [
      titleRow('bodyText1', S.of(context).bandX(String(Number(id) + 1))),
      divider,
      actionRow(
        context,
        band.isEnabled ? 'disableBand' : 'enableBand',
        act(() => editor.toggleBand(id)),
      ),
      actionRow(
        context,
        'resetBandToDefault',
        act(() => editor.resetBand(id)),
      ),
      actionRow(
        context,
        'removeBand',
        act(() => editor.removeBand(id)),
      ),
    ])
  },
}

/** What kinds of filters there are. */
export const DspEqBandTypeMenu = {
  // With `current` undefined no row is highlighted. `onChosen` is also called when the current
  // type is chosen again.
  show(
    context: ViewContext,
    current: ParametricEqBandType | undefined,
    onChosen: (type: ParametricEqBandType) => void,
  ): Promise<string | undefined> {
    const row = (type: ParametricEqBandType): ListMenuItem => {
      const isCurrent = type === current
      const colorId = isCurrent ? colorIds.action : colorIds.title
      const icon = <DspEqBandTypeIcon bandType={type} colorId={colorId} />
      return {
        type: 'row',
        icon,
        content: (
          <View style={{ flexDirection: 'row', alignItems: 'center' }}>
            <IconRegion>{icon}</IconRegion>
            <BodyText bodyTextType="bodyText1" highlightValue={isCurrent} colorId={colorId}>
              {titleForBandType(context, type)}
            </BodyText>
          </View>
        ),
        automationId: `dsp_eq_band_type_${type}`,
        onSelected() {
          onChosen(type)
          return true
        },
      }
    }
    return ListMenu.show(context, [titleRow('bodyText2', S.of(context).type), divider, ...bandTypes.map(row)])
  },
}

/**
 * Has to be rendered as an element, not called as a function, because it uses a hook for its
 * colour.
 */
export const DspEqBandTypeIcon = ({
  bandType,
  colorId,
}: {
  /**
   * Doubles as the name of the icon, so a new type of band needs an icon that is called the same.
   */
  bandType: ParametricEqBandType
  colorId: string
}) => <Icon name={bandType} size={30} style={{ color: useThemeColor(colorId) }} />

/*
 * Shows the headphones and the equaliser preset that are set at present, as two rows with the same
 * props. The first names maker and model and opens the drawer for another choice; the second names
 * the preset's author, clears the choice or takes a newer version. What is drawn comes from the
 * settings handed in, while changes go through the core. Neither row keeps state of its own, so a
 * change shows once new settings are passed in.
 */
import { unawaited } from '#common/failures.ts'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { TarnOpenHeadphonesDatabaseBrowser } from '#src/dsp/headphones/open_headphones_database_browser.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { HeadphoneEqSettings } from '#src/records/sound/dsp_settings.ts'
import { PrimaryBodyTextLink } from '#src/ui/toasts/body_text_links.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { DspSettingsTextSize } from '../drawers/dsp_settings_drawer_parts.tsx'
import { applyUpdate, type HeadphoneEqCore, updateOf } from './chosen_headphones.ts'
import type { HeadphoneDatabaseLoader } from './headphone_database_loader.ts'
import { DspHeadphoneEqPresetSelectionDrawer } from './headphone_eq_preset_selection_drawer.tsx'
import { HeadphonePresetMenu } from './headphone_preset_menu.tsx'
import { DspHeadphoneCardText, DspHeadphoneProductName, ProductLineArt } from './headphone_rows.tsx'

export interface SelectedPresetRowProps {
  core: HeadphoneEqCore
  loader: HeadphoneDatabaseLoader
  /**
   * Has to be the settings of the preset selected in the core: the rows draw this object, but
   * clearing works on whatever preset the core has selected.
   */
  headphoneEq: HeadphoneEqSettings
  textSize: DspSettingsTextSize
}

const row = { flexDirection: 'row', alignItems: 'center' } as const

/** Whose preset it is. */
export function DspHeadphoneSelectedPresetRow({
  core,
  loader,
  headphoneEq,
  textSize,
}: SelectedPresetRowProps) {
  const s = useS()
  const context = useViewContext()
  // Vendor and product may both be missing. The texts are then empty and the picture falls back to
  // its icon, so the row keeps its place and the link for choosing stays within reach.
  const { vendor, product, repositoryUrl } = headphoneEq
  // In the large layout the height of 96 less the padding of 24 gives 72, the size of the picture.
  // In the small one 78 less 16 gives 62, which leaves room around a picture of 44.
  const isLarge = textSize === 'large'
  const small = isLarge ? 'bodyText1' : 'bodyText3'
  // A tap handler returns nothing, so no one could wait for the drawer's promise; it is handed
  // over together with a few words that say what was going on. The drawer opens from the context
  // that is tied to the outer view by its ref.
  const changePreset = () =>
    unawaited(
      DspHeadphoneEqPresetSelectionDrawer.show(context, core, loader, headphoneEq),
      'choosing headphones',
    )
  return (
    <View
      ref={context.ref}
      style={[row, { height: isLarge ? 96 : 78, marginHorizontal: 16, paddingBottom: isLarge ? 24 : 16 }]}
    >
      <ProductLineArt
        url={product && TarnOpenHeadphonesDatabaseBrowser.getProductLineArtPng(repositoryUrl, product)}
        size={isLarge ? 72 : 44}
      />
      <View style={{ flex: 1, minWidth: 0, marginStart: 8, marginEnd: 4 }}>
        <BodyText
          bodyTextType={small}
          wrapText={false}
          overflowType="ellipsis"
          automationId="dsp_headphone_selected_vendor"
        >
          {vendor?.name ?? ''}
        </BodyText>
        <DspHeadphoneProductName
          text={product?.name ?? ''}
          textSize={textSize}
          automationId="dsp_headphone_selected_product"
        />
      </View>
      <PrimaryBodyTextLink
        text={inCapitals(s.changePreset)}
        bodyTextType={small}
        highlightValue
        onTap={changePreset}
        automationId="dsp_headphone_change_preset_label"
      />
    </View>
  )
}

/** Whose curve it is, and whether there is a better one by now. */
export function DspHeadphoneSelectedPresetDetailsRow({
  core,
  loader,
  headphoneEq,
  textSize,
}: SelectedPresetRowProps) {
  const s = useS()
  const isLarge = textSize === 'large'
  const backgroundColor = useThemeColor(colorIds.tint)
  const iconColor = useThemeColor(colorIds.title)
  // Worked out afresh on each render by comparing the settings with the loader's database. It is
  // undefined while no database is loaded or when the preset there is the same, and the lower part
  // is then left out. With a chosen gain of -3 and -6 in the database there is an update; after
  // applying it both are -6 and the offer disappears. Nothing here listens to the loader, so a
  // database that arrives later counts from the next render.
  const update = updateOf(headphoneEq, loader.browser)
  // Spread first into both texts, so that the title flag and the ids are all that differ between
  // them.
  const texts = { textSize, overflowType: 'ellipsis' } as const
  // The card has padding at its start but none at its end. There the links bring their own margin,
  // 24 or 16 in both lines, so "clear" and "update" end at the same edge; a change to one margin
  // has to be made to the other too.
  return (
    <View
      style={{
        marginHorizontal: 16,
        marginBottom: isLarge ? 24 : 16,
        paddingStart: isLarge ? 24 : 12,
        paddingVertical: isLarge ? 16 : 12,
        gap: 8,
        borderRadius: 8,
        backgroundColor,
      }}
    >
      <View style={row}>
        <View style={{ flex: 1, minWidth: 0, gap: 2 }}>
          <DspHeadphoneCardText
            {...texts}
            text={headphoneEq.equalizer?.author ?? ''}
            isTitle
            automationId="dsp_headphone_equalizer_author"
          />
          <DspHeadphoneCardText
            {...texts}
            text={headphoneEq.equalizer?.details ?? ''}
            automationId="dsp_headphone_equalizer_details"
          />
        </View>
        <PrimaryBodyTextLink
          text={inCapitals(s.clear)}
          bodyTextType={isLarge ? 'bodyText1' : 'bodyText3'}
          highlightValue
          onTap={() => HeadphonePresetMenu.clearSelectedHeadphonePreset(core)}
          automationId="dsp_headphone_clear_label"
          style={{ marginStart: 12, marginEnd: isLarge ? 24 : 16 }}
        />
      </View>
      {update && (
        <View style={row}>
          <Icon name="info" size={32} style={{ color: iconColor }} />
          <BodyText
            bodyTextType="bodyText2"
            automationId="dsp_headphone_updated_preset_message"
            style={{ flex: 1 }}
          >
            {s.theresAnUpdatedVersionOfThisPreset}
          </BodyText>
          <PrimaryTextLink
            text={s.update}
            onTap={() => applyUpdate(core, update)}
            automationId="dsp_headphone_updated_preset_action"
            style={{ marginHorizontal: isLarge ? 24 : 16 }}
          />
        </View>
      )}
    </View>
  )
}

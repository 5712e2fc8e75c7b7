/*
 * Draws the sound presets as a horizontal row of round tiles, led by one that makes a new preset.
 * The carousel reads the list and the selection from the presets manager and hands each tile its
 * preset and whether it is selected; those two decide what a tap does. Tiles change nothing in the
 * list themselves: they select through the manager or open a menu or a drawer. The selected tile
 * of a virtual preset is also wrapped in a balloon, whose dismissals are kept by device in the
 * preferences.
 */
import { memo, type ReactNode, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { GenericItemTile } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { Overlays } from '#src/ui/overlays/overlays.tsx'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { SelectedItemScrollToWrapper } from '#src/ui/scrolling/scroll_helpers.tsx'
import {
  BalloonTooltipController,
  BaseBalloonTooltip,
  defaultTooltipForegroundColorId,
} from '#src/ui/tooltips/balloon_tooltip.tsx'
import { useAnswerOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { type SoundCore, useOfPresets } from '../drawers/dsp_preset_change_builder.tsx'
import { DspPresetImage, DspUnsavedPresetIndicator } from './dsp_preset_icons.tsx'
import { DspPresetMenu } from './dsp_preset_menu.tsx'
import { DspPresetModificationDrawer } from './dsp_preset_modification_drawer.tsx'
import { NewPresetIcon } from './dsp_preset_row.tsx'

/**
 * The fields of a preset that matter to the row. They are joined into one string, which compares
 * by value where new arrays would differ each time. The sound settings aren't among them, so a
 * change of those alone leaves the string as it was.
 */
const seen = ({ dspPresetId, name, icon, isVirtual }: DSPPreset) => [dspPresetId, name, icon, isVirtual]

/** The presets for the output device. A tap selects one; a tap on the selected one asks what to do with it. */
export const DspPresetCarousel = memo(({ core }: { core: SoundCore }) => {
  // Without a manager there is no selection and the list is empty, which leaves the tile for a new
  // preset by itself.
  const { dspPresetsManager: manager } = core
  useOfPresets(core, manager =>
    JSON.stringify([seen(manager.selectedPreset), ...manager.listPresets().map(seen)]),
  )
  const selected = manager?.selectedPreset
  const presets = manager?.listPresets() ?? []
  // Virtual presets come first. Filtering twice keeps the manager's order within both groups: A,
  // V, B with V virtual becomes V, A, B.
  const inOrder = [
    ...presets.filter(({ isVirtual }) => isVirtual),
    ...presets.filter(({ isVirtual }) => !isVirtual),
  ]
  return (
    <UiLogPoint itemDescription="DSP Preset Carousel">
      <Carousel
        height={100}
        itemWidth={72}
        itemSpacing={8}
        automationId="dsp_presets_row"
        items={[
          <NewDSPPresetTile key="new" core={core} />,
          ...inOrder.map(preset => {
            // Compared by id, so it doesn't matter whether the manager hands out the same object
            // for the selection and for the list.
            const isSelected = preset.dspPresetId === selected?.dspPresetId
            return (
              <SelectedItemScrollToWrapper key={preset.dspPresetId} isSelected={isSelected}>
                <DSPPresetTile core={core} preset={preset} isSelected={isSelected} />
              </SelectedItemScrollToWrapper>
            )
          }),
        ]}
      />
    </UiLogPoint>
  )
})

interface TileProps {
  /**
   * Also what screen readers are told and part of the name in the log.
   */
  title: string
  image: ReactNode
  isSelected?: boolean
  isVirtual?: boolean
  onTap: () => void
  onLongPress?: () => void
  automationId: string
}

/**
 * The caption is 72 wide, as is an item of the carousel, while the image is 64 and its highlight a
 * full circle with a radius of 32. A virtual preset has its title in italics and keeps the paler
 * colour even when it is selected.
 */
const Tile = ({ title, isSelected = false, isVirtual = false, automationId, ...props }: TileProps) => (
  <UiLogPoint itemDescription={`DSP Preset Tile - ${title}`}>
    <GenericItemTile
      {...props}
      width={64}
      height={64}
      highlightOverlayShape={{ borderRadius: 32 }}
      accessibilityLabel={title}
      automationId={automationId}
      captionWidth={72}
      caption={
        <View style={{ flexDirection: 'row', gap: 4 }}>
          <DspUnsavedPresetIndicator isVisible={false} />
          <BodyText
            bodyTextType="bodyText3"
            highlightValue={isSelected}
            colorId={isSelected && !isVirtual ? colorIds.title : colorIds.tertiaryText}
            fontStyle={isVirtual ? 'italic' : undefined}
            alignment="center"
            maxTextLines={2}
            overflowType="clip"
            automationId={derivedAutomationId(automationId, 'title')}
            style={{ flex: 1 }}
          >
            {title}
          </BodyText>
        </View>
      }
    />
  </UiLogPoint>
)

function NewDSPPresetTile({ core }: { core: SoundCore }) {
  const context = useViewContext()
  const s = useS()
  // A wide screen has its own wording for the label.
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <View ref={context.ref}>
      <Tile
        title={isWideScreen ? s.newPresetTabletLabel : s.newPreset}
        image={<NewPresetIcon />}
        onTap={() => unawaited(new DspPresetModificationDrawer(core).show(context), 'making a preset')}
        automationId="dsp_preset_new"
      />
    </View>
  )
}

interface DSPPresetTileProps {
  core: SoundCore
  preset: DSPPreset
  isSelected: boolean
}

/**
 * A tap on a tile that isn't selected selects it. On the selected one it opens the menu, or for a
 * virtual preset the drawer that saves it. A long press opens the menu of a preset that isn't
 * virtual, selected or not, without selecting it first.
 */
function DSPPresetTile({ core, preset, isSelected }: DSPPresetTileProps) {
  const context = useViewContext()
  const { name, isVirtual } = preset
  // Its settings may have changed since the tile was drawn.
  const asItIs = () => core.dspPresetsManager?.getPreset(preset.dspPresetId) ?? preset
  // The preset is looked up when the menu is asked for, not when the tile is drawn. If the manager
  // has none with this id any more, the drawn one is used.
  const openMenu = () => unawaited(DspPresetMenu.show(context, core, asItIs()), 'the menu of a preset')
  const save = () =>
    unawaited(new DspPresetModificationDrawer(core, asItIs()).show(context), 'saving a preset')
  const select = () => core.dspPresetsManager?.selectPreset(asItIs())
  const whenSelected = isVirtual ? save : openMenu
  const tile = (
    <Tile
      title={name}
      isSelected={isSelected}
      isVirtual={isVirtual}
      image={<DspPresetImage preset={preset} isSelected={isSelected} />}
      onTap={isSelected ? whenSelected : select}
      onLongPress={isVirtual ? undefined : openMenu}
      automationId="dsp_preset_row"
    />
  )
  // Selecting a virtual preset puts its tile inside another component, so React mounts the tile
  // anew and state held within it doesn't carry over.
  return (
    <View ref={context.ref}>
      {isVirtual && isSelected ? (
        <SavePrompt deviceId={preset.createdForDeviceId} onTap={save}>
          {tile}
        </SavePrompt>
      ) : (
        tile
      )}
    </View>
  )
}

interface SavePromptProps {
  /**
   * Without an id there is nothing to remember a dismissal by, so the prompt stays wanted.
   */
  deviceId: string | undefined
  onTap: () => void
  children: ReactNode
}

/** Reminds the user, until told not to for this device, that what was set for it can be kept as a preset. */
function SavePrompt({ deviceId, onTap, children }: SavePromptProps) {
  const s = useS()
  // Made once and kept in state, so that the controller hidden below is the one the tooltip was
  // given, however often this is drawn.
  const [controller] = useState(() => new BalloonTooltipController())
  const overlays = Overlays.of(useViewContext())
  // Falls back to 0 where there are no overlays to ask.
  const footHeight = useAnswerOf(overlays, () => overlays?.footHeight ?? 0)
  const { dspPreferences: stored } = di.get(PreferencesManager)
  // A function, so each call reads the stored list as it is at that moment, including an id that
  // was added since the last drawing.
  const isWanted = () =>
    deviceId === undefined || !stored.virtualPresetNoSavePromptDeviceIds.includes(deviceId)
  const suppress = () => {
    // The second check keeps an id from being stored twice when this runs again. The list is
    // replaced by a longer one, not extended in place, so the preference itself is assigned.
    if (deviceId !== undefined && isWanted())
      stored.virtualPresetNoSavePromptDeviceIds = [...stored.virtualPresetNoSavePromptDeviceIds, deviceId]
    // Outside the condition, so the balloon also goes when there was nothing to store.
    controller.hide()
  }
  return (
    <BaseBalloonTooltip
      arrowTipDistance={49}
      footHeight={footHeight}
      controller={controller}
      shouldShow={isWanted}
      onClose={suppress}
      content={close => (
        <Pressable
          testID="dsp_preset_save_prompt"
          onPress={() => {
            // The balloon is closed before the drawer for saving is opened.
            close()
            onTap()
          }}
          style={{ margin: -12, padding: 12, paddingEnd: 40 }}
        >
          {/* By keyboard and for screen readers, the close button does this. */}
          <Pressable accessibilityRole="none" focusable={false} onPress={suppress}>
            <BodyText
              bodyTextType="bodyText2"
              colorId={defaultTooltipForegroundColorId}
              maxTextLines={1}
              overflowType="ellipsis"
              automationId="dsp_preset_save_prompt_label"
            >
              {s.saveYourPreset}
            </BodyText>
          </Pressable>
        </Pressable>
      )}
    >
      {children}
    </BaseBalloonTooltip>
  )
}

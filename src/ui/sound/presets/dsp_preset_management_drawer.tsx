/*
 * Opens a drawer that lists the presets for choosing, editing and reordering. The list is split
 * into virtual presets and the user's own, and only the latter can be dragged. A drop goes through
 * a function that splits the manager's list in the same way, moves the one preset and gives the
 * manager the complete new order. Taps on the rows lead to the manager, to the menu of a preset or
 * to the drawer that makes one.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import type { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { S } from '#src/l10n/s.ts'
import { DragHandle, movedItem, ReorderableOptionList } from '#src/ui/controls/reorderable_options.tsx'
import { AccessoryDrawer } from '#src/ui/drawers/accessory_drawer.tsx'
import { StandardScrollView } from '#src/ui/scrolling/standard_scroll_view.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { type SoundCore, useSelectedPreset } from '../drawers/dsp_preset_change_builder.tsx'
import { DspPresetMenu } from './dsp_preset_menu.tsx'
import { DspPresetModificationDrawer } from './dsp_preset_modification_drawer.tsx'
import { DSPPresetRow, NewDSPPresetRow } from './dsp_preset_row.tsx'

/** All presets to choose from, in the user's order. */
export const DSPPresetManagementDrawer = {
  show: (context: ViewContext, core: SoundCore): Promise<void> =>
    new AccessoryDrawer({
      drawerName: 'DSP Settings Drawer',
      look: 'soundSettings',
      appBarHeight: 56,
      header: <SerifHeadingText headingType="heading2">{S.of(context).presets}</SerifHeadingText>,
      children: (
        <StandardScrollView>
          <DSPPresetsReorderableList core={core} />
        </StandardScrollView>
      ),
    }).show(context),
}

/** Moves one of the user's own presets; `to` is a place between them. What was made for a device stays behind them. */
export function movePreset(manager: DSPPresetsManager, from: number, to: number): void {
  // The places count the user's own presets alone, so the list has to be split here just as it is
  // for drawing.
  const { own, virtual } = sorted(manager.listPresets())
  // The manager gets the virtual presets too, not just the part that was reordered. If A, B, C
  // become B, A, C and V is virtual, it receives B, A, C, V.
  manager.reorderPresets([...movedItem(own, from, to), ...virtual])
}

/**
 * Each preset lands in exactly one of the two, and both keep the order they had in the list.
 */
const sorted = (presets: readonly DSPPreset[]) => ({
  own: presets.filter(({ isVirtual }) => !isVirtual),
  virtual: presets.filter(({ isVirtual }) => isVirtual),
})

function DSPPresetsReorderableList({ core }: { core: SoundCore }) {
  // Has to come before the return for a missing manager, since React needs the same hooks to run
  // in every drawing.
  const selected = useSelectedPreset(core)
  const { dspPresetsManager: manager } = core
  if (!manager) return undefined
  const { own, virtual } = sorted(manager.listPresets())
  // Shared by both kinds of preset. A tap selects, even on the row that is already selected; the
  // menu has its own way in, with the context that the row supplies.
  const rowOf = (preset: DSPPreset) => (
    <DSPPresetRow
      preset={preset}
      isSelected={preset.dspPresetId === selected?.dspPresetId}
      onTap={() => manager.selectPreset(preset)}
      onContextMenuTap={context =>
        unawaited(DspPresetMenu.show(context, core, preset), 'the menu of a preset')
      }
      automationId="dsp_preset_list_row"
    />
  )
  // Used for a tap and for the context menu alike, as there is no preset yet that a menu could be
  // about.
  const create = (context: ViewContext) =>
    unawaited(new DspPresetModificationDrawer(core).show(context), 'making a preset')
  // Virtual presets are shown above the user's own, although the stored order has them behind.
  // They stay outside the reorderable list, so its index 0 is the first of the user's own. Its
  // order and its rows must both come from that same array, or an index would point at another
  // preset. Of the 80 for each item, 16 is the padding below the row.
  return (
    <View style={{ paddingTop: 16 }}>
      <Movable isFixed>
        <NewDSPPresetRow onTap={create} onContextMenuTap={create} automationId="dsp_preset_list_new" />
      </Movable>
      {virtual.map(preset => (
        <Movable key={preset.dspPresetId} isFixed>
          {rowOf(preset)}
        </Movable>
      ))}
      <ReorderableOptionList
        order={own.map(({ dspPresetId }) => dspPresetId)}
        itemExtent={80}
        onReorder={(from, to) => movePreset(manager, from, to)}
        itemBuilder={index => <Movable>{rowOf(own[index]!)}</Movable>}
      />
    </View>
  )
}

/**
 * Fixed rows get the handle as well, only disabled. The minimum width of 0 lets a long name shrink
 * within the row instead of pushing it wider.
 */
const Movable = ({ isFixed = false, children }: { isFixed?: boolean; children: ReactNode }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8, paddingStart: 7, paddingBottom: 16 }}>
    <DragHandle isEnabled={!isFixed} automationId="dsp_preset_drag_handle" />
    <View style={{ flex: 1, minWidth: 0 }}>{children}</View>
  </View>
)

import { Fragment, type ReactNode } from 'react'
import type { WidgetSizeCategory } from '#src/design_system/controls/interaction_state.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { BaseDspSettingsDrawer } from '#src/ui/sound/pieces/base_dsp_settings_drawer.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { DspSettingsTextSize } from './dsp_settings_drawer_parts.tsx'

/** On a wide screen it fills the screen, with larger texts. */
export abstract class DspFullScreenSettingsDrawer extends BaseDspSettingsDrawer {
  get textSize(): DspSettingsTextSize {
    return this.isWideScreen ? 'large' : 'standard'
  }

  /** Of radio push buttons. */
  get choiceButtonSize(): WidgetSizeCategory {
    return this.isWideScreen ? 'large' : 'small'
  }

  protected override get appBarHeight(): number {
    return this.isWideScreen ? 96 : 56
  }

  protected override get bodyTopGap(): number {
    return this.isWideScreen ? 6 : 16
  }
}

/**
 * A drawer with one function of the sound processing: what it does, and its controls. On a wide screen the two
 * stand side by side where there is room.
 */
export abstract class DspSettingsDrawer extends DspFullScreenSettingsDrawer {
  /** A section with the description. */
  abstract descriptionSliver(): ReactNode
  /** The sections with the controls, from top to bottom. */
  abstract controlSlivers(): readonly ReactNode[]

  override body(): ReactNode {
    const controls = this.controlSlivers().map((section, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a drawer has the same sections while it is open
      <Fragment key={index}>{section}</Fragment>
    ))
    if (!this.isWideScreen)
      return [<Fragment key="description">{this.descriptionSliver()}</Fragment>, controls]
    return <DspSettingsColumns description={this.descriptionSliver()}>{controls}</DspSettingsColumns>
  }
}

function DspSettingsColumns({ description, children }: { description: ReactNode; children: ReactNode }) {
  const { showsColumnsSideBySide } = useAppUiConfiguration()
  const column = showsColumnsSideBySide ? { flex: 1, minWidth: 0 } : {}
  return (
    <View style={showsColumnsSideBySide ? { flexDirection: 'row', gap: 8 } : {}}>
      <View style={[column, { paddingBottom: 8 }]}>{description}</View>
      <View style={[column, { gap: 16 }]}>{children}</View>
    </View>
  )
}

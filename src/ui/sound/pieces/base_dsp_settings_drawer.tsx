import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import type { DspSettingsChangePriority } from '#src/events/events.ts'
import { AccessoryDrawer } from '#src/ui/drawers/accessory_drawer.tsx'
import { appUiConfigurationOf } from '#src/ui/layout/app_ui_configuration.ts'
import { DescendantChangeableInheritedPadding, useInheritedPadding } from '#src/ui/layout/page_margin.tsx'
import { StandardScrollView } from '#src/ui/scrolling/standard_scroll_view.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** A drawer with settings of the sound. What it changes belongs to the selected preset. */
export abstract class BaseDspSettingsDrawer {
  readonly core: Pick<Core, 'dspPresetsManager'>
  /** As the screen was when the drawer was shown: it fills a wide one, and its controls are larger. */
  isWideScreen = false

  constructor(core: Pick<Core, 'dspPresetsManager'>) {
    this.core = core
  }

  /** Names the drawer where input is logged. */
  abstract readonly diagnosticName: string
  abstract header(): ReactNode

  /** Below each other in a scroll view. None where `wrapBody` has something in its place. */
  body(): ReactNode {
    return undefined
  }

  /** Comes before everything else whenever the drawer is shown. */
  protected init(_context: ViewContext): void {}

  /** Around the scroll view, or in its place. */
  protected wrapBody(scroller: ReactNode): ReactNode {
    return scroller
  }

  protected get appBarHeight(): number {
    return 56
  }

  protected get bodyTopGap(): number {
    return 16
  }

  protected readonly showScrollbar: boolean = false
  protected readonly avoidsKeyboard: boolean = false

  /** Settles when the drawer is closed. What a control that was still held has set by then stays. */
  async show(context: ViewContext): Promise<void> {
    this.isWideScreen = appUiConfigurationOf(context).isWideScreen
    this.init(context)
    await new AccessoryDrawer({
      drawerName: this.diagnosticName,
      header: this.header(),
      appBarHeight: this.appBarHeight,
      look: this.isWideScreen ? 'fullSoundSettings' : 'soundSettings',
      avoidsKeyboard: this.avoidsKeyboard,
      children: (
        <DescendantChangeableInheritedPadding>
          <Padded>
            {this.wrapBody(
              <StandardScrollView showScrollbar={this.showScrollbar}>
                <View style={{ paddingTop: this.bodyTopGap }}>{this.body()}</View>
              </StandardScrollView>,
            )}
          </Padded>
        </DescendantChangeableInheritedPadding>
      ),
    }).show(context)
    this.core.dspPresetsManager?.finishEdit()
  }

  /** Has the sound follow a change of the selected preset. Without `finalizeChange` the preset isn't stored yet. */
  updateSelectedPreset({
    finalizeChange,
    priority,
  }: {
    finalizeChange?: boolean
    priority?: DspSettingsChangePriority
  } = {}): void {
    const manager = this.core.dspPresetsManager
    manager?.updatePreset(manager.selectedPreset, { commitToStore: finalizeChange, priority })
  }

  /** For a slider, which needs an interactive one for while it moves, and another one for where it ends. */
  standardValueChangeHandler<T>(set: (value: T) => void, isInteractive: boolean): (value: T) => T {
    return value => {
      set(value)
      this.updateSelectedPreset({
        finalizeChange: !isInteractive,
        priority: isInteractive ? 'interactive' : undefined,
      })
      return value
    }
  }
}

const Padded = ({ children }: { children: ReactNode }) => (
  <View style={[{ flex: 1 }, useInheritedPadding()]}>{children}</View>
)

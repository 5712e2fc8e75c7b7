/*
 * Shows the parametric equaliser in a drawer: a header with the switch and the presets, a graph, a
 * row of bands and a wheel for one parameter. One editor and one graph position are made for each
 * opening, and the views below share them. Gestures call the editor, which writes to the selected
 * preset and then notifies; the graph and the row of bands listen to it, so an edit made in one is
 * drawn in the other too. Both shared objects are disposed of once the drawer has closed.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { themeKey } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import type { ParametricEqBandType } from '#src/records/sound/parametric_eq.ts'
import { KeyboardClearanceSlide } from '#src/ui/drawers/keyboard_clearance.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { BaseDspSettingsDrawer } from '#src/ui/sound/pieces/base_dsp_settings_drawer.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { TouchArea } from '#toolkit/views/touch_area.ts'
import { DspSettingsDrawerHeader, DspSettingsDrawerSection } from '../drawers/dsp_settings_drawer_parts.tsx'
import { DspEqualizerPresetPopup } from '../presets/equalizer_preset_menus.tsx'
import { DspEqualizerBandSelectionCarousel } from './band_carousel.tsx'
import { DspEqBandTypeMenu, DspEqualizerEditBandMenu } from './band_menus.tsx'
import { locusEntriesFromParametricEqSettings } from './band_rules.ts'
import { EqualizerEditor, type EqualizerEditorCore } from './equalizer_editor.ts'
import { DspFilterParameterWheel } from './filter_parameter_wheel.tsx'
import { DspEqualizerGraphEditorView } from './graph_editor_view.tsx'
import { DspEqualizerGraphScrollViewPositionController } from './graph_position_controller.ts'

/** Where the curve of the parametric equaliser is drawn. */
export class DspEqualizerSettingsDrawer extends BaseDspSettingsDrawer {
  readonly diagnosticName = 'Equalizer Settings Drawer'
  override readonly core: EqualizerEditorCore
  /**
   * Set by init rather than by the constructor, so init has to run before header, wrapBody or the
   * end of show use them.
   */
  #editor!: EqualizerEditor
  #position!: DspEqualizerGraphScrollViewPositionController
  /**
   * Looked up in init, because header gets no context to find the language with.
   */
  #title = ''

  constructor(core: EqualizerEditorCore) {
    super(core)
    this.core = core
  }

  protected override init(context: ViewContext): void {
    this.#title = S.of(context).equalizer
    const theme = context.read(themeKey)
    this.#editor = new EqualizerEditor(this.core)
    this.#position = new DspEqualizerGraphScrollViewPositionController({
      duration: theme?.durationForAnimationType('autoScrollToPosition'),
      curve: theme?.curveForAnimationType('autoScrollToPosition'),
    })
  }

  override async show(context: ViewContext): Promise<void> {
    try {
      await super.show(context)
    } finally {
      // Runs also when showing fails. Disposing of the editor settles it first, so a drag that was
      // never finished is still stored, and then takes its listener off the presets' manager,
      // which would otherwise keep the editor alive.
      this.#position.dispose()
      this.#editor.dispose()
    }
  }

  protected override get appBarHeight(): number {
    return this.isWideScreen ? 96 : 60
  }

  /**
   * The switch gets a function instead of a value, so the state can be read afresh after each
   * change of the manager. It has to be: any edit of a band turns the equaliser on without the
   * switch being touched, and another preset may be selected meanwhile. Without a manager it reads
   * as off.
   */
  header(): ReactNode {
    const [editor, isWide] = [this.#editor, this.isWideScreen]
    return (
      <DspSettingsDrawerHeader
        title={this.#title}
        changeSource={this.core.dspPresetsManager}
        isEnabled={() => this.core.dspPresetsManager?.selectedPreset.isParametricEqEnabled ?? false}
        onEnabledChanged={isEnabled => editor.setEnabled(isEnabled)}
        indicatorSize={isWide ? 'fullScreenHeader' : 'normal'}
        switchSize={isWide ? 'large' : 'standard'}
        titleBuilder={() => (
          // What is chosen there is for another curve.
          <TouchArea onTouchDown={() => editor.settle()} style={{ marginStart: isWide ? 12 : 0 }}>
            <DspEqualizerPresetPopup core={this.core} title={<Title isWideScreen={isWide} />} />
          </TouchArea>
        )}
      />
    )
  }

  /** The graph takes the room that there is, so nothing scrolls. */
  protected override wrapBody(): ReactNode {
    const body = (
      <Body
        core={this.core}
        editor={this.#editor}
        position={this.#position}
        isWideScreen={this.isWideScreen}
      />
    )
    return this.isWideScreen ? <KeyboardClearanceSlide>{body}</KeyboardClearanceSlide> : body
  }
}

/**
 * A component of its own because useS is a hook, and titleBuilder is only a callback.
 */
const Title = ({ isWideScreen }: { isWideScreen: boolean }) => (
  <SerifHeadingText headingType={isWideScreen ? 'heading3' : 'heading4'} wrapText maxTextLines={2}>
    {useS().equalizer}
  </SerifHeadingText>
)

/**
 * The editor and the position belong to the drawer: the views use them but never dispose of them.
 */
interface BodyProps {
  core: EqualizerEditorCore
  editor: EqualizerEditor
  position: DspEqualizerGraphScrollViewPositionController
  isWideScreen: boolean
}

/**
 * On a low screen the two parts stand side by side: the wheel takes 45% of the width and the graph
 * with its bands the other 55%. Elsewhere they are stacked, and the graph gets the height that the
 * rest leaves.
 */
function Body({ core, editor, position, isWideScreen }: BodyProps) {
  const { isSmallScreen, isLowScreen } = useAppUiConfiguration()
  const paddingBottom = isSmallScreen ? 8 : 24
  return (
    // Drags here are for the equaliser, not for the drawer.
    <TouchArea
      dragAxis="vertical"
      style={{ flex: 1, flexDirection: isLowScreen ? 'row' : 'column', paddingTop: 20, overflow: 'clip' }}
    >
      <View style={{ flex: 1 }}>
        <UiLogPoint sectionName="Equalizer graph">
          <View style={{ flex: 1, paddingHorizontal: 16, paddingBottom }}>
            <Graph core={core} editor={editor} position={position} />
          </View>
        </UiLogPoint>
        <DspSettingsDrawerSection logSectionName="Band selection carousel" padding={{ paddingBottom }}>
          <Bands core={core} editor={editor} position={position} />
        </DspSettingsDrawerSection>
      </View>
      <View style={isLowScreen && { width: '45%', justifyContent: 'flex-end', overflow: 'clip' }}>
        <DspSettingsDrawerSection
          logSectionName="Filter parameter"
          padding={{ paddingBottom: isWideScreen ? 0 : 5 }}
        >
          <DspFilterParameterWheel editor={editor} isWideScreen={isWideScreen} />
        </DspSettingsDrawerSection>
      </View>
    </TouchArea>
  )
}

function Graph({ core, editor, position }: Omit<BodyProps, 'isWideScreen'>) {
  useListenable(editor)
  // The editor changes bands in place, so the band object stays the same through a drag. Only the
  // number tells the effect below that something moved.
  const frequency = editor.selectedBand?.frequency
  // biome-ignore lint/correctness/useExhaustiveDependencies: a band that a finger moves along a wide graph stays in the middle
  useEffect(() => {
    // The dial counts as a finger too: turning it on frequency moves the graph along, whereas a
    // typed frequency doesn't. The flag stays set after the finger is lifted, until another kind
    // of change clears it.
    if (position.zoomFactor === 1 || !editor.isFollowingFinger) return
    // The frequency may change with each drag event, so an animation would be overtaken by the
    // next one before it ended.
    const options = { bandId: editor.selectedBandId, useAnimation: false }
    position.setPositionByBandId(locusEntriesFromParametricEqSettings(core), options)
  }, [frequency])
  // The handlers hold the curve number of the render that made them. If that was 3 and unplugging
  // headphones makes it 4, a handler from before does nothing, instead of moving the band with the
  // same id in the other preset. Moves are only heard; the last one is stored as well.
  const drag = (isLast: boolean) =>
    editor.forThisCurve((id: string, frequency: number, gainDb: number) => {
      editor.dragBand(id, frequency, gainDb, isLast)
    })
  // Taps aren't bound to a curve as drags are: each is over in one event, and the editor looks the
  // id up afresh and stops if no band has it.
  return (
    <DspEqualizerGraphEditorView
      core={core}
      positionController={position}
      showBandLoci
      selectedBandId={editor.selectedBandId}
      curve={editor.curve}
      blendsChanges={!editor.isFollowingFinger}
      labelSize="standard"
      onBandSelection={id => editor.selectBand(id)}
      onBandDrag={drag(false)}
      onBandDragEnd={drag(true)}
      onBandDoubleTap={id => editor.resetBand(id)}
      onBandLongPress={id => editor.toggleBand(id)}
    />
  )
}

function Bands({ core, editor, position }: Omit<BodyProps, 'isWideScreen'>) {
  const context = useViewContext()
  useListenable(editor)
  // Made once, so the carousel gets the same functions at each render. They may keep the first
  // editor and position because these last as long as the drawer, and they read the selection when
  // called.
  const [handlers] = useState(() => ({
    onBandSelection(id: string) {
      // Has to be read before selectBand, after which the tapped band would count as selected each
      // time. With band 2 selected, a tap on 2 opens its menu, while a tap on 1 only selects 1.
      const wasSelected = id === editor.selectedBandId
      editor.selectBand(id)
      if (wasSelected) unawaited(DspEqualizerEditBandMenu.show(context, editor), 'the menu of a band')
    },
    onNewBandCreation() {
      // False when the bands have reached their greatest number; then no menu opens. Otherwise the
      // new band is already selected, which the lines below rely on.
      if (!editor.addBand()) return
      // setBandType acts on whatever band is selected. Bound to this curve, a choice made after
      // the output has changed can't alter a band of another preset.
      const choose = editor.forThisCurve((type: ParametricEqBandType) => editor.setBandType(type))
      const closed = DspEqBandTypeMenu.show(context, editor.selectedBand?.type, choose).then(() => {
        if (position.zoomFactor === 1) return
        // Read only after the menu has closed, since the chosen type may have changed the band.
        const entries = locusEntriesFromParametricEqSettings(core)
        position.setPositionByBandId(entries, { bandId: editor.selectedBandId })
      })
      unawaited(closed, 'the type of a new band')
    },
    onBandDoubleTap: (id: string) => editor.resetBand(id),
    onBandLongPress: (id: string) => editor.toggleBand(id),
  }))
  return (
    <View ref={context.ref}>
      <DspEqualizerBandSelectionCarousel
        {...handlers}
        bands={locusEntriesFromParametricEqSettings(core).map(({ id, isEnabled }) => ({ id, isEnabled }))}
        selectedBandId={editor.selectedBandId}
      />
    </View>
  )
}

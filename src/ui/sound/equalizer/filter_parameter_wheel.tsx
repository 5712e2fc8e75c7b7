/*
 * Draws the dial, the readout and the choices by which one parameter of the selected equaliser
 * band is set, in one layout for phones and one for wide screens. The values lie in the shared
 * editor: the outermost component follows it and redraws the parts, which read from it, while
 * turns of the dial and choices go back through its methods. For typing, phones open a separate
 * entry; wide screens put a field in place of the readout, driven by an object that the layout
 * makes and disposes of.
 */
import { memo, type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { TarnTextField } from '#src/design_system/controls/inputs/tarn_text_field.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { DropDownIcon } from '#src/design_system/controls/menus/drop_down_icon.tsx'
import { BodyText, SerifHeadingText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { AnimatedBlurContentSwapper } from '#src/design_system/controls/timed_displays.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { DspFilterParameterType } from '#src/dsp/filter_parameter_text.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { ParametricEqBandType } from '#src/records/sound/parametric_eq.ts'
import { KeyboardClearanceTarget } from '#src/ui/drawers/keyboard_clearance.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { useBackGuard } from '#toolkit/views/navigator.tsx'
import { DspEqBandTypeIcon, DspEqBandTypeMenu } from './band_menus.tsx'
import { isValidParameterForBandType, parameterBounds, titleForBandType } from './band_rules.ts'
import type { EqualizerEditor } from './equalizer_editor.ts'
import { showDspFilterParameterKeyEntry } from './filter_parameter_key_entry.tsx'
import {
  DspFilterParameterTypeRadioGroup,
  type DspFilterParameterTypeRadioGroupProps,
  DspFilterParameterTypeSectionTitle,
  parameterName,
} from './filter_parameter_views.tsx'
import { MagnitudeSelectionWheel } from './magnitude_selection_wheel.tsx'
import { TypingInPlace } from './typing_in_place.ts'

interface EditorProps {
  editor: EqualizerEditor
}

/** Sets one parameter of the selected band, by a dial or by typing. */
export function DspFilterParameterWheel({ editor, isWideScreen }: EditorProps & { isWideScreen: boolean }) {
  // The readouts and choices below don't follow the editor themselves. Without this line they
  // would go on showing the old value while the dial turns.
  useListenable(editor)
  return isWideScreen ? <WideScreenContent editor={editor} /> : <Content editor={editor} />
}

/** What the dial sets; none where the band doesn't have it. */
const typeOf = ({ activeParameterType: type, selectedBand }: EqualizerEditor) =>
  type && isValidParameterForBandType(selectedBand?.type, type) ? type : undefined

// — The dial —

/** How much of a turn goes from one end to the other, and how many steps that is for keys. */
const turns: Readonly<Record<DspFilterParameterType, { fraction: number; keySteps: number }>> = {
  gain: { fraction: 0.801, keySteps: 96 },
  frequency: { fraction: 0.801, keySteps: 120 },
  quality: { fraction: 0.801, keySteps: 100 },
  order: { fraction: 0.535, keySteps: 5 },
}

const nothing = () => {}

/**
 * Without a parameter a dial is still drawn, so the layout keeps its shape: its range is 0 to 0,
 * its callbacks do nothing and it gets no keys. Both kinds of dial are given the editor's
 * `dialRotation`, which therefore outlives a change from one to the other.
 */
function Wheel({ editor }: EditorProps) {
  const type = typeOf(editor)
  if (type) return <ParameterWheel editor={editor} type={type} />
  return (
    <MagnitudeSelectionWheel
      currentValue={() => 0}
      minValue={0}
      maxValue={0}
      useLogarithmicScale={false}
      rangeTurnFraction={1}
      rotation={editor.dialRotation}
      onChanged={nothing}
      onChangeEnd={nothing}
    />
  )
}

function ParameterWheel({ editor, type }: EditorProps & { type: DspFilterParameterType }) {
  const s = useS()
  const context = useViewContext()
  const { min, max } = parameterBounds[type]
  const { selectedBandId: id, curve } = editor
  // A finger that still turns it when something else is selected must not go on with that.
  const turn = (isLast: boolean) =>
    editor.forThisCurve((value: number) => {
      // `id` and `type` are those the dial was drawn for; the editor's are the present ones. If a
      // drag began on the gain and the frequency has been chosen since, they differ and the value
      // is dropped. Otherwise a gain of 6 could arrive as a frequency.
      if (editor.selectedBandId === id && editor.activeParameterType === type) editor.turnDial(value, isLast)
    })
  // The key makes React build a new wheel for another curve, band or parameter, so nothing the old
  // one kept of a drag carries over. `currentValue` reads the editor when it is called, not when
  // the wheel is drawn, so it also gives values set since the last drawing. For keys, the gain's
  // 48 dB in 96 steps come to 0.5 dB a step.
  return (
    <MagnitudeSelectionWheel
      key={`${curve} ${id} ${type}`}
      currentValue={() => editor.parameterValue(type)}
      minValue={min}
      maxValue={max}
      useLogarithmicScale={type === 'frequency'}
      rangeTurnFraction={turns[type].fraction}
      rotation={editor.dialRotation}
      onChanged={turn(false)}
      onChangeEnd={turn(true)}
      keys={{
        steps: turns[type].keySteps,
        label: parameterName(s, type),
        valueText: valueText(context, type, editor.parameterValue(type)),
      }}
    />
  )
}

/** The upper part of a dial, as wide as this view; the rest of it is cut off. */
const DialTop = ({ part, children }: { part: number; children: ReactNode }) => (
  <View
    style={{
      position: 'absolute',
      top: 0,
      start: 0,
      end: 0,
      minHeight: 0,
      aspectRatio: 1 / part,
      overflow: 'clip',
    }}
  >
    <View style={{ flexShrink: 0, width: '100%', aspectRatio: 1 }}>{children}</View>
  </View>
)

// — The value —

function valueText(context: ViewContext, type: DspFilterParameterType, value: number): string {
  // Gain and frequency are formatted with the view's context, quality and order without it.
  // Whatever is none of the first three falls through to the order, so a further parameter type
  // needs its own case here.
  const { gainString, frequencyString, qualityString, orderString } = GeneralDisplayFormatters
  if (type === 'gain') return gainString(context, value)
  if (type === 'frequency') return frequencyString(context, value)
  return type === 'quality' ? qualityString(value) : orderString(value)
}

function TappableReadout({
  editor,
  onTap,
  isLarge = false,
}: EditorProps & { onTap: () => void; isLarge?: boolean }) {
  const s = useS()
  const context = useViewContext()
  const type = typeOf(editor)
  // With no valid parameter the text is empty and there is no accessibility label, but the minimum
  // size below still holds the readout's place.
  const text = type ? valueText(context, type, editor.parameterValue(type)) : ''
  // The heading's key is the parameter, not the text: while a value changes React keeps the same
  // heading, and only another parameter mounts a new one for the swapper.
  return (
    <InteractionScaler
      automationId="dsp_eq_parameter_value"
      accessibilityLabel={type && `${parameterName(s, type)}: ${text}`}
      onTap={onTap}
    >
      <AnimatedBlurContentSwapper style={{ minWidth: 48, minHeight: isLarge ? 43 : 30 }}>
        <SerifHeadingText key={type} headingType={isLarge ? 'heading3' : 'heading4'} alignment="center">
          {text}
        </SerifHeadingText>
      </AnimatedBlurContentSwapper>
    </InteractionScaler>
  )
}

// — What is set —

const BandTypeSelection = memo(
  ({ editor, type }: EditorProps & { type: ParametricEqBandType | undefined }) => {
    // The editor stays the same object when it changes, so `memo` can't see a new band type in it.
    // That is why the type is a prop of its own; read from the editor in here, it would go stale.
    const context = useViewContext()
    const color = useThemeColor(colorIds.title)
    // The callback is wrapped by `forThisCurve` when the menu opens, not when something is chosen.
    // Inside it, `type` is the chosen type and hides the prop, which is the one shown so far.
    const open = () =>
      unawaited(
        DspEqBandTypeMenu.show(
          context,
          type,
          editor.forThisCurve(type => editor.setBandType(type)),
        ),
        'the types of bands',
      )
    // The outer view keeps its 48 of height without a band too, so what lies below doesn't jump
    // when the selection goes away.
    return (
      <View ref={context.ref} style={{ minHeight: 48, justifyContent: 'center' }}>
        <AnimatedContentSwapper>
          {type && (
            <InteractionScaler key={type} automationId="dsp_eq_band_type" onTap={open}>
              <View style={{ height: 48, flexDirection: 'row', alignItems: 'center', gap: 6 }}>
                <DspEqBandTypeIcon bandType={type} colorId={colorIds.title} />
                <BodyText bodyTextType="bodyText2" colorId={colorIds.title}>
                  {titleForBandType(context, type)}
                </BodyText>
                <DropDownIcon color={color} />
              </View>
            </InteractionScaler>
          )}
        </AnimatedContentSwapper>
      </View>
    )
  },
)

/**
 * As with the band type, `selectedParameterType` and `bandType` are passed separately so that
 * `memo` notices their changes; turning the dial alone changes neither and leaves the group as it
 * is.
 */
const ParameterTypes = memo(
  ({
    editor,
    ...shown
  }: EditorProps & Pick<DspFilterParameterTypeRadioGroupProps, 'selectedParameterType' | 'bandType'>) => (
    <DspFilterParameterTypeRadioGroup
      {...shown}
      type="equalizerScreen"
      onChanged={type => editor.chooseParameter(type)}
      alwaysShownParameterTypes={['gain']}
    />
  ),
)

// — On phones —

function Content({ editor }: EditorProps) {
  const context = useViewContext()
  const { isSmallScreen } = useAppUiConfiguration()
  const type = typeOf(editor)
  // A tap does nothing while the band has no such parameter. The entry is given the type of this
  // drawing and isn't waited for.
  const enter = () => {
    if (type) unawaited(showDspFilterParameterKeyEntry(context, editor, type), 'typing a value')
  }
  // The dial is wider than its parent: 145% less twice 22.5% leaves 100%, so it stays centred and
  // is cut off evenly at both sides. At a width of 400 it is 580 wide in a box about 184 high. The
  // choices lie over its lower part, and `box-none` lets touches between them through to the dial.
  return (
    <View ref={context.ref} style={{ alignItems: 'center' }}>
      <TappableReadout editor={editor} onTap={enter} />
      <DspFilterParameterTypeSectionTitle type={type} marginBottom={isSmallScreen ? 8 : 24} />
      <View style={{ alignSelf: 'stretch', justifyContent: 'flex-end' }}>
        <View style={{ width: '145%', marginHorizontal: '-22.5%', aspectRatio: 3.15 }}>
          <DialTop part={0.46}>
            <Wheel editor={editor} />
          </DialTop>
        </View>
        <View
          pointerEvents="box-none"
          style={{ position: 'absolute', bottom: 0, start: 0, end: 0, alignItems: 'center' }}
        >
          <BandTypeSelection editor={editor} type={editor.selectedBand?.type} />
          <ParameterTypes
            editor={editor}
            selectedParameterType={editor.activeParameterType}
            bandType={editor.selectedBand?.type}
          />
        </View>
      </View>
    </View>
  )
}

// — On wide screens —

function WideScreenContent({ editor }: EditorProps) {
  const context = useViewContext()
  const [typing, setTyping] = useState<TypingInPlace>()
  // The object is made in the effect, so each one has its cleanup: another context or editor, or
  // leaving the screen, disposes of it. Until the effect has run there is none, and the first
  // drawing therefore has no readout.
  useEffect(() => {
    const typing = new TypingInPlace(context, editor)
    setTyping(typing)
    return () => typing.dispose()
  }, [context, editor])
  // An unknown window counts as 0 by 0, which gives a dial without size instead of a failure. A
  // square window is laid out as portrait.
  const { width = 0, height = 0 } = useWindow() ?? {}
  const isLandscape = width > height
  // A window of 1200 by 800 gives 0.3 * 800 = 240, so the dial's box is 480 wide and 96 high. That
  // height is 0.2 of the width, the same part that `DialTop` is given; change the two together.
  const radius = Math.min(width, height) * (isLandscape ? 0.3 : 0.34)
  const readout = typing && <LargeReadout editor={editor} typing={typing} />
  // In landscape both sides get an equal share of the row, which keeps the readout in the middle
  // however wide the choices are. In portrait it comes last, below them. Turning the screen moves
  // it to another place among the children, so React mounts it anew; `typing` is held out here,
  // above it.
  return (
    <View ref={context.ref} style={{ paddingTop: 28, gap: 36, alignItems: 'center' }}>
      <View
        keepsFocus
        style={{
          alignSelf: 'stretch',
          alignItems: 'center',
          flexDirection: isLandscape ? 'row' : 'column',
          gap: isLandscape ? 44 : 18,
        }}
      >
        <View style={isLandscape && { flex: 1, alignItems: 'flex-end' }}>
          <BandTypeSelection editor={editor} type={editor.selectedBand?.type} />
        </View>
        {isLandscape && readout}
        <View style={isLandscape && { flex: 1, alignItems: 'flex-start' }}>
          <ParameterTypes
            editor={editor}
            selectedParameterType={editor.activeParameterType}
            bandType={editor.selectedBand?.type}
          />
        </View>
        {!isLandscape && readout}
      </View>
      <View style={{ width: 2 * radius, height: 0.4 * radius }}>
        <DialTop part={0.2}>
          <Wheel editor={editor} />
        </DialTop>
      </View>
    </View>
  )
}

/** So high is the field with its range; the graph keeps its size when somebody begins to type. */
const typedHeight = 98

function LargeReadout({ editor, typing }: EditorProps & { typing: TypingInPlace }) {
  // The parent follows only the editor, so the start and end of typing would not be drawn without
  // this.
  useListenable(typing)
  // The phone's back leaves the field first, then the drawer.
  useBackGuard(() => {
    // The guard asks `typing` when back is pressed. True lets the press go on; false uses it up
    // once the field has been left.
    if (!typing.isActive) return true
    typing.end()
    return false
  })
  const type = typeOf(editor)
  // This is the parameter itself or something falsy, so a band that loses the parameter during
  // typing gets the plain readout back instead of a field without a type.
  const isTyped = typing.isActive && type
  const readout = (
    <View style={{ minHeight: typedHeight, alignItems: 'center', justifyContent: 'center' }}>
      {isTyped ? (
        <TypedValueField type={type} typing={typing} />
      ) : (
        <TappableReadout editor={editor} onTap={() => typing.begin()} isLarge />
      )}
      <DspFilterParameterTypeSectionTitle type={type} marginBottom={0} />
      {isTyped && <ParameterRange type={type} />}
    </View>
  )
  // Adding or removing the wrapper changes the root of this part, so React mounts all of it anew
  // when typing starts or ends. Nothing below may rely on state of its own surviving that.
  return isTyped ? <KeyboardClearanceTarget>{readout}</KeyboardClearanceTarget> : readout
}

/**
 * The text and the focus belong to `typing`, not to this field. Losing the focus in any way ends
 * typing, which then takes the field off the screen.
 */
function TypedValueField({ type, typing }: { type: DspFilterParameterType; typing: TypingInPlace }) {
  const s = useS()
  // The same heading style as the large readout has, so the number keeps its look when the field
  // takes its place.
  const textStyle = useThemeSpec('text', textThemeIds.serifHeading('heading3'))?.style
  // Quality and order have no unit, and the field then gets no suffix.
  const unit = { gain: s.filterParamDb, frequency: s.filterParamHz, quality: undefined, order: undefined }[
    type
  ]
  return (
    <TarnTextField
      automationId="dsp_eq_parameter_value_field"
      accessibilityLabel={parameterName(s, type)}
      editingController={typing.field}
      focusNode={typing.focus}
      autoFocus
      onFocusChange={hasFocus => !hasFocus && typing.end()}
      textInputType="numbers-and-punctuation"
      inputAction="done"
      width={220}
      fixedHeight={false}
      alignment="right"
      textStyle={textStyle}
      suffix={
        unit && (
          <SerifHeadingText headingType="heading4" colorId={colorIds.title}>
            {unit}
          </SerifHeadingText>
        )
      }
    />
  )
}

function ParameterRange({ type }: { type: DspFilterParameterType }) {
  const s = useS()
  const { min, max } = parameterBounds[type]
  const format = SystemLocaleNumberFormat.decimalPatternWithSystemLocale()
  // A lowest gain brings its minus from the number format, but a plus has to be added by hand: a
  // maximum of 24 is shown as +24 for the gain and as 24 for anything else.
  const highest = `${type === 'gain' ? '+' : ''}${format.format(max)}`
  return (
    <BodyText bodyTextType="bodyText3" colorId={colorIds.title} automationId="dsp_eq_parameter_range">
      {s.dspFilterParameterRange(format.format(min), highest)}
    </BodyText>
  )
}

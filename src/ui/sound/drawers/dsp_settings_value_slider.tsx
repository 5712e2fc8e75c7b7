import { useEffect, useRef } from 'react'
import type { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { PrimaryBasicSlider } from '#src/design_system/controls/inputs/basic_slider.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { useGivenValue } from '#src/design_system/controls/interaction_state.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { TokenizedStringStyler } from '#src/design_system/controls/texts/tokenized_string_styler.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { S } from '#src/l10n/s.ts'
import { SystemLocaleNumberFormat } from '#src/l10n/system_locale_number_format.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { showGenericKeyEntry } from '#src/ui/drawers/generic_key_entry.tsx'
import { DescendantPaddingChangeRequestNotification } from '#src/ui/layout/page_margin.tsx'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'

/** Says the unit, how many decimals there are, and whether there can be a sign. */
export type DspValueSliderValueType = 'dB' | 'hz' | 'lufs' | 'custom'

export interface DspSettingsValueSliderProps {
  /** Otherwise it leaves no room. */
  isVisible?: boolean
  title: string
  /** How title and value stand beside each other. With large texts they share a line. */
  headerAlignment?: 'flex-start' | 'center' | 'flex-end'
  /** As the settings have it. */
  value: number
  min: number
  max: number
  /** Comes before the first value of a drag, and before one is typed. */
  onChangeStart?: () => void
  /** Told each value on the way; the slider shows its answer. */
  onChanged: (value: number) => number
  /** Told the value that is to stay: where a drag ended, or what was typed. */
  onChangeEnd: (value: number) => void
  valueType: DspValueSliderValueType
  /** By which the drawer can move the slider. It always has the value that is shown. */
  valueNotifier?: ValueNotifier<number>
  /** A step; without one the slider is continuous. */
  minimumIncrement?: number
  automationId: string
  textSize?: 'standard' | 'large'
}

/** Sets a number of the sound processing, by dragging or by typing it. */
export function DspSettingsValueSlider({ isVisible = true, ...props }: DspSettingsValueSliderProps) {
  const context = useViewContext()
  const { left = 0, right = 0 } = useValue(phone.window.gestureInsets) ?? {}
  useEffect(() => {
    const padding = { paddingLeft: left, paddingRight: right }
    context.afterFrame(() => context.notify(new DescendantPaddingChangeRequestNotification(padding)))
  }, [context, left, right])
  return (
    <View testID={props.automationId}>
      <AnimatedContentSwapper alignment="fill">
        {isVisible && <ValueSlider key="slider" {...props} sideMargin={left || right ? 0 : 9} />}
      </AnimatedContentSwapper>
    </View>
  )
}

function ValueSlider(props: DspSettingsValueSliderProps & { sideMargin: number }) {
  const { title, value, valueNotifier, valueType, automationId, textSize = 'standard' } = props
  const context = useViewContext()
  const isLarge = textSize === 'large'
  const [own, setOwn] = useGivenValue(value, value)
  useListenable(valueNotifier)
  const shown = valueNotifier?.value ?? own
  const settled = useRef(value)
  useEffect(() => {
    if (settled.current === value) return
    settled.current = value
    if (valueNotifier) valueNotifier.value = value
  }, [value, valueNotifier])

  const change = (value: number): number => {
    const answer = props.onChanged(value)
    if (valueNotifier) valueNotifier.value = answer
    setOwn(answer)
    return answer
  }
  const type = async () => {
    props.onChangeStart?.()
    const before = numberText(context, valueType, shown)
    const typed = await showGenericKeyEntry(context, {
      label: title,
      value: shown,
      keyboardType: isSigned(valueType) ? 'numbers-and-punctuation' : 'decimal-pad',
      format: () => before,
      // Who only looks changes nothing: the text is rounded.
      parse: text => (text === before ? undefined : readNumber(text, props)),
    })
    if (typed !== undefined) props.onChangeEnd(change(typed))
  }

  const text = valueText(context, valueType, shown)
  const plainText = text.replaceAll(mark, '')
  return (
    <View ref={context.ref}>
      <View
        style={{
          flexDirection: 'row',
          alignItems: isLarge ? 'baseline' : (props.headerAlignment ?? 'center'),
          gap: 12,
        }}
      >
        <Title isLarge={isLarge} automationId={`${automationId}_label`}>
          {title}
        </Title>
        <InteractionScaler
          automationId="dsp_slider_value"
          accessibilityLabel={`${title}: ${plainText}`}
          onTap={() => unawaited(type(), 'typing a value')}
          style={{ minWidth: 32, minHeight: 24, alignItems: 'flex-end' }}
        >
          {isLarge ? <DspSliderLargeValue text={text} /> : <StandardValue text={text} />}
        </InteractionScaler>
      </View>
      <PrimaryBasicSlider
        automationId={`${automationId}_slider`}
        accessibilityLabel={title}
        accessibilityValueText={plainText}
        sliderType={isLarge ? 'flatMonoLarge' : 'flatMono'}
        minValue={props.min}
        maxValue={props.max}
        minimumIncrement={props.minimumIncrement}
        valueNotifier={valueNotifier}
        initialValue={own}
        showSliderValueWhenDisabled
        onChangedInitiated={props.onChangeStart}
        valueChangeHandler={change}
        onChangedConcluded={props.onChangeEnd}
        style={
          isLarge
            ? { height: 56, justifyContent: 'center', marginHorizontal: 24, marginTop: 24 }
            : { marginHorizontal: props.sideMargin }
        }
      />
    </View>
  )
}

const titleStyle = { flex: 1 }

function Title({
  isLarge,
  automationId,
  children,
}: {
  isLarge: boolean
  automationId: string
  children: string
}) {
  const color = useThemeColor(colorIds.title)
  const { dspSettingsLargeTextStyle } = useTextTheme()
  return isLarge ? (
    <Text testID={automationId} style={[dspSettingsLargeTextStyle, titleStyle, { color }]}>
      {children}
    </Text>
  ) : (
    <BodyText
      bodyTextType="bodyText2"
      colorId={colorIds.title}
      automationId={automationId}
      style={titleStyle}
    >
      {children}
    </BodyText>
  )
}

// — The value —

/** Stands before and after the number, so that a language can have the unit on either side. */
const mark = '<!!!units!!!>'

const isSigned = (type: DspValueSliderValueType) => type === 'dB' || type === 'lufs'

function numberText(context: ViewContext, type: DspValueSliderValueType, value: number): string {
  const { gainString, frequencyString, qualityString } = GeneralDisplayFormatters
  if (type === 'dB') return gainString(context, value, { showUnits: false })
  if (type === 'hz') return frequencyString(context, value, { showUnits: false })
  return type === 'lufs' ? qualityString(value) : ''
}

function valueText(context: ViewContext, type: DspValueSliderValueType, value: number): string {
  const s = S.of(context)
  const messages = { dB: s.dbString, hz: s.rateHz, lufs: s.lufsString, custom: () => '' }
  return messages[type](`${mark}${numberText(context, type, value)}${mark}`)
}

/** The nearest value that the slider has; none for what is no number. */
function readNumber(text: string, { min, max }: { min: number; max: number }): number | undefined {
  const number = SystemLocaleNumberFormat.readNumber(text)
  return number === undefined ? undefined : Math.min(Math.max(number, min), max)
}

const numberStyles = new Map([[mark, { textThemeId: styleIds.text.serifHeading4, colorId: colorIds.title }]])
const unitStyle = { textThemeId: styleIds.text.serifSubscript, colorId: colorIds.title }

const StandardValue = ({ text }: { text: string }) => (
  <TokenizedStringStyler
    text={text}
    styleLookup={numberStyles}
    defaultTokenStyle={unitStyle}
    overflowType="clip"
  />
)

/** A large number and its small unit on one line, in that order in every language. */
function DspSliderLargeValue({ text }: { text: string }) {
  const color = useThemeColor(colorIds.title)
  const { dspSettingsSliderValueTextStyle: ofNumber, dspSettingsSliderUnitTextStyle: ofUnit } = useTextTheme()
  const pieces = text.split(mark).map((piece, place) => ({ piece: piece.trim(), isNumber: place % 2 === 1 }))
  return (
    <View style={{ direction: 'ltr', flexDirection: 'row', alignItems: 'baseline', gap: 4 }}>
      {pieces.map(
        ({ piece, isNumber }) =>
          piece && (
            <Text key={piece} style={[isNumber ? ofNumber : ofUnit, { color }]}>
              {piece}
            </Text>
          ),
      )}
    </View>
  )
}

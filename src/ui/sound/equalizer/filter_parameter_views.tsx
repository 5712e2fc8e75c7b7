/*
 * Names the parameters of a band and draws the title and the row of tiles with which one is
 * chosen. Which tiles appear depends on the type of the band, their colours on where the row
 * stands and on the state of each tile. The choice isn't kept here: a tap goes out through
 * onChanged, and the row changes once the parent passes the new selection back in.
 */
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { AnimatedBlurContentSwapper } from '#src/design_system/controls/timed_displays.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { DspFilterParameterType } from '#src/dsp/filter_parameter_text.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { ParametricEqBandType } from '#src/records/sound/parametric_eq.ts'
import { SelectionIconTile } from '#src/ui/objects/selection_icon_tile.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { isValidParameterForBandType } from './band_rules.ts'

/**
 * Also the order of the tiles. The compiler checks that each entry is a parameter type, but not
 * that all are listed, so a new type has to be added here by hand.
 */
const parameterTypes = ['gain', 'frequency', 'quality', 'order'] as const satisfies DspFilterParameterType[]

/**
 * Unlike the list above, this lookup doesn't compile if a parameter type has no name.
 */
export const parameterName = (s: S, type: DspFilterParameterType): string =>
  ({ gain: s.gain, frequency: s.frequency, quality: s.filterParamQ, order: s.filterParamOrder })[type]

export function DspFilterParameterTypeSectionTitle({
  type,
  marginBottom = 11,
  colorId = colorIds.title,
}: {
  type: DspFilterParameterType | undefined
  marginBottom?: number
  colorId?: string
}) {
  // The type is the key of the text, so another type makes a new element for the swapper to change
  // to. Without a type the text is empty, but its element and the margin remain.
  const s = useS()
  return (
    <AnimatedBlurContentSwapper style={{ marginBottom }}>
      <BodyText key={type} bodyTextType="bodyText3" colorId={colorId}>
        {type ? inCapitals(parameterName(s, type)) : ''}
      </BodyText>
    </AnimatedBlurContentSwapper>
  )
}

/** On the drawer, and where values are typed over a dark ground. */
export type DspFilterParameterTypeRadioGroupType = 'equalizerScreen' | 'equalizerScreenKeyEntryParams'

/**
 * Where values are typed, valid and invalid tiles look alike in these colours; on the drawer,
 * invalid ones get the disabled outline. Using satisfies checks the entries and still keeps the
 * exact group and state names for the lookup.
 */
const tileColors = {
  equalizerScreen: {
    selected: { title: colorIds.background },
    valid: { title: colorIds.tertiaryText },
    invalid: { title: colorIds.disabledOutline, border: colorIds.disabledOutline },
  },
  equalizerScreenKeyEntryParams: {
    selected: { title: colorIds.textOnWhite, fill: colorIds.valueEntrySelectedFill },
    valid: { title: colorIds.valueEntryText, border: colorIds.valueEntryBorder },
    invalid: { title: colorIds.valueEntryText, border: colorIds.valueEntryBorder },
  },
} satisfies Record<DspFilterParameterTypeRadioGroupType, Record<string, TileColors>>

interface TileColors {
  title: string
  border?: string
  fill?: string
}

export interface DspFilterParameterTypeRadioGroupProps {
  type: DspFilterParameterTypeRadioGroupType
  selectedParameterType: DspFilterParameterType | undefined
  bandType: ParametricEqBandType | undefined
  /** Also told of the selected one. */
  onChanged: (type: DspFilterParameterType) => void
  /** These stay where the band doesn't have them, but can't be chosen. */
  alwaysShownParameterTypes?: readonly DspFilterParameterType[]
}

/** What is seen on their buttons. */
const units: Partial<Record<DspFilterParameterType, string>> = { gain: 'dB', frequency: 'Hz' }

/** Chooses which parameter of a band is set. */
export function DspFilterParameterTypeRadioGroup({
  type: groupType,
  selectedParameterType,
  bandType,
  onChanged,
  alwaysShownParameterTypes = [],
}: DspFilterParameterTypeRadioGroupProps) {
  const s = useS()
  // Filtering keeps the order of parameterTypes, so the last entry is the last tile in the row,
  // the one without a margin. If gain, frequency and quality are shown, the first two have 16
  // after them and quality has 0.
  const shown = parameterTypes.filter(
    type => isValidParameterForBandType(bandType, type) || alwaysShownParameterTypes.includes(type),
  )
  return (
    <View accessibilityRole="toolbar" style={{ flexDirection: 'row', justifyContent: 'center' }}>
      {parameterTypes.map(type => {
        // The loop runs over all the types, not just the shown ones, so that each swapper stays
        // mounted and can change between a tile and nothing when the band gets another type.
        const isValid = isValidParameterForBandType(bandType, type)
        const isSelected = type === selectedParameterType
        // Being selected comes first, so a selected type that the band lacks takes the selected
        // colours, though its tile is still disabled.
        const state = isSelected ? 'selected' : isValid ? 'valid' : 'invalid'
        // The wider type lets border and fill be read from states that leave them out.
        const colors: TileColors = tileColors[groupType][state]
        // The spoken label adds the unit where there is one: the name and dB for gain, but the
        // name alone for quality, as the filter drops the missing unit.
        return (
          <AnimatedContentSwapper key={type} rate="fast">
            {shown.includes(type) && (
              <View style={{ marginEnd: type === shown.at(-1) ? 0 : 16 }}>
                <SelectionIconTile
                  icon={<ParameterIcon type={type} colorId={colors.title} />}
                  tileSize="mediumSmall"
                  useBackgroundHighlight
                  activationState={isSelected ? 'activated' : 'deactivated'}
                  enabledState={isValid ? 'enabled' : 'disabled'}
                  foregroundColorId={isValid ? undefined : colors.title}
                  borderColorId={colors.border}
                  backgroundColorId={colors.fill}
                  onActivationChange={() => {
                    // Only reports the tap. The tile isn't activated until this type comes back as
                    // selectedParameterType.
                    onChanged(type)
                    return true
                  }}
                  automationId={`dsp_eq_parameter_type_${type}`}
                  accessibilityLabel={[parameterName(s, type), units[type]].filter(Boolean).join(' ')}
                />
              </View>
            )}
          </AnimatedContentSwapper>
        )
      })}
    </View>
  )
}

function ParameterIcon({ type, colorId }: { type: DspFilterParameterType; colorId: string }) {
  // Both hooks stand before the early return, though only the picture uses the colour: React needs
  // the same hooks in the same order at each render, and the type may change between renders.
  const s = useS()
  const color = useThemeColor(colorId)
  if (type === 'order')
    return <Icon name="filterOrder" size={34} style={{ color, transform: [{ translateX: 2 }] }} />
  // Renamed after the parameter types, so that the type itself picks the text: gain shows
  // filterParamDb and frequency filterParamHz. Order has already returned, so three keys are
  // enough.
  const { filterParamDb: gain, filterParamHz: frequency, filterParamQ: quality } = s
  return (
    <SerifHeadingText headingType="heading5" colorId={colorId} scaleFactor={0.792}>
      {{ gain, frequency, quality }[type]}
    </SerifHeadingText>
  )
}

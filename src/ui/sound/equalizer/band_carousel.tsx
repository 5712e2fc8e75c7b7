/*
 * Renders the bands of an equalizer as a row of push buttons, between a caption and a button that
 * adds a band. All of them are items of one carousel, the outer two as custom content. Bands are
 * told apart by id, but number and colour follow from their position in the list. Taps, double
 * taps and long presses come back with the item's value and are passed on as band ids. The memo
 * compares props with isEqual instead of React's shallow check.
 */
import { memo } from 'react'
import { isEqual } from '#common/equality.ts'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { DropDownIcon } from '#src/design_system/controls/menus/drop_down_icon.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { StateFlags } from '#src/design_system/themes/state_property.ts'
import { useS } from '#src/l10n/localizations.tsx'
import {
  RadioPushButtonGroupCarousel,
  type RadioPushButtonGroupItemDef,
} from '#src/ui/controls/radio_push_buttons.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { type BandLocusEntry, bandColorIdOf } from './band_rules.ts'

export interface DspEqualizerBandSelectionCarouselProps {
  /**
   * The order matters: the first band is shown as 1 and takes the colour for index 0, so removing
   * it renumbers and recolours those after it.
   */
  bands: readonly Pick<BandLocusEntry, 'id' | 'isEnabled'>[]
  selectedBandId: string | undefined
  onNewBandCreation: () => void
  /** Also told of the selected one. */
  onBandSelection: (id: string) => void
  onBandDoubleTap: (id: string) => void
  onBandLongPress: (id: string) => void
}

/** A button for each band, in its colour, and one for another band. */
export const DspEqualizerBandSelectionCarousel = memo(Carousel, isEqual)

function Carousel({
  bands,
  selectedBandId,
  onNewBandCreation,
  onBandSelection,
  onBandDoubleTap,
  onBandLongPress,
}: DspEqualizerBandSelectionCarouselProps) {
  const s = useS()
  // The values 'titleItem' and 'creationItem' share one space with the band ids, so no band may
  // have either of them as its id.
  const items: RadioPushButtonGroupItemDef<string | undefined>[] = [
    {
      value: 'titleItem',
      type: 'custom',
      contentBuilder: () => (
        <View style={{ height: 32, justifyContent: 'center' }}>
          <BodyText bodyTextType="bodyText2" colorId={colorIds.tertiaryText}>
            {s.bands}
          </BodyText>
        </View>
      ),
    },
    ...bands.map(({ id, isEnabled }, index) => ({
      value: id,
      automationId: 'dsp_eq_band_chip',
      accessibilityLabel: s.bandX(String(index + 1)),
      // Only a selected band fills its button with its colour; undefined leaves the background to
      // the button group. This resolver gets a set of flags, while contentBuilder below gets a
      // single string, hence the two different tests for selection.
      backgroundColorResolver: (state: StateFlags) =>
        state.has('selected') ? bandColorIdOf(index) : undefined,
      contentBuilder: (state: string) => (
        <BandLabel index={index} isEnabled={isEnabled} isSelected={state === 'activated'} />
      ),
    })),
    {
      value: 'creationItem',
      type: 'custom',
      contentBuilder: () => (
        <View style={{ height: 32, justifyContent: 'center' }}>
          <PrimaryOutlinedIconButton
            automationId="dsp_eq_band_add"
            accessibilityLabel={s.newBand}
            onTap={onNewBandCreation}
          >
            <Icon name="add" />
          </PrimaryOutlinedIconButton>
        </View>
      ),
    },
  ]
  // Adapts a callback that needs an id to the carousel, whose values may be undefined: undefined
  // calls nothing, any other value is passed on unchanged.
  const told = (tell: (id: string) => void) => (id: string | undefined) => id !== undefined && tell(id)
  return (
    <RadioPushButtonGroupCarousel
      items={items}
      value={selectedBandId}
      onValueChange={told(onBandSelection)}
      onDoubleTap={told(onBandDoubleTap)}
      onLongPress={told(onBandLongPress)}
    />
  )
}

/**
 * When selected, the button behind is filled with the band's colour, so the number changes to the
 * colour meant for text on it; otherwise the number itself carries the band's colour. A disabled
 * band is struck through in both cases.
 */
function BandLabel({
  index,
  isEnabled,
  isSelected,
}: {
  /**
   * Counts from 0, while the label counts from 1: index 2 is shown as 3.
   */
  index: number
  isEnabled: boolean
  isSelected: boolean
}) {
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center' }}>
      <BodyText
        bodyTextType="bodyText2"
        colorId={isSelected ? colorIds.textOnBand : bandColorIdOf(index)}
        decoration={isEnabled ? undefined : 'line-through'}
      >
        {String(index + 1)}
      </BodyText>
      <AnimatedContentSwapper rate="fast">
        {isSelected && <DropDownIcon color="#ffffff" leadingGap={6} />}
      </AnimatedContentSwapper>
    </View>
  )
}

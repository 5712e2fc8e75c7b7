/*
 * Shows cards, tiles, measurement bars and expanding containers with sample content. Handlers and
 * sizes that several samples share are gathered in objects and spread into them, so the samples
 * differ just in the props written out. Taps either leave a text through hear or change local
 * state that the sample itself displays. The bars have no page of their own and appear below the
 * tiles.
 */
import { useState } from 'react'
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { MeasurementBarStack } from '#src/design_system/controls/indicators/measurement_bars.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  AttributionLeadingTextCard,
  CompositionCard,
  DescriptiveAttributionCard,
} from '#src/design_system/controls/tiles/attribution_cards.tsx'
import {
  ExpansionContainer,
  type ExpansionState,
  SliverExpansionContainer,
} from '#src/design_system/controls/tiles/expansion.tsx'
import {
  DiscographyTile,
  GenericItemTile,
  TileColorFilter,
} from '#src/design_system/controls/tiles/item_tiles.tsx'
import { SettingsCard } from '#src/design_system/controls/tiles/settings_card.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { Cover } from './covers.tsx'
import { routedPages } from './routed_page.tsx'
import { Section, useHeard, wrapped } from './section.tsx'

/**
 * Long enough to put the title's room to the test; used for a composition card and a discography
 * tile, which have different widths to offer.
 */
const longTitle = 'Symphony No. 4 in D minor, Op. 125, “Harvest”: IV. Finale'

/**
 * Sets full and sparse versions of the cards next to each other: with and without description,
 * image, leading section, subtitle or background. One title is in a right-to-left script, so
 * changes to alignment or padding should be checked against it as well.
 */
function Cards() {
  const s = useS()
  const [heard, hear] = useHeard()
  // Drives the first square card, whose tap flips it. Subtitle, activation state and bar all
  // derive from it: on gives an activated card with the bar at 0.7, off a deactivated one at 0.1.
  const [isOn, setOn] = useState(true)
  // One pair of handlers for all attribution and composition cards, so the text heard tells a tap
  // from a long press but not which card it was.
  const handlers = { onTap: () => hear('card'), onLongPress: () => hear('card held') }
  // The cards in the first section scroll sideways, so they need not fit the page together. The
  // two square cards each sit in a view with flex 1 and thus get equal halves of the row, less the
  // gap of 12.
  return (
    <>
      {heard}
      <Section title="Attribution cards">
        <ScrollView horizontal contentContainerStyle={{ gap: 16 }}>
          <AttributionLeadingTextCard
            {...handlers}
            automationId="release"
            image={<Cover index={1} />}
            headingText="Corin Ashgrove"
            leadingText="Ever Onward – The Collection"
            secondaryText="5 Nov 2021"
          />
          <DescriptiveAttributionCard
            {...handlers}
            image={<Cover index={2} />}
            titleText="Orchestra of the Northern Fjords"
            descriptionText="Similar to Harbour Philharmonic, Silverlake Sinfonia and Orchestra of the Old Mill"
          />
          <DescriptiveAttributionCard {...handlers} image={<Cover index={3} />} titleText="سليم النورسي" />
        </ScrollView>
        <CompositionCard {...handlers} image={<Cover index={4} />} titleText={longTitle} />
        <CompositionCard {...handlers} useLeadingSection={false} image={null} titleText="Für Amalie" />
      </Section>
      <Section title="SettingsCard">
        <SettingsCard
          type="basic"
          title={s.headroomManagement}
          subtitle={s.thisWillResetTheEqualizerToDefaultSettings}
          automationId="basic_card"
          onTap={() => hear('setting')}
        />
        <SettingsCard type="basic" title={s.crossfeed} onTap={() => hear('setting')} />
        <View style={{ flexDirection: 'row', gap: 12 }}>
          <View style={{ flex: 1 }}>
            <SettingsCard
              type="square"
              title={s.crossfeed}
              subtitle={isOn ? s.on : s.off}
              activationState={isOn ? 'activated' : 'deactivated'}
              automationId="square_card"
              keepsSquareAspect
              content={
                <MeasurementBarStack entries={[{ value: isOn ? 0.7 : 0.1, colorId: colorIds.accent }]} />
              }
              onTap={() => setOn(!isOn)}
            />
          </View>
          <View style={{ flex: 1 }}>
            <SettingsCard
              type="square"
              title={s.equalizer}
              subtitle={s.off}
              background={<Cover index={7} />}
            />
          </View>
        </View>
      </Section>
    </>
  )
}

/**
 * Compares a tile with its own text fields, one with a free caption over a tinted cover, and a
 * small one with a cover alone.
 */
function Tiles() {
  const [heard, hear] = useHeard()
  const handlers = { onTap: () => hear('tile'), onLongPress: () => hear('tile held') }
  // Spread into the two large tiles to keep them equal; the third sets 64 by 64 itself.
  const size = { width: 140, height: 140 }
  // Tiles line up at their top edge, because their texts make them differ in height and stretching
  // would hide that. The bars keep their state to themselves, so changing them leaves the tiles as
  // they are.
  return (
    <>
      {heard}
      <Section title="Tiles">
        <View style={[wrapped, { alignItems: 'flex-start' }]}>
          <DiscographyTile
            {...handlers}
            {...size}
            automationId="album"
            image={<Cover index={5} />}
            dateText="1959"
            title={longTitle}
            albumArtist="Tilda Marrow"
          />
          <GenericItemTile
            {...handlers}
            {...size}
            automationId="playlist"
            image={
              <TileColorFilter colorId={colorIds.editorialTint3}>
                <Cover index={1} />
              </TileColorFilter>
            }
            caption={
              <BodyText bodyTextType="bodyText2" alignment="center">
                Sunday morning
              </BodyText>
            }
          />
          <GenericItemTile {...handlers} width={64} height={64} image={<Cover index={6} />} />
        </View>
      </Section>
      <Bars />
    </>
  )
}

/**
 * Draws the same two entries in different looks, and once an empty list to show the bar with
 * nothing in it.
 */
function Bars() {
  // The button replaces the value by 1 minus itself, so it swaps between 0.4 and 0.6 and never
  // leaves the range from 0 to 1.
  const [used, setUsed] = useState(0.4)
  // The second value stays 0.25 above the first: 0.4 and 0.65, then 0.6 and 0.85. A start value
  // above 0.75 or below 0.25 would take it past 1 in one of the two positions.
  const entries = [
    { value: used, colorId: colorIds.accent },
    { value: used + 0.25, colorId: colorIds.downloaded },
  ]
  return (
    <Section title="MeasurementBarStack">
      <MeasurementBarStack entries={entries} accessibilityLabel="Storage" />
      <MeasurementBarStack entries={entries} sizeCategory="standard" backgroundColorId={colorIds.tint} />
      <MeasurementBarStack entries={entries} enabledState="disabled" />
      <MeasurementBarStack entries={[]} />
      <SecondaryButton sizeCategory="small" onTap={() => setUsed(1 - used)}>
        Change
      </SecondaryButton>
    </Section>
  )
}

/**
 * The running number makes each line unique, which matters because the lines serve as keys below.
 */
const credits = Array.from({ length: 16 }, (_, index) => `${index + 1}. Odo Verrin, tenor saxophone`)

/**
 * Shows two ways to shorten content: one container cuts at a height, the other at a number of
 * items. Both use the same label function and the same line builder.
 */
function Expansion() {
  const s = useS()
  // Names what a press will do, not the present state: a collapsed container offers to show more.
  const label = (state: ExpansionState) => (state === 'collapsed' ? s.showMore : s.showLess)
  // Expects an index from 0 to 15; the assertion silences the compiler but does not guard against
  // a larger one. The padding of 6 above and below gives each line at least 12 in height.
  const line = (index: number) => (
    <BodyText bodyTextType="bodyText2" style={{ paddingVertical: 6 }}>
      {credits[index]!}
    </BodyText>
  )
  // Sixteen lines have 192 of padding alone, so with their text they outgrow the collapsed height
  // of 200. Four lines have 48, which leaves 152 for text, so they show the case where there may
  // be nothing to hide. The slices start at 0, so the index within a slice is also the index into
  // the credits. The second container builds its items by index and, collapsed, has 2 of 16 to
  // show.
  return (
    <>
      <Section title="ExpansionContainer">
        {[16, 4].map(count => (
          <ExpansionContainer key={count} collapsedHeight={200} labelForState={label}>
            {credits.slice(0, count).map((credit, index) => (
              <View key={credit}>{line(index)}</View>
            ))}
          </ExpansionContainer>
        ))}
      </Section>
      <Section title="SliverExpansionContainer">
        <SliverExpansionContainer
          itemCount={credits.length}
          collapsedItemCount={2}
          itemBuilder={line}
          labelForState={label}
        />
      </Section>
    </>
  )
}

/**
 * Each call yields several entries or none, hence the spread; the array stays flat.
 */
export const cardPages = [
  ...routedPages('cards', () => <Cards />),
  ...routedPages('tiles and bars', () => <Tiles />),
  ...routedPages('expansion', () => <Expansion />),
]

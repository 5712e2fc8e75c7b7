/*
 * Shows the text controls of the design system on one gallery page: sizes, colours, underlines,
 * ways of cutting a long text, and shrinking to fit. The samples are mapped from small constant
 * lists, so a new variant is mostly a new list entry. The only state is the width of the last
 * sample's box, which a slider changes while the page is open.
 */
import { useState } from 'react'
import {
  BodyText,
  HeadingText,
  SerifHeadingText,
  type TextOverflow,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { textShadowId } from '#src/design_system/themes/tarn_themes.ts'
import { View } from '#toolkit/views/basic.ts'
import { Slider } from '#toolkit/views/slider.ts'
import { Section } from './section.tsx'
import { themedPage } from './themed_page.tsx'

/**
 * Has to stay too long for one line of the 240 wide boxes under "Cut", or the overflow modes would
 * look alike there.
 */
const title = 'Symphony No. 4 in D minor, Op. 125, “Harvest”: IV. Finale, Hymn “An den Morgen”'
/**
 * The order matters to the serif headings, which pick `overflows[2 - (index % 3)]`: the five of
 * them get ellipsis, fade, clip, ellipsis, fade. `visible` at index 3 is not reached that way and
 * shows only under "Cut".
 */
const overflows: TextOverflow[] = ['clip', 'fade', 'ellipsis', 'visible']

/**
 * Pairs a text type with an underline style; `undefined` leaves the style to `BodyText`. `as
 * const` keeps the literal types that the props are checked against.
 */
const bodyTexts = [
  ['bodyText1', undefined],
  ['bodyText2', 'dashed'],
  ['bodyText3', 'wavy'],
] as const

function Texts() {
  // Must start within the slider's 100 to 350. It sets both the slider and the box, whose height
  // stays 160, so narrowing it puts pressure on the width alone.
  const [width, setWidth] = useState(220)
  return (
    <>
      <Section title="BodyText">
        {bodyTexts.map(([type, lineStyle]) => (
          <View key={type} style={{ gap: 4 }}>
            <BodyText bodyTextType={type}>Five Bridges, Part I</BodyText>
            <BodyText
              bodyTextType={type}
              highlightValue
              colorId={colorIds.accent}
              decoration="underline"
              decorationStyle={lineStyle}
            >
              Five Bridges, Part I
            </BodyText>
          </View>
        ))}
      </Section>
      <Section title="HeadingText">
        <HeadingText headingType="heading2">Recently played</HeadingText>
        <HeadingText headingType="heading3" colorId={colorIds.caption}>
          Albums by this artist
        </HeadingText>
      </Section>
      <Section title="SerifHeadingText">
        {(['heading1', 'heading2', 'heading3', 'heading4', 'heading5'] as const).map((type, index) => (
          <SerifHeadingText
            key={type}
            headingType={type}
            maxTextLines={3}
            overflowType={overflows[2 - (index % 3)]}
          >
            Corin Ashgrove
          </SerifHeadingText>
        ))}
      </Section>
      <Section title="Cut">
        {overflows.map(overflowType => (
          <View key={overflowType} style={{ gap: 4, width: 240 }}>
            <BodyText bodyTextType="bodyText3" colorId={colorIds.caption}>
              {overflowType}
            </BodyText>
            <BodyText bodyTextType="bodyText2" maxTextLines={1} overflowType={overflowType}>
              {title}
            </BodyText>
            <BodyText bodyTextType="bodyText2" maxTextLines={2} overflowType={overflowType}>
              {title}
            </BodyText>
            <BodyText bodyTextType="bodyText2" wrapText={false} overflowType={overflowType}>
              {title}
            </BodyText>
            <BodyText
              bodyTextType="bodyText2"
              maxTextLines={1}
              overflowType={overflowType}
              style={{ width: 'fit-content' }}
            >
              Finale
            </BodyText>
          </View>
        ))}
      </Section>
      <Section title="Shrunk to fit">
        <Slider
          accessibilityLabel="Width"
          value={width}
          minimumValue={100}
          maximumValue={350}
          onValueChange={setWidth}
        />
        <View style={{ width, height: 160, backgroundColor: '#7574f333' }}>
          <SerifHeadingText
            headingType="heading1"
            shrinkToFit
            wordsMustFit
            maxTextLines={2}
            minimumFontSize={18}
            shadowIds={[textShadowId]}
          >
            Hesper Windermere
          </SerifHeadingText>
        </View>
      </Section>
    </>
  )
}

export const textPages = [themedPage('texts', () => <Texts />)]

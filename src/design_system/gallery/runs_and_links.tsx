/*
 * Shows links, text made of several runs, placeholders and text fields, spread over three themed
 * pages. Taps and submitted texts are reported in a line at the top of their page. The search
 * example works through the tree instead of through props: the field sends a notification with the
 * typed text and its pattern, and the names below it are given only their own text and styles.
 */
import { TextFilter } from '#common/text_filter.ts'
import {
  CompositeLink,
  PrimaryTextLink,
  SecondaryTextLink,
  TextLinkTile,
} from '#src/design_system/controls/buttons/text_links.tsx'
import {
  SearchTextField,
  SerifHeadingTextField,
  StandardTextField,
} from '#src/design_system/controls/inputs/text_fields.tsx'
import {
  HighlightedSubstringRefStringContainer,
  HighlightedSubstringText,
  HighlightedSubstringUpdateNotification,
} from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  BodyTextPlaceholder,
  HeadingTextPlaceholder,
  SerifHeadingTextPlaceholder,
} from '#src/design_system/controls/texts/text_placeholders.tsx'
import { TokenizedStringStyler } from '#src/design_system/controls/texts/tokenized_string_styler.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Section, useHeard, wrapped } from './section.tsx'
import { themedPage } from './themed_page.tsx'

/**
 * These theme ids are made once at module level because both the runs of text and the search
 * example use them.
 */
const body = textThemeIds.body('bodyText2')
const bold = textThemeIds.body('bodyText2', true)
/**
 * The name matters: the runs below pass it on as a shorthand property, so renaming it means
 * spelling out the property there.
 */
const linkThemeId = styleIds.textLink.primary

function Links() {
  const s = useS()
  const [heard, hear] = useHeard()
  // Called while rendering, it returns the handler that runs later: tap('more') reports nothing
  // until the link is tapped, and then "more tapped".
  const tap = (what: string) => () => hear(`${what} tapped`)
  // Runs are joined as they stand, so the spaces and the comma between them are part of their
  // texts. A run becomes a link by having both linkThemeId and onTap. In the tokenized sentence
  // the same token opens and closes a stretch, with no slash in the closing one, and the keys of
  // the map must equal the tokens, brackets included. Text outside the tokens takes the default
  // style.
  return (
    <>
      {heard}
      <Section title="Links">
        <PrimaryTextLink automationId="more_info" text={s.moreInfo} onTap={tap('more')} />
        <SecondaryTextLink text="Collapse" onTap={tap('collapse')} />
        <PrimaryTextLink onTap={tap('body')}>
          <BodyText bodyTextType="bodyText2" colorId={colorIds.accent} decoration="underline">
            {s.moreInfo}
          </BodyText>
        </PrimaryTextLink>
        {(['enabled', 'disabled'] as const).map(enabledState => (
          <CompositeLink
            key={enabledState}
            automationId={`add_${enabledState}`}
            enabledState={enabledState}
            onTap={tap('add')}
          >
            <View style={[wrapped, { gap: 8 }]}>
              <Icon name="add" size={20} />
              <BodyText bodyTextType="bodyText2">{s.addToPlaylist}</BodyText>
            </View>
          </CompositeLink>
        ))}
        <TextLinkTile text="unknown" width={150} height={60} />
      </Section>
      <Section title="Runs of text">
        <MultiRunStyledText
          maxTextLines={2}
          styleRunSpecs={[
            { text: 'Letters to the Lighthouse ', textThemeId: bold },
            { child: <Icon name="playlist" size={16} />, alignment: 'middle' },
            { text: ' by ', textThemeId: body, colorId: colorIds.caption },
            { text: 'Tilda Marrow', textThemeId: body, linkThemeId, onTap: tap('artist') },
            { text: ', recorded on two days in May in an old mill', textThemeId: body },
          ]}
        />
        <TokenizedStringStyler
          text="By going on you accept the <terms>terms of use<terms> and the <priv>privacy policy<priv>."
          defaultTokenStyle={{ textThemeId: body }}
          styleLookup={
            new Map([
              ['<terms>', { textThemeId: bold, linkThemeId, onTap: tap('terms') }],
              ['<priv>', { textThemeId: bold, linkThemeId, onTap: tap('privacy') }],
            ])
          }
        />
      </Section>
      <Section title="Placeholders">
        <BodyTextPlaceholder bodyTextType="bodyText2" length={250} colorId={colorIds.separator} />
        <HeadingTextPlaceholder headingType="heading3" length={180} colorId={colorIds.separator} />
        <SerifHeadingTextPlaceholder
          headingType="heading4"
          length={120}
          colorId={colorIds.separator}
          alignment="end"
        />
      </Section>
    </>
  )
}

/**
 * Accents, a ligature and a slash give the search something harder than plain letters. The names
 * are also the React keys, so they must be distinct.
 */
const names = ['Café Marabou', 'Béatrix Solé', 'TI/DE', 'Æther Club', 'The Beacons']

/**
 * Marks matches but hides nothing: all names stay in the list whatever is typed. It has to be
 * placed inside a HighlightedSubstringRefStringContainer, as Fields does, because the notification
 * travels up from here. Standard and highlighted text share one theme, so a match differs only in
 * its accent color and the line doesn't shift while typing.
 */
function Filter() {
  const s = useS()
  const context = useViewContext()
  // Ties the context that sends the notification to this view, which lies inside the container.
  return (
    <View ref={context.ref} style={{ gap: 12 }}>
      <SearchTextField
        automationId="search"
        clearButtonAutomationId="search_clear"
        hintText={s.search}
        onChanged={text =>
          context.notify(new HighlightedSubstringUpdateNotification(text, new TextFilter(text).pattern))
        }
      />
      {names.map(name => (
        <HighlightedSubstringText
          key={name}
          text={name}
          standardTextThemeId={body}
          highlightTextThemeId={body}
          highlightColorId={colorIds.accent}
        />
      ))}
    </View>
  )
}

/**
 * Only the first search field is connected to anything; the other two are there for their looks.
 * The name field reports its text after the word "submitted", while the token field passes hear
 * directly, so its report is the bare text.
 */
function Fields() {
  const s = useS()
  const [heard, hear] = useHeard()
  return (
    <>
      {heard}
      <Section title="SearchTextField">
        <HighlightedSubstringRefStringContainer>
          <Filter />
        </HighlightedSubstringRefStringContainer>
        <SearchTextField hintText={s.search} altStyle minHeightOverride={56} />
        <SearchTextField hintText={s.search} largeStyle />
      </Section>
      <Section title="StandardTextField">
        <StandardTextField
          automationId="name"
          clearButtonAutomationId="name_clear"
          hintText={s.name}
          initialText="Sunday morning"
          displayClearSuffixWidget
          onSubmitted={text => hear(`submitted ${text}`)}
        />
        <StandardTextField
          automationId="token"
          accessibilityLabel="Token"
          obscureText
          initialText="secret"
          onSubmitted={hear}
        />
      </Section>
    </>
  )
}

/**
 * These use themedPage directly, as nothing on them opens a drawer or menu, so they get neither
 * the navigator nor the mirrored second page of routedPages. The heading field has no state and
 * reports nothing, so it is written inline, on a colored ground of its own.
 */
export const textControlPages = [
  themedPage('links and runs', () => <Links />),
  themedPage('text fields', () => <Fields />),
  themedPage('heading field', () => (
    <View style={{ paddingVertical: 24, borderRadius: 8, backgroundColor: '#4040f0' }}>
      <SerifHeadingTextField
        accessibilityLabel="Gain"
        initialText="−3.5 dB"
        textInputType="numbers-and-punctuation"
      />
    </View>
  )),
]

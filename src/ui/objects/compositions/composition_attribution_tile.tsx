/*
 * Builds the head of a composition's page from two sources: the composition's own state, which
 * gives title, composers, dates and number of recordings, and the page's facts, which give period,
 * form and length. CompositionAttributionTile hands either Attribution or Placeholder to the
 * shared collection tile, depending on whether the composition is there. Attribution gathers the
 * texts once and then lays them out as a single line on wide screens or as two separate texts on
 * narrow ones. Whatever is absent is filtered out before joining, so no stray delimiter appears.
 */
import {
  MultiRunStyledText,
  type StyleRunSpec,
} from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import {
  BodyText,
  SerifHeadingText,
  type SerifHeadingType,
  textThemeIds,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { SerifHeadingTextPlaceholder } from '#src/design_system/controls/texts/text_placeholders.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { setApart } from '#src/l10n/set_apart.ts'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Composition, CompositionState } from '#src/library/objects/composition.ts'
import type { ArtistMetadata } from '#src/records/metadata.ts'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { CollectionAttributionTile } from '../artists/collection_attribution_tile.tsx'

/** What only the page of a work knows of it. */
export interface CompositionFacts {
  readonly period?: string | undefined
  readonly form?: string | undefined
  /**
   * Zero counts as no length and isn't shown.
   */
  readonly lengthSeconds?: number | undefined
}

interface AttributionProps {
  /**
   * When undefined, period, form and length are left out and the rest of the head still shows.
   */
  facts: CompositionFacts | undefined
  isWideScreen: boolean
}

export interface CompositionAttributionTileProps extends AttributionProps {
  /** None while it is being loaded. */
  composition: Composition | undefined
}

/** The head of the page of a work: what it is, and who has composed it. */
export const CompositionAttributionTile = ({ composition, ...props }: CompositionAttributionTileProps) => (
  <CollectionAttributionTile
    composition={composition}
    playLabel={useS().playNow}
    showPlayButton={false}
    showLibraryToggle
    automationPrefix="composition"
    detailTextGap={24}
    detailText={
      composition ? <Attribution {...props} composition={composition} /> : <Placeholder {...props} />
    }
  />
)

/** "1804 - 1808" */
export function compositionDateText({
  compositionStartDate: start,
  compositionEndDate: end,
}: Pick<CompositionState, 'compositionStartDate' | 'compositionEndDate'>): string | undefined {
  // An end date without a start gives no text at all.
  if (!start) return undefined
  const yearOf = (date: string) => DateStringDisplayFormatter.fromPackedNumericDateString(date).toYearString()
  // A missing end, or one in the same year, gives a single year: 1804 and 1804 become "1804". The
  // range formatter takes the end first, so swapping these arguments would turn the range round.
  return !end || yearOf(end) === yearOf(start)
    ? yearOf(start)
    : GeneralDisplayFormatters.yearRangeStringFromPackedStrings(end, start)
}

/**
 * Shared by the title and its placeholder, so that the heading type stays the same once the
 * composition has loaded.
 */
const headingTypeOf = (isWideScreen: boolean): SerifHeadingType => (isWideScreen ? 'heading1' : 'heading3')

/**
 * Apart from CompositionAttributionTile because following the state is a hook that needs a
 * composition.
 */
function Attribution({ composition, facts, isWideScreen }: AttributionProps & { composition: Composition }) {
  const context = useViewContext()
  const s = useS()
  const textDirection = useTextDirection()
  const state = useStateOf(composition)
  const date = compositionDateText(state)
  const { title, composers, performanceCount } = state
  // An unknown count gives an empty text, which both layouts drop. A count of 0 is known, and so
  // still goes through xRecordings.
  const recordings = performanceCount === undefined ? '' : s.xRecordings(performanceCount)
  const { period, form, lengthSeconds } = facts ?? {}
  // With 0 seconds the && yields the number 0 rather than a text, which is why the filter below
  // tests the type too.
  const length =
    lengthSeconds &&
    DurationDisplayFormatter.ofSeconds(lengthSeconds).shortDurationPhrase(context, { useAbbreviation: false })
  const names = [period, form].map(name => name && setApart(name, textDirection))
  // Keeps the order period, form, length. A period with no form and 0 seconds gives [period,
  // undefined, 0], of which just the period stays.
  const details = [...names, length].filter(text => typeof text === 'string' && text !== '') as string[]
  return (
    <View ref={context.ref} style={isWideScreen && { gap: 14 }}>
      {date && (
        <BodyText bodyTextType="bodyText2" style={{ marginBottom: isWideScreen ? 0 : 8 }}>
          {date}
        </BodyText>
      )}
      <SerifHeadingText
        headingType={headingTypeOf(isWideScreen)}
        colorId={colorIds.primaryText}
        maxTextLines={3}
        wrapText
        shrinkToFit
        minimumFontSize={27}
        overflowType="ellipsis"
        style={{ marginBottom: isWideScreen ? 0 : 8 }}
      >
        {title}
      </SerifHeadingText>
      {composers.length > 0 && <ComposerLinks composers={composers} />}
      {isWideScreen ? (
        <MetaLine texts={[recordings, ...details]} />
      ) : (
        <View style={{ marginTop: 16, gap: 8 }}>
          {recordings && (
            <BodyText bodyTextType="bodyText3" colorId={colorIds.primaryText} wrapText={false}>
              {inCapitals(recordings)}
            </BodyText>
          )}
          {details.length > 0 && (
            <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
              {GeneralDisplayFormatters.delimitedStringList(details)}
            </BodyText>
          )}
        </View>
      )}
    </View>
  )
}

function MetaLine({ texts }: { texts: readonly string[] }) {
  // The number of recordings may be an empty text here, so it is filtered out before joining;
  // otherwise it would count as an attribute of its own.
  const line = GeneralDisplayFormatters.delimitedAttributes(texts.filter(Boolean))
  if (!line) return null
  return (
    <BodyText bodyTextType="bodyText2" colorId={colorIds.tertiaryText}>
      {line.toLocaleUpperCase()}
    </BodyText>
  )
}

/** "Composed by A and B", of whom each leads to the page about them; "Traditional" has none. */
function ComposerLinks({ composers }: { composers: readonly ArtistMetadata[] }) {
  const context = useViewContext()
  const s = useS()
  const textThemeId = textThemeIds.body('bodyText2')
  // Styles the words that lead nowhere: the label, composers without a page, and what the
  // formatter adds between the names.
  const plain = (text: string): StyleRunSpec => ({ text, textThemeId, colorId: colorIds.secondaryText })
  // Each name is paired with its run, since the formatter takes both. A composer marked isNameOnly
  // gets a plain run, whatever its artistId.
  const links = composers.map(({ artistId, name, isNameOnly }): [string, StyleRunSpec] => [
    name,
    isNameOnly
      ? plain(name)
      : {
          text: name,
          textThemeId,
          linkThemeId: styleIds.textLink.standard,
          onTap: () => Navigate.artistPage(context, artistId),
        },
  ])
  return (
    <MultiRunStyledText
      maxTextLines={3}
      styleRunSpecs={[
        plain(`${s.composedBy} `),
        ...GeneralDisplayFormatters.grammaticallyDelimitedStringTextThemeIdPairList(plain, links),
      ]}
    />
  )
}

/**
 * The empty list of composers leaves just the "composed by" label, which stands under the heading
 * while loading. Attribution, by contrast, omits that line when a loaded composition has no
 * composers.
 */
const Placeholder = ({ isWideScreen }: AttributionProps) => (
  <View>
    <InitialPlaceholderReveal>
      <SerifHeadingTextPlaceholder
        headingType={headingTypeOf(isWideScreen)}
        length={200}
        colorId={colorIds.separator}
      />
    </InitialPlaceholderReveal>
    <ComposerLinks composers={[]} />
  </View>
)

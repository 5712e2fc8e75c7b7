/*
 * Lays out works in three ways: as strips that scroll sideways, one for each form, as a plain
 * column, and as the short result of a search, with a carousel for the composers that a search has
 * found. The rows are given only a compositionId, so CompositionRow has to find the title and the
 * composers by itself. A header leads to the full list: the strips and the search results open it
 * through Navigate.viewAllCompositions, while the plain column leaves that to its caller. None of
 * these components keeps state of its own.
 */
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { SurfaceContainer } from '#src/design_system/controls/surfaces.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { BaseDetailItemScrollView } from '#src/design_system/controls/tiles/detail_item_scroll_view.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { compositionFormToPluralString } from '#src/library/display/composition_forms.ts'
import type { CompositionId } from '#src/records/object_id.ts'
import type { ArtistsSearchResults, CompositionsSearchResults } from '#src/server_answers/search_records.ts'
import type { CompositionsByForm } from '#src/server_answers/sections/composition_sections.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Section } from '#src/ui/sections/section.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ArtistCarousel } from '../artists/artist_tiles.tsx'
import { CompositionRow, type CompositionRowProps } from './composition_row.tsx'

/**
 * Passed on unchanged from the section to each row, so the caller decides on pictures and details,
 * and the strips need not know the choices.
 */
type RowLook = Pick<CompositionRowProps, 'showImage' | 'additionalDetailType'>

export interface NotableCompositionsSectionProps extends RowLook {
  forms: readonly CompositionsByForm[]
}

/** The best known works of an artist or a genre, one strip for each form; nothing without any. */
export const NotableCompositionsSection = ({ forms, ...look }: NotableCompositionsSectionProps) => {
  const title = useS().notableCompositions
  // Empty forms are dropped first, so the heading vanishes not only for an empty list but also
  // when no form in it has works. The index used as key below counts the forms that are left.
  const shown = forms.filter(({ compositions }) => compositions.length > 0)
  if (shown.length === 0) return null
  return (
    <Section title={title}>
      <View style={{ gap: 20, paddingBottom: 20 }}>
        {shown.map((form, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a form may have no name
          <CompositionByFormScrollSection key={index} {...look} form={form} />
        ))}
      </View>
    </Section>
  )
}

/** Works of one form, such as symphonies, beside each other. */
function CompositionByFormScrollSection({
  form,
  showImage,
  additionalDetailType,
}: RowLook & { form: CompositionsByForm }) {
  const context = useViewContext()
  const s = useS()
  const padding = usePagePadding()
  const { compositions } = form
  // A form without a plural text takes the section's own title, so the strip still has a heading.
  // The same text names the full list and labels the arrow.
  const title = compositionFormToPluralString(form) ?? s.notableCompositions
  // Shared by the heading and the arrow, so both open the same list with all works of this form.
  const showAll = () => {
    Navigate.viewAllCompositions(context, { compositions, title })
  }
  // The header takes the whole page padding, but the strip takes only its start, as leadingPadding
  // inside the scroll view; that is why the Section around the strips gets no childPadding. In the
  // header, paddingBottom stands after the spread and so wins over a bottom that the padding may
  // bring. The numbers go in pairs: itemWidth must equal the tile's width of 304, and the strip's
  // height of 64 that of the surface within.
  return (
    <View ref={context.ref}>
      <View style={{ flexDirection: 'row', alignItems: 'center', ...padding, paddingBottom: 16 }}>
        <InteractionScaler onTap={showAll} style={{ flexShrink: 1 }}>
          <BodyText bodyTextType="bodyText2">{inCapitals(title)}</BodyText>
        </InteractionScaler>
        <InteractiveIcon icon="forward" size={22} accessibilityLabel={title} onTap={showAll} />
      </View>
      <View style={{ height: 64 }}>
        <BaseDetailItemScrollView
          itemWidth={304}
          leadingPadding={padding.paddingStart}
          items={compositions.map(({ compositionId }) => (
            <View key={compositionId} style={{ width: 304 }}>
              <CompositionRow
                compositionId={compositionId}
                additionalDetailType={additionalDetailType}
                showImage={showImage}
                useContextMenu={false}
                contentWrapper={content => (
                  <SurfaceContainer surfaceStyle="standard" style={{ height: 64 }}>
                    {content}
                  </SurfaceContainer>
                )}
              />
            </View>
          ))}
        />
      </View>
    </View>
  )
}

export interface CompositionListSectionProps {
  title: string
  onHeaderTap: () => void
  /**
   * The order is kept. Each id serves as a React key, so it should occur only once.
   */
  compositions: readonly CompositionId[]
  /**
   * Left out, it reaches CompositionRow as undefined, and the row's own default holds.
   */
  showImage?: boolean
}

/** Works below each other, such as those in the library. */
export const CompositionListSection = ({
  title,
  onHeaderTap,
  compositions,
  showImage,
}: CompositionListSectionProps) => (
  <Section
    title={title}
    childPadding={usePagePadding()}
    headerItemInfo={{
      automationId: 'section_header_more_compositions',
      onPressed: onHeaderTap,
    }}
  >
    <View style={{ gap: 16 }}>
      {compositions.map(({ compositionId }) => (
        <CompositionRow
          key={compositionId}
          compositionId={compositionId}
          additionalDetailType="composer"
          showImage={showImage}
          transparentBackground={false}
        />
      ))}
    </View>
  </Section>
)

/**
 * Shared by works and artists: T is the answer to a search, which has one list of all finds and
 * one of those in the library, and each component picks between the two.
 */
interface SearchResultsProps<T> {
  results: T
  /** Only those in the library. */
  libraryOnly: boolean
}

/** The first works that a search has found; nothing without any. */
export function CompositionSearchResults({
  results,
  libraryOnly,
}: SearchResultsProps<CompositionsSearchResults>) {
  // The hooks stand before the early return, since React needs the same hooks in each rendering,
  // also when an empty result gets filled later.
  const context = useViewContext()
  const s = useS()
  // Chosen before the test for emptiness: with libraryOnly set, a search that found works but none
  // in the library shows nothing, and the full list then holds library works alone.
  const compositions = libraryOnly ? results.libraryCompositions : results.compositions
  const padding = usePagePadding()
  if (compositions.length === 0) return null
  return (
    <UiLogPoint sectionName="Composition Search Results">
      <Section
        title={s.compositions}
        titleAutomationId="search_result_section_title"
        childPadding={padding}
        headerItemInfo={{
          automationId: 'section_header_more_compositions',
          // Hands over the uncut list: of 7 finds the section shows 2, and the page behind the
          // header gets all 7.
          onPressed: () => Navigate.viewAllCompositions(context, { compositions, title: s.compositions }),
        }}
      >
        <View style={{ gap: 16 }}>
          {compositions.slice(0, 2).map(({ compositionId }) => (
            <CompositionRow
              key={compositionId}
              compositionId={compositionId}
              additionalDetailType="composer"
              automationId="search_result_row"
              titleKey="search_result_row_title"
            />
          ))}
        </View>
      </Section>
    </UiLogPoint>
  )
}

/**
 * The list goes to ArtistCarousel uncut and without a test for emptiness, so how an empty one
 * looks is decided there.
 */
export const ComposerSearchResults = ({ results, libraryOnly }: SearchResultsProps<ArtistsSearchResults>) => (
  <UiLogPoint sectionName="Composer Search Results">
    <ArtistCarousel
      artists={libraryOnly ? results.libraryArtists : results.artists}
      title={useS().composers}
      titleAutomationId="search_result_section_title"
    />
  </UiLogPoint>
)

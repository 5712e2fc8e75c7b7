/*
 * Draws the single sections of a composition's page from the data given as props: the header, then
 * artists and related works for the overview, then tags, parts and texts for the info tab. The
 * composition itself is looked up by id through CoreObjectWidget where a section needs more than
 * the page's answer holds. Components that return null for an empty list do so after calling their
 * hooks, because React needs the same hooks at every render. Lists with two layouts choose by
 * isWideScreen, and their headers lead to a page with the whole list.
 */
import { BodyText, useTextScale } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { compositionFormToPluralString } from '#src/library/display/composition_forms.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import type { ArtistId } from '#src/records/object_id.ts'
import type { LocalizedTextBlob } from '#src/records/text_records.ts'
import type {
  CompositionInfoData,
  CompositionPartsData,
  CompositionsByForm,
} from '#src/server_answers/sections/composition_sections.ts'
import type { ArtistsData } from '#src/server_answers/sections/object_lists.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { WrappedItemArrangementView } from '#src/ui/layout/wrapped_items.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { ObjectTags, ObjectTexts } from '#src/ui/object_pages/object_texts.tsx'
import { TabletTwoRowScroller } from '#src/ui/object_pages/tablet_two_row_scroller.tsx'
import { ArtistCarousel } from '#src/ui/objects/artists/artist_tiles.tsx'
import { SimilarArtistCard } from '#src/ui/objects/artists/similar_artists.tsx'
import { CompositionAttributionTile } from '#src/ui/objects/compositions/composition_attribution_tile.tsx'
import { CompositionRow } from '#src/ui/objects/compositions/composition_row.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { TwoRowAttributionCardScrollView } from '#src/ui/scrolling/carousel.tsx'
import { Section, type SectionStdHeaderItemInfo } from '#src/ui/sections/section.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

export interface CompositionHeaderProps {
  compositionId: string
  /** What only the page knows, once it does. */
  info: CompositionInfoData | undefined
}

/**
 * Can be drawn before the page has loaded: info may be undefined, and so may the composition while
 * CoreObjectWidget fetches it.
 */
export function CompositionHeader({ compositionId, info }: CompositionHeaderProps) {
  const { isWideScreen } = useAppUiConfiguration()
  const padding = usePagePadding()
  // Serves both as the loading view and as the finished one, so the same tile stands there
  // throughout and only its composition is filled in.
  const tileOf = (composition: Composition | undefined) => (
    <CompositionAttributionTile composition={composition} facts={info} isWideScreen={isWideScreen} />
  )
  return (
    <View style={{ ...padding, paddingTop: 16 }}>
      <CoreObjectWidget
        type="composition"
        objectId={compositionId}
        fetchOnDemand
        loadingBuilder={() => tileOf(undefined)}
        builder={tileOf}
      />
    </View>
  )
}

// — Overview —

function useMoreArtists(artists: readonly ArtistId[], sectionId: string, title: string) {
  // This makes the function a hook, so callers have to call it before any early return.
  const context = useViewContext()
  const info: SectionStdHeaderItemInfo = {
    sectionId,
    // The list page takes bare ids: [{ artistId: 'a' }, { artistId: 'b' }] becomes ['a', 'b'], in
    // the section's order and under its title.
    onPressed: () =>
      Navigate.viewAllArtists(context, { artistIds: artists.map(({ artistId }) => artistId), title }),
  }
  return info
}

/**
 * Has no check for an empty list of its own; the artists go to ArtistCarousel as they are.
 */
export function CompositionTopPerformers({ artists }: ArtistsData) {
  const title = useS().topPerformers
  // Names the section in its header info as well as the carousel for automation.
  const id = 'composition_top_performers'
  return (
    <ArtistCarousel
      artists={artists}
      title={title}
      tileType="square"
      automationId={id}
      headerItemInfo={useMoreArtists(artists, id, title)}
    />
  )
}

/**
 * The key is set here because the phone layout maps artists straight into its children.
 */
const cardOf = (artist: ArtistId) => (
  <SimilarArtistCard key={artist.artistId} artist={artist} showsPhoto automationId="artist_card" />
)

export function CompositionTopConductors({ artists }: ArtistsData) {
  const title = useS().topConductors
  const id = 'composition_top_conductors'
  const { isWideScreen } = useAppUiConfiguration()
  const scale = useTextScale()
  // Stands above the empty check because it calls a hook; a list that went from empty to filled
  // would otherwise change the number of hooks between renders.
  const headerItemInfo = useMoreArtists(artists, id, title)
  // Without this the heading and its link would stand over an empty scroller.
  if (artists.length === 0) return null
  // Row height grows with the user's text scale, so larger text still fits: at a scale of 1.5, 120
  // becomes 180. Both layouts carry the same automation id.
  return (
    <Section title={title} headerItemInfo={headerItemInfo}>
      {isWideScreen ? (
        <View testID={id}>
          <TabletTwoRowScroller
            itemCount={artists.length}
            itemBuilder={index => cardOf(artists[index]!)}
            rowHeight={120 * scale}
            rowSpacing={24}
            storageId="CompositionTopConductors"
          />
        </View>
      ) : (
        <TwoRowAttributionCardScrollView automationId={id}>
          {artists.map(cardOf)}
        </TwoRowAttributionCardScrollView>
      )}
    </Section>
  )
}

export interface CompositionPopularFormByComposerProps {
  /** Whose composer it is. */
  compositionId: string
  /**
   * Gives the rows and the name of the form in the title; the composition looked up by id adds
   * only the composer.
   */
  form: CompositionsByForm
  isClassical: boolean
}

/** Works of the same form, which the same composer has written. */
export const CompositionPopularFormByComposer = (props: CompositionPopularFormByComposerProps) => (
  <CoreObjectWidget
    type="composition"
    objectId={props.compositionId}
    builder={composition => <PopularForm {...props} composition={composition} />}
  />
)

/**
 * How many works a phone lists in place; the header's link leads to the rest.
 */
const phoneRows = 3

/**
 * A component of its own because it calls hooks on the composition, which is at hand only inside
 * the builder of CoreObjectWidget.
 */
function PopularForm({
  composition,
  form,
  isClassical,
}: CompositionPopularFormByComposerProps & { composition: Composition }) {
  const context = useViewContext()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const padding = usePagePadding()
  const scale = useTextScale()
  // Follows the first composer's name only. With no composers it is undefined, and the title below
  // names just the form.
  const composer = useStateOf(composition, ({ composers }) => composers[0]?.name)
  const { compositions } = form
  const formName = compositionFormToPluralString(form) ?? ''
  const title = composer ? s.popularFormNameByComposerName(formName, composer) : s.popularFormName(formName)
  // Shared by both layouts. Classical works are listed without images, and titles may take several
  // lines only on wide screens.
  const rowOf = (compositionId: string) => (
    <CompositionRow
      key={compositionId}
      compositionId={compositionId}
      additionalDetailType="composer"
      automationId="composition_row"
      useContextMenu={false}
      showImage={!isClassical}
      multilineTitle={isWideScreen}
    />
  )
  // Placed after the last hook, and before the heading is drawn.
  if (compositions.length === 0) return null
  // On a phone, five compositions give three rows with 16 of padding below them; three or fewer
  // are all shown, with no padding below.
  return (
    <Section
      title={title}
      headerItemInfo={{
        sectionId: 'composition_popular_form',
        // Passes on the full list, not just the rows that a phone shows.
        onPressed: () => Navigate.viewAllCompositions(context, { compositions, title }),
      }}
    >
      {isWideScreen ? (
        <TabletTwoRowScroller
          itemCount={compositions.length}
          itemBuilder={index => rowOf(compositions[index]!.compositionId)}
          rowHeight={80 * scale}
          rowSpacing={24}
          storageId="CompositionPopularForms"
        />
      ) : (
        <View style={{ ...padding, gap: 16, paddingBottom: compositions.length > phoneRows ? 16 : 0 }}>
          {compositions.slice(0, phoneRows).map(({ compositionId }) => rowOf(compositionId))}
        </View>
      )}
    </Section>
  )
}

// — Info —

export const CompositionInfo = ({ tags }: Pick<CompositionInfoData, 'tags'>) => {
  const padding = usePagePadding()
  // The server may leave tags out altogether; undefined and an empty list both draw nothing, not
  // even the padding.
  if (!tags?.length) return null
  return (
    <View style={{ ...padding, paddingTop: 14, paddingBottom: 24 }}>
      <ObjectTags tags={tags} browserType="CompositionBrowser" />
    </View>
  )
}

/**
 * Seen on phones: wide screens have no info tab, and the tablet intro lists the parts there.
 */
export function CompositionParts({ parts }: CompositionPartsData) {
  const s = useS()
  const padding = usePagePadding()
  // Takes the label away along with the titles.
  if (parts.length === 0) return null
  return (
    <View style={{ ...padding, paddingBottom: 32, alignItems: 'center' }}>
      <BodyText bodyTextType="bodyText2" highlightValue>
        {s.parts}
      </BodyText>
      <WrappedItemArrangementView reversed separated>
        {parts.map(({ title }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: parts may have the same title
          <BodyText key={index} bodyTextType="bodyText2">
            {title}
          </BodyText>
        ))}
      </WrappedItemArrangementView>
    </View>
  )
}

export interface CompositionDescriptionProps {
  compositionId: string
  /**
   * Handed to ObjectTexts in the order given; the review drawer relies on this when it puts the
   * excerpted text first.
   */
  reviews: readonly LocalizedTextBlob[]
}

/**
 * Goes to ObjectTexts as its content padding, besides the 16 that the surrounding View has at its
 * sides.
 */
const textPadding = { paddingStart: 16, paddingEnd: 16, paddingTop: 0, paddingBottom: 0 }

/** What has been written about it, in the languages that the user reads. */
export const CompositionDescription = ({ compositionId, reviews }: CompositionDescriptionProps) => (
  <View style={{ paddingHorizontal: 16, paddingBottom: 32 }}>
    <ObjectTexts type="composition" objectId={compositionId} blobs={reviews} contentPadding={textPadding} />
  </View>
)

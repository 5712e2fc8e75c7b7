/*
 * Draws the top of a genre's page in a phone and a tablet form, and the subgenres for tablets.
 * Both heads take a genre that may still be undefined: they draw at once, with playing disabled,
 * and fill in when it comes. parentText gives both the line about the parent genre, and both start
 * the genre's radio, not a list of tracks. On tablets the description is cut to an excerpt that
 * opens a drawer with the whole text.
 */
import { unawaited } from '#common/failures.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { OneBoxPlaceholderImage } from '#src/design_system/controls/tiles/placeholders.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { classicReviewExcerpt } from '#src/library/display/review_excerpts.ts'
import { PlayableGenre } from '#src/library/objects/playable_genre.ts'
import type { Genre, GenreFull } from '#src/records/genre_records.ts'
import { SectionPlayStateControls } from '#src/ui/controls/section_play_state_controls.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { showDetailsDrawer } from '#src/ui/object_pages/details_drawer.tsx'
import { CollectionAttributionTile } from '#src/ui/objects/artists/collection_attribution_tile.tsx'
import { GenreImage, genreName } from '#src/ui/objects/discoveries/genre_tile.tsx'
import { TabletGenreMosaic } from '#src/ui/objects/discoveries/genre_tile_grid.tsx'
import { ReviewExcerpt, ReviewWidget } from '#src/ui/objects/texts/review_widget.tsx'
import { PageHeaderImage, PageHeaderImageOverlay } from '#src/ui/pictures/page_header_images.tsx'
import { TabletHero, TabletHeroTitle, TabletTextExcerpt } from '#src/ui/sections/tablet_pieces.tsx'
import { TabletSection } from '#src/ui/sections/tablet_sections.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/** Of what the genre is a part. */
function parentText(s: S, genre: GenreFull | undefined): string | undefined {
  // An English name has English capitals.
  const parent = genre?.localizedParent ?? genre?.parent?.toLocaleUpperCase()
  // The localized parent goes first. Without one, a parent of 'Jazz' enters the phrase as 'JAZZ',
  // and the finished phrase then goes through inCapitals. With no genre or no parent the result is
  // undefined, and the tablet head leaves the line out.
  return parent === undefined ? undefined : inCapitals(s.subgenreOfGenreName(parent))
}

const radioIcon = <Icon name="radio" size={30} />

/** On phones: what the genre is, over its picture. */
export function GenreHeader({ genre }: { genre: GenreFull | undefined }) {
  const s = useS()
  // useThemeColor is a hook though it stands inside the JSX. It must stay where it runs on every
  // render, so don't put it behind a condition on genre.
  return (
    <UiLogPoint sectionName="Header">
      <View style={{ paddingBottom: 27 }}>
        <CollectionAttributionTile
          genre={genre}
          image={
            <PageHeaderImageOverlay overlayStyle="uniform" color={useThemeColor(colorIds.genreHeaderOverlay)}>
              <PageHeaderImage uri={genre?.imageUri} />
            </PageHeaderImageOverlay>
          }
          imageAspectRatio={4 / 3}
          title={genre && genreName(genre)}
          overline={parentText(s, genre)}
          splitTitle
          titleMaxLines={3}
          singleLinePlaceholder
          startPadding={16}
          playLabel={s.startRadio}
          playIcon={radioIcon}
          isEnabled={genre !== undefined}
          automationPrefix="genre"
        />
      </View>
    </UiLogPoint>
  )
}

// — On tablets —

const coverSize = 320

export interface GenreTabletHeroProps {
  /** None until the page has loaded. */
  genre: GenreFull | undefined
  /** Stands in until then. */
  name: string
  /**
   * Gets the page's showMenu, which does nothing while no genre is loaded.
   */
  onMore: () => void
}

/**
 * Until genre is there, a placeholder takes the cover's place and name the title's. The cover
 * keeps its 320 in both cases, so the text beside it doesn't move when the picture comes. onPlay
 * checks genre again, though the button is disabled without one, because the type still allows
 * undefined.
 */
export function GenreTabletHero({ genre, name, onMore }: GenreTabletHeroProps) {
  const s = useS()
  const core = useCore()
  const padding = usePagePadding()
  const parent = parentText(s, genre)
  return (
    <UiLogPoint sectionName="Header">
      <View style={{ ...padding, paddingTop: 16, paddingBottom: 24 }}>
        <TabletHero
          imageSize={coverSize}
          image={
            <View testID="genre_art" style={{ flex: 1, borderRadius: 8, overflow: 'hidden' }}>
              {genre ? <GenreImage genre={genre} size={coverSize} /> : <OneBoxPlaceholderImage />}
            </View>
          }
        >
          {parent !== undefined && (
            <BodyText bodyTextType="bodyText2" colorId={colorIds.tertiaryText}>
              {parent}
            </BodyText>
          )}
          <TabletHeroTitle headingType="heading1" automationId="genre_title">
            {genre ? genreName(genre) : name}
          </TabletHeroTitle>
          {genre?.description !== undefined && <Description text={genre.description} />}
          <SectionPlayStateControls
            playLabel={s.startRadio}
            playIcon={radioIcon}
            playAutomationId="genre_play"
            isEnabled={genre !== undefined}
            onPlay={() => genre && new PlayableGenre(core, genre).startRadio()}
            toggleLogName="GenreMore"
            toggleAutomationId="genre_more"
            toggleAccessibilityLabel={s.more}
            toggleDeactivatedContent={<Icon name="more" size={35} />}
            onToggle={() => {
              // The toggle serves as a plain button: it answers 'deactivated' on each tap, the one
              // state for which content is given here, so it doesn't stay switched on after the
              // menu has opened.
              onMore()
              return 'deactivated'
            }}
          />
        </TabletHero>
      </View>
    </UiLogPoint>
  )
}

/** Its beginning; the rest, with its links, is in a drawer. */
function Description({ text }: { text: string }) {
  // The hooks stand before the early return, so that a text without an excerpt runs the same hooks
  // as one with it.
  const s = useS()
  const context = useViewContext()
  const excerpt = classicReviewExcerpt({ text })
  // A description of which no excerpt can be made draws nothing, not even the button for more.
  if (excerpt === undefined) return null
  const showAll = () => {
    // The drawer gets the text as it came, not the excerpt, so nothing that the shortening drops
    // is lost to the reader. It scrolls, as the text can be longer than the drawer.
    const closed = showDetailsDrawer(context, {
      drawerName: 'Genre description',
      title: s.about,
      children: (
        <ScrollView style={{ flex: 1 }} contentContainerStyle={{ padding: 16 }}>
          <ReviewWidget review={{ text }} largeText />
        </ScrollView>
      ),
    })
    // A tap handler has nobody to wait for the drawer, so the result is handed to unawaited, with
    // words that tell what it belonged to.
    unawaited(closed, 'the description of a genre')
  }
  // The ref ties context to this view, and showAll opens the drawer from that same context. Keep
  // the ref if the outer view is changed.
  return (
    <View ref={context.ref} style={{ maxWidth: 640 }}>
      <TabletTextExcerpt
        textBuilder={() => (
          <View testID="genre_description_excerpt">
            <ReviewExcerpt largeText maxLines={2}>
              {excerpt}
            </ReviewExcerpt>
          </View>
        )}
        onShowMore={showAll}
        showMoreAutomationId="genre_description_read_more"
      />
    </View>
  )
}

/** Nothing when there are none. */
export const GenreTabletSubgenres = ({ genres }: { genres: readonly Genre[] }) => {
  // Called before the early return, so the hooks stay the same when a genre goes from no subgenres
  // to some.
  const s = useS()
  if (genres.length === 0) return null
  return (
    <UiLogPoint sectionName="Subgenres">
      <TabletSection title={s.subgenres} sectionKey="genre_subgenres">
        <TabletGenreMosaic genres={genres} />
      </TabletSection>
    </UiLogPoint>
  )
}

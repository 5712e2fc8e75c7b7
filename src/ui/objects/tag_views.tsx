/*
 * Shows tags as buttons in a section, as rows in a list and as tiles with stacked covers. A Tag is
 * an object that changes in place, so the button, row and tile each subscribe to it and read its
 * name and count again on every render. TagSection mixes tags with genres and custom entries, and
 * each tap there is reported before it acts. Rows and tiles open the tag's page and its menu,
 * while a button in the section opens a browser filtered by the tag, if a browser type was given.
 */
import { PrimaryButton, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { reportInput, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Tag } from '#src/library/tags/tag.ts'
import type { Genre } from '#src/records/genre_records.ts'
import {
  WrappedItemArrangementView,
  type WrappedItemArrangementViewProps,
} from '#src/ui/layout/wrapped_items.tsx'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { TagMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Cover, type CoverProps } from './albums/album_image.tsx'
import { CarouselTile, type CarouselTileOptions } from './carousel_tile.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from './generic_detail_item_row.tsx'

/**
 * TagButton calls each entry with a context and a tag id. The album browser takes its filter as a
 * named option and so needs a wrapper; the others accept the id as their second argument. A new
 * key here also widens TagSectionNavigationBrowserType.
 */
const browsers = {
  AlbumBrowser: (context: ViewContext, initialFilteredTagId: string) =>
    Navigate.albumBrowser(context, { initialFilteredTagId }),
  ArtistBrowser: Navigate.artistBrowser,
  ComposerBrowser: Navigate.composerBrowser,
  CompositionBrowser: Navigate.compositionBrowser,
}
/** What a tag opens: a browser of the things that have it. */
export type TagSectionNavigationBrowserType = keyof typeof browsers

/**
 * The id is used as the React key and in the input report, so it should differ between entries of
 * one section; the label is what people see.
 */
export interface TagSectionCustomEntry {
  id: string
  label: string
  onTap: () => void
}

export interface TagSectionProps extends Pick<WrappedItemArrangementViewProps, 'alignment'> {
  tags?: readonly Tag[]
  /**
   * The name of a genre is its key, and in upper case its label when there is no localized name.
   */
  genres?: readonly Genre[]
  customEntries?: readonly TagSectionCustomEntry[]
  /**
   * Applies to the tags alone: genres open their own page and custom entries run their own onTap.
   */
  browserType?: TagSectionNavigationBrowserType
}

/** What something is marked with, as buttons: tags first, then genres, then all others. */
export const TagSection = ({
  tags = [],
  genres = [],
  customEntries = [],
  browserType,
  alignment,
}: TagSectionProps) => (
  <UiLogPointBuilder
    sectionName="Tag"
    builder={context => (
      <WrappedItemArrangementView alignment={alignment}>
        {tags.map(tag => (
          <TagButton key={tag.objectId} tag={tag} browserType={browserType} />
        ))}
        {genres.map(genre => (
          <SecondaryButton
            key={genre.name}
            sizeCategory="small"
            onTap={() => {
              // The context comes from the builder of UiLogPointBuilder, so the report is made
              // from within the "Tag" section. It precedes the navigation, as in the other two
              // kinds of button.
              reportInput(context, `Genre (${genre.name})`, 'tap')
              Navigate.genrePage(context, genre)
            }}
          >
            {genre.localizedName ? inCapitals(genre.localizedName) : genre.name.toLocaleUpperCase()}
          </SecondaryButton>
        ))}
        {customEntries.map(({ id, label, onTap }) => (
          <SecondaryButton
            key={id}
            sizeCategory="small"
            onTap={() => {
              // Label and id are both reported, since labels may be equal or translated.
              reportInput(context, `Custom tag (${label}/${id})`, 'tap')
              onTap()
            }}
          >
            {inCapitals(label)}
          </SecondaryButton>
        ))}
      </WrappedItemArrangementView>
    )}
  />
)

/**
 * A component of its own, so that each tag has its own subscription and a change to one redraws
 * its button; hooks couldn't be called inside the map of TagSection.
 */
function TagButton({ tag, browserType }: { tag: Tag } & Pick<TagSectionProps, 'browserType'>) {
  const context = useViewContext()
  useListenable(tag)
  return (
    <PrimaryButton
      sizeCategory="small"
      onTap={() => {
        reportInput(context, `Tag (${tag.name}/${tag.objectId})`, 'tap')
        // Without a browser type the tap is reported and nothing opens.
        if (browserType) browsers[browserType](context, tag.objectId)
      }}
    >
      {tag.name.toLocaleUpperCase()}
    </PrimaryButton>
  )
}

export interface TagRowProps extends DetailItemRowOptions {
  tag: Tag
  /** Of the number of things that have it. */
  textStandardColorId?: string
  /**
   * Becomes the automation id of the name's text; it has nothing to do with React keys.
   */
  titleKey?: string
  /** The tag whose page the row stands on. */
  withinTag?: Tag | undefined
  /** Before its page opens. */
  onTap?: () => void
}

/** A tag in a list. */
export function TagRow({
  tag,
  textStandardColorId = colorIds.secondaryText,
  titleKey = 'tag_row_title',
  withinTag,
  onTap,
  ...row
}: TagRowProps) {
  const s = useS()
  // The fields are read after subscribing and during rendering, so a renamed tag or a new count
  // shows up as soon as the tag notifies.
  useListenable(tag)
  const { objectId, name, itemCount } = tag
  // Passes withinTag along, so the menu can take into account on which tag's page it was opened.
  // The menu of TagTile gets no such option.
  const showMenu = (context: ViewContext) => TagMenu.show(context, tag, { withinTag })
  // The default automationId stands before the spread of row, so a caller can replace it. The type
  // text, picture and handlers stand after it and can't be replaced that way.
  return (
    <GenericDetailItemRow
      automationId="tag_row"
      {...row}
      typeText={s.tag}
      itemDescription={`Tag row (tag ID: ${objectId}, tag name: ${name})`}
      image={<TagTileImage tag={tag} size={64} />}
      onTap={context => {
        // The caller's handler adds to the navigation and doesn't replace it; its return value is
        // ignored.
        onTap?.()
        Navigate.tagPage(context, objectId)
      }}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <HighlightedBrowserBodyText
        bodyTextType="bodyText1"
        highlightValue
        text={name}
        automationId={titleKey}
      />
      <BodyText bodyTextType="bodyText3" colorId={textStandardColorId} automationId="tag_row_subtitle">
        {s.xItems(itemCount)}
      </BodyText>
    </GenericDetailItemRow>
  )
}

/** A tag in a carousel or a grid. */
export function TagTile({ tag, automationId = 'tag_tile', ...tile }: CarouselTileOptions & { tag: Tag }) {
  const s = useS()
  useListenable(tag)
  const { objectId, name, itemCount } = tag
  // A caller may switch off displayObjectTypeCaption, as it precedes the spread; the props after
  // the spread are fixed by this tile.
  return (
    <CarouselTile
      displayObjectTypeCaption
      {...tile}
      automationId={automationId}
      typeText={s.tag}
      itemDescription={`Tag tile (tag ID: ${objectId}, tag name: ${name})`}
      image={<TagTileImage tag={tag} size={tile.size} />}
      caption={
        <>
          <HighlightedBrowserBodyText
            bodyTextType="bodyText2"
            highlightValue
            standardColorId={colorIds.sectionTitle}
            text={name}
            automationId="tag_tile_name"
            style={{ maxWidth: '100%' }}
          />
          <BodyText bodyTextType="bodyText3" colorId={colorIds.caption} automationId="tag_tile_subtitle">
            {s.xItems(itemCount)}
          </BodyText>
        </>
      }
      onTap={context => Navigate.tagPage(context, objectId)}
      onLongPress={context => TagMenu.show(context, tag)}
    />
  )
}

export interface TagTileImageProps extends Pick<CoverProps, 'placeholderCacheUse'> {
  tag: Tag
  /**
   * The side of the whole square and of each cover in it. Covers are drawn from index 2 to 0, so
   * the first lies on top, and each step shifts one to the left by 38/175 of the size. At 175 the
   * offsets are 0, -38 and -76: the front cover shows 99 of its width, the two behind it 38 each,
   * which adds up to 175. The overflow on the left is cut off, and the shadows of the front two
   * fall on the cover behind.
   */
  size: number
}

/** The covers of three things that have the tag, one behind the other. */
export const TagTileImage = ({ tag, size, placeholderCacheUse }: TagTileImageProps) => (
  <View style={{ width: size, height: size, overflow: 'hidden' }}>
    {[2, 1, 0].map(index => (
      <View
        key={index}
        style={{
          position: 'absolute',
          top: 0,
          left: ((index - 2) * size * 38) / 175,
          width: size,
          height: size,
          borderRadius: 4,
          overflow: 'hidden',
          backgroundColor: '#ffffff',
          boxShadow: index < 2 ? '12px 0 12px rgba(0, 0, 0, 0.7)' : undefined,
        }}
      >
        <Cover uri={tag.data.imageUris[index]} size={size} placeholderCacheUse={placeholderCacheUse} />
      </View>
    ))}
  </View>
)

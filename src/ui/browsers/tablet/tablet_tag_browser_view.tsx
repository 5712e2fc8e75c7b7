/*
 * Shows tags on a wide screen as a grid of cards, under a heading that counts them and has a
 * button to create one. The tags come from the caller in the order of display, and the grid asks
 * for cards and scroll labels by index in that list. Each card follows its own tag and leads to
 * the tag's page or its menu.
 */
import type { ReactNode } from 'react'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Tag } from '#src/library/tags/tag.ts'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { TagMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Cover } from '#src/ui/objects/albums/album_image.tsx'
import type { ScrollLabel } from '#src/ui/scrolling/scroll_label.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { TabletBrowserHeading } from './tablet_browser_headings.tsx'
import { TabletBrowserScrollView } from './tablet_browser_views.tsx'
import { useTabletCardStyle } from './tablet_card_style.ts'
import { TabletTileGrid } from './tablet_tile_grid.tsx'

export interface TabletTagBrowserViewProps {
  title: string
  menuSection: ReactNode
  placeholder: ReactNode
  tags: readonly Tag[]
  /**
   * The grid asks for the label of the first tile in each row only: with 3 columns, for 0, 3, 6
   * and so on.
   */
  scrollLabelOf: (index: number) => ScrollLabel | undefined
  onCreate: () => void
}

/** The browser of tags on a wide screen: a card for each. */
export function TabletTagBrowserView({
  placeholder,
  tags,
  scrollLabelOf,
  onCreate,
  ...heading
}: TabletTagBrowserViewProps) {
  const s = useS()
  // The narrow page gives its own button the same automation id, so a test finds either by
  // "add_tag".
  const create = (
    <PrimaryOutlinedIconButton accessibilityLabel={s.createTag} automationId="add_tag" onTap={onCreate}>
      <Icon name="add" />
    </PrimaryOutlinedIconButton>
  )
  // A card needs 340, so two of them with the grid's default spacing of 24 need 704. The atLeast
  // of 1 replaces the grid's default of 2, which would squeeze two cards into less.
  return (
    <TabletBrowserScrollView
      placeholder={placeholder}
      heading={<TabletBrowserHeading {...heading} subtitle={s.xTags(tags.length)} accessories={create} />}
    >
      <TabletTileGrid
        itemCount={tags.length}
        columns={{ minTileWidth: 340, atLeast: 1 }}
        topPadding={16}
        rowPadding={16}
        scrollLabelOf={scrollLabelOf}
        renderTile={index => <TabletTagCard key={tags[index]!.objectId} tag={tags[index]!} />}
      />
    </TabletBrowserScrollView>
  )
}

/**
 * The covers are drawn from index 2 down to 0, because what is drawn later lies on top. They start
 * at 0, 16 and 32 and are 72 wide, which makes the stack 32 + 72 = 104 wide; the lowest begins at
 * 12, which makes it 84 high. With fewer than three pictures, Cover gets undefined for the places
 * left over.
 */
function TabletTagCard({ tag }: { tag: Tag }) {
  const s = useS()
  const context = useViewContext()
  const card = useTabletCardStyle()
  // Name, count and pictures are read from the tag while rendering, so a change within the tag has
  // to redraw the card even if the list stays the same.
  useListenable(tag)
  const showMenu = () => TagMenu.show(context, tag)
  return (
    <InteractionScaler
      automationId="tablet_tag_card"
      onTap={() => Navigate.tagPage(context, tag.objectId)}
      onLongPress={showMenu}
      style={[
        card,
        { height: 120, paddingHorizontal: 20, flexDirection: 'row', alignItems: 'center', gap: 20 },
      ]}
    >
      <CoverStack uris={tag.data.imageUris} />
      <View style={{ flex: 1, gap: 4 }}>
        <HighlightedBrowserBodyText bodyTextType="bodyText1" text={tag.name} />
        <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
          {s.xItems(tag.itemCount)}
        </BodyText>
      </View>
      <ContextMenuButton automationId="tablet_tag_card_more" onTap={showMenu} />
    </InteractionScaler>
  )
}

/** The first one is in front. */
const CoverStack = ({ uris }: { uris: readonly string[] }) => (
  <View style={{ width: 104, height: 84 }}>
    {[2, 1, 0].map(index => (
      <View
        key={index}
        style={{
          position: 'absolute',
          start: index * 16,
          top: 12 - index * 6,
          width: 72,
          height: 72,
          borderRadius: 4,
          overflow: 'hidden',
        }}
      >
        <Cover uri={uris[index]} size={72} />
      </View>
    ))}
  </View>
)

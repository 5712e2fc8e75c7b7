/*
 * Shows one tag and the things marked with it. The content finds the tag by its id, follows it,
 * and picks a phone or a tablet body. Both bodies get their rows and the line of counts from
 * `useTaggedThings`, which groups the tag's items by kind and renders each through `withNamed`.
 * They differ only in layout: a centred title over a lazy list, or a hero over columns.
 */
import { PrimaryToggleIconButton } from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import {
  BodyText,
  type BodyTextProps,
  HeadingText,
  SerifHeadingText,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { TagItem } from '#src/records/collection_items.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { TagMenu } from '#src/ui/menus/object_menus.ts'
import { SyncedPageState } from '#src/ui/object_pages/synced_page_state.ts'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { Cover } from '#src/ui/objects/albums/album_image.tsx'
import { withNamed } from '#src/ui/objects/named_objects.tsx'
import { type ListedThing, listedTypes, objectKinds, rowOf } from '#src/ui/objects/object_kinds.tsx'
import { TagTileImage } from '#src/ui/objects/tag_views.tsx'
import { WaitingRow } from '#src/ui/objects/tracks/track_row.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { useClosingPage } from '#src/ui/pages/closing_page.ts'
import { CentredPageTitle } from '#src/ui/pages/headers/centred_page_title.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { TabletHero, TabletHeroTitle } from '#src/ui/sections/tablet_pieces.tsx'
import { TabletRowColumns } from '#src/ui/sections/tablet_rows.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Icon } from '#toolkit/views/picture.tsx'

/** A tag, and all that is marked with it. */
export const TagPage = ({ tagId }: { tagId: string }) => (
  <BasePage
    pageLabel="Tag"
    createPageState={core => {
      const state = new SyncedPageState(core)
      // Started while the state is being made, so opening the page sets off a reload without the
      // user asking for one.
      state.reload()
      return state
    }}
  >
    {() => <Content tagId={tagId} />}
  </BasePage>
)

function Content({ tagId }: { tagId: string }) {
  const { tagManager } = useCore()
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // Followed even before the tag is found, so that one the manager learns of later still appears
  // on a page that is already open.
  useListenable(tagManager)
  // May find nothing. The page then has an empty title, no menu and no body.
  const tag = tagManager.findTag(tagId)
  // Called with undefined too, since hooks have to run in the same order on every render.
  useListenable(tag)
  // A tag that isn't found counts as not deleted, so a page whose tag is still unknown doesn't ask
  // to be closed.
  useClosingPage(context, tag?.isDeleted ?? false)
  return (
    <View ref={context.ref} style={{ flex: 1 }}>
      <StandardScrollViewPageBody
        header={
          <DetailPageHeaderSliver
            title={tag?.name ?? ''}
            automationIdPrefix="tag_page"
            onContextMenuPressed={tag && (() => TagMenu.show(context, tag))}
          />
        }
      >
        {tag && (isWideScreen ? <TabletBody tag={tag} /> : <PhoneBody tag={tag} />)}
      </StandardScrollViewPageBody>
    </View>
  )
}

// — What is marked with it —

/** All rows, and how many there are of each kind. */
function useTaggedThings(tag: Tag) {
  const core = useCore()
  const s = useS()
  // A change here renders the body again, and `withNamed` is asked again for every item.
  useListenable(core.playlistManager)
  // The kinds come in the order of `listedTypes`, and within a kind the order of `tag.items`
  // stays. Items track A, album B, track C thus have A and C next to each other, whatever was
  // tagged in between.
  const groups = listedTypes.map(objectType => {
    // Only playlists say whether they are in the library, and on the phone.
    const isPlaylist = objectType === 'playlist'
    const options = { withinTag: tag, showType: true, showDownloadIcon: isPlaylist }
    const rowOfThing = (thing: ListedThing) => (
      <BadgeScope of={isPlaylist ? 'anything' : 'library'}>{rowOf(objectType, thing, options)}</BadgeScope>
    )
    // Called as a function rather than used as a component, because the result is tested below: an
    // item it returns nothing for must leave no gap.
    const rowOfItem = (item: TagItem) =>
      withNamed(core, { ...item, objectType }, rowOfThing, {
        fetchOnDemand: true,
        loadingBuilder: () => <WaitingRow />,
      })
    // The kind is part of the key because the id alone need not be unique across kinds. Items
    // without a row are dropped before counting, so the numbers match what is listed.
    const rows = tag.items
      .filter(item => item.objectType === objectType)
      .map(item => ({ key: `${objectType} ${item.objectId}`, row: rowOfItem(item) }))
      .filter(({ row }) => row)
    // False for a kind without rows, which keeps texts for zero things out of the line of counts.
    return { rows, count: rows.length > 0 && objectKinds[objectType].counted(s)(rows.length) }
  })
  // Two albums and three tracks give five rows, but two texts in the line of counts. The headings
  // of both bodies use the number of rows, so they would say five here.
  return {
    rows: groups.flatMap(({ rows }) => rows),
    counts: GeneralDisplayFormatters.delimitedStringList(
      groups.map(({ count }) => count).filter(count => count !== false),
    ),
  }
}

const Counts = ({ children, alignment }: Pick<BodyTextProps, 'alignment'> & { children: string }) => (
  <BodyText
    bodyTextType="bodyText2"
    colorId={colorIds.secondaryText}
    alignment={alignment}
    automationId="tag_counts"
  >
    {children}
  </BodyText>
)

function PhoneBody({ tag }: { tag: Tag }) {
  const s = useS()
  const { isLowScreen } = useAppUiConfiguration()
  // The row elements are all built by now, since the counts depend on them. The list below only
  // picks them by index.
  const { rows, counts } = useTaggedThings(tag)
  return (
    <>
      <View style={{ alignItems: 'center', paddingHorizontal: 16, paddingBottom: 24 }}>
        <TagTileImage tag={tag} size={isLowScreen ? 120 : 216} placeholderCacheUse="forceLowResPlaceholder" />
        <CentredPageTitle automationId="tag_title" style={{ marginTop: 16 }}>
          {tag.name}
        </CentredPageTitle>
        <Counts alignment="center">{counts}</Counts>
      </View>
      <HeadingText headingType="heading4" style={{ paddingHorizontal: 16, paddingBottom: 32 }}>
        {s.xItems(rows.length)}
      </HeadingText>
      <View style={{ paddingHorizontal: 16 }}>
        <LazyList
          count={rows.length}
          gap={24}
          estimatedRowExtent={64}
          render={index => <View key={rows[index]!.key}>{rows[index]!.row}</View>}
        />
      </View>
    </>
  )
}

function TabletBody({ tag }: { tag: Tag }) {
  const s = useS()
  // The tablet body has a context of its own, attached to its root view. The menu of the button in
  // the hero opens from this one, that of the header from the page's.
  const context = useViewContext()
  const { pageMargin } = useAppUiConfiguration()
  const { rows, counts } = useTaggedThings(tag)
  // The hero takes just the first of the tag's images, where the phone hands the whole tag to
  // `TagTileImage`.
  return (
    <View ref={context.ref} style={{ paddingHorizontal: pageMargin, paddingTop: 16 }}>
      <UiLogPoint sectionName="Header">
        <TabletHero
          imageSize={320}
          image={
            <View testID="tag_art" style={{ width: 320, height: 320, borderRadius: 8, overflow: 'hidden' }}>
              <Cover uri={tag.data.imageUris[0]} size={320} placeholderCacheUse="forceLowResPlaceholder" />
            </View>
          }
        >
          <BodyText bodyTextType="bodyText2" colorId={colorIds.tertiaryText}>
            {s.tag}
          </BodyText>
          <TabletHeroTitle headingType="heading1" automationId="tag_title">
            {tag.name}
          </TabletHeroTitle>
          <Counts>{counts}</Counts>
          <PrimaryToggleIconButton
            sizeCategory="large"
            automationId="tag_options"
            accessibilityLabel={s.more}
            stateChangeValidator={() => {
              // The validator stands in for a tap handler: it opens the menu as a side effect.
              TagMenu.show(context, tag)
              // Answering with this each time keeps the toggle from staying switched on, so it
              // works as a plain button.
              return 'deactivated'
            }}
          >
            <Icon name="more" size={35} />
          </PrimaryToggleIconButton>
        </TabletHero>
      </UiLogPoint>
      <SerifHeadingText headingType="heading3" alignment="start" style={{ marginTop: 24, marginBottom: 16 }}>
        {s.xItems(rows.length)}
      </SerifHeadingText>
      <TabletRowColumns
        itemCount={rows.length}
        spacing={pageMargin}
        itemBuilder={index => (
          <View key={rows[index]!.key} style={{ paddingBottom: 24 }}>
            {rows[index]!.row}
          </View>
        )}
      />
    </View>
  )
}

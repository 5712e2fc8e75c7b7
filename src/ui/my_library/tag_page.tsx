import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import {
  BodyText,
  type BodyTextProps,
  HeadingText,
  SerifHeadingText,
} from '#src/design_system/controls/styled_text.tsx'
import { PrimaryToggleIconButton } from '#src/design_system/controls/toggle_buttons.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { TagItem } from '#src/records/collection_items.ts'
import { knownTags } from '#src/ui/browsers/known_tags.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { MenuButtonsAtEdge } from '#src/ui/menus/context_menu_button.tsx'
import { TagMenu } from '#src/ui/menus/object_menus.ts'
import { SyncedPageState } from '#src/ui/object_pages/synced_page_state.ts'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { Cover } from '#src/ui/objects/albums/album_image.tsx'
import { AlbumRow } from '#src/ui/objects/albums/album_row.tsx'
import { ArtistRow } from '#src/ui/objects/artists/artist_row.tsx'
import { CompositionRow } from '#src/ui/objects/compositions/composition_row.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { GenreRow } from '#src/ui/objects/discoveries/genre_views.tsx'
import { PlaylistRow } from '#src/ui/objects/playlists/playlist_row.tsx'
import { TagRow, TagTileImage } from '#src/ui/objects/tag_views.tsx'
import { TrackRow, WaitingRow } from '#src/ui/objects/tracks/track_row.tsx'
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
  useListenable(tagManager)
  const [tag] = knownTags(tagManager, [tagId])
  useListenable(tag)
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

interface Kind {
  objectType: string
  countLabel: (s: S) => (count: number) => string
  /** None for what isn't there any more. */
  row: (item: TagItem, tag: Tag, core: Core) => ReactNode
}

const inLibrary = (row: ReactNode) => <BadgeScope of="library">{row}</BadgeScope>

/** In the order in which they are listed. */
const kinds: readonly Kind[] = [
  {
    objectType: 'album',
    countLabel: s => s.xAlbums,
    row: ({ objectId }, withinTag) =>
      inLibrary(
        <CoreObjectWidget
          type="album"
          objectId={objectId}
          fetchOnDemand
          loadingBuilder={() => <WaitingRow />}
          builder={album => (
            <AlbumRow
              album={album}
              withinTag={withinTag}
              showType
              showDownloadIcon={false}
              automationId="album_row"
            />
          )}
        />,
      ),
  },
  {
    objectType: 'artist',
    countLabel: s => s.xArtists,
    row: ({ objectId }, withinTag) => (
      <CoreObjectWidget
        type="artist"
        objectId={objectId}
        loadingBuilder={() => <WaitingRow />}
        builder={artist => (
          <ArtistRow artist={artist} withinTag={withinTag} showType automationId="artist_row" />
        )}
      />
    ),
  },
  {
    objectType: 'track',
    countLabel: s => s.xTracks,
    row: ({ objectId }, withinTag) =>
      inLibrary(<TrackRow trackId={objectId} withinTag={withinTag} showType automationId="track_row" />),
  },
  {
    objectType: 'composition',
    countLabel: s => s.xCompositions,
    row: ({ objectId }) => (
      <CompositionRow
        compositionId={objectId}
        additionalDetailType="composer"
        showType
        automationId="composition_row"
      />
    ),
  },
  {
    objectType: 'genre',
    countLabel: s => s.xGenres,
    row: ({ objectId, imageUri }) => <GenreRow genre={{ name: objectId, imageUri }} showType />,
  },
  {
    objectType: 'tag',
    countLabel: s => s.xTags,
    row({ objectId }, withinTag, { tagManager }) {
      const [tag] = knownTags(tagManager, [objectId])
      return tag && !tag.isDeleted && <TagRow tag={tag} withinTag={withinTag} showType />
    },
  },
  {
    objectType: 'playlist',
    countLabel: s => s.xPlaylists,
    row({ objectId }, withinTag, { playlistManager }) {
      const playlist = playlistManager.getPlaylist(objectId)
      return (
        playlist && !playlist.isDeleted && <PlaylistRow playlist={playlist} withinTag={withinTag} showType />
      )
    },
  },
]

/** All rows, and how many there are of each kind. */
function useTaggedThings(tag: Tag) {
  const core = useCore()
  const s = useS()
  useListenable(core.playlistManager)
  const groups = kinds.map(({ objectType, countLabel, row }) => {
    const rows = tag.items
      .filter(item => item.objectType === objectType)
      .map(item => ({ key: `${objectType} ${item.objectId}`, row: row(item, tag, core) }))
      .filter(({ row }) => row)
    return { rows, count: rows.length > 0 && countLabel(s)(rows.length) }
  })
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
  const { rows, counts } = useTaggedThings(tag)
  return (
    <>
      <View style={{ alignItems: 'center', paddingHorizontal: 16, paddingBottom: 24 }}>
        <TagTileImage tag={tag} size={216} />
        <CentredPageTitle automationId="tag_title" style={{ marginTop: 16, marginBottom: 4 }}>
          {tag.name}
        </CentredPageTitle>
        <Counts alignment="center">{counts}</Counts>
      </View>
      <HeadingText headingType="heading4" style={{ paddingHorizontal: 16, paddingBottom: 32 }}>
        {s.xItems(rows.length)}
      </HeadingText>
      <MenuButtonsAtEdge>
        <View style={{ paddingStart: 16 }}>
          <LazyList
            count={rows.length}
            gap={24}
            estimatedRowExtent={64}
            render={index => <View key={rows[index]!.key}>{rows[index]!.row}</View>}
          />
        </View>
      </MenuButtonsAtEdge>
    </>
  )
}

function TabletBody({ tag }: { tag: Tag }) {
  const s = useS()
  const context = useViewContext()
  const { pageMargin } = useAppUiConfiguration()
  const { rows, counts } = useTaggedThings(tag)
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
              TagMenu.show(context, tag)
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

import type { ReactNode } from 'react'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import { DropShadowContainer } from '#src/design_system/controls/surfaces.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import type { Album } from '#src/library/objects/album.ts'
import type { AlbumLite } from '#src/records/album_records.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { UriImage, type UriImageProps } from '#src/ui/pictures/uri_image.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { fill } from '#toolkit/views/style.ts'
import { type AlbumBadgeSetDisplayRow, type BadgeSources, CoverBadges } from '../album_badge_set.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { GenericAlbumImage } from '../generic_images.tsx'

/** What stands in while a picture loads: a drawing, or what the phone has of it, in a smaller size or in any. */
export type PlaceholderImageCacheUse = 'standard' | 'forceLowResPlaceholder' | 'forceAnyPlaceholder'

const lookups = {
  forceLowResPlaceholder: 'forceLowerResImage',
  forceAnyPlaceholder: 'forceAnyResImage',
} as const

export interface CoverProps
  extends Pick<
    UriImageProps,
    | 'fit'
    | 'alignment'
    | 'aspectRatio'
    | 'resCacheLookupType'
    | 'fadeInErrorContent'
    | 'onImageAvailable'
    | 'onLoadError'
  > {
  /** Of the square; without it the cover is as large as there is room, which has to be measured. */
  size?: number | undefined
  /** Of a picture that isn't a square; `size` is its width. */
  height?: number | undefined
  placeholderCacheUse?: PlaceholderImageCacheUse
  /** In place of the drawing. */
  placeholder?: ReactNode
  /** In place of `placeholder` while the picture is still coming. */
  loadingPlaceholder?: ReactNode
}

/** The picture at this address, and until it has come what is at hand. */
export function Cover({
  uri,
  size,
  height = size,
  aspectRatio = '1by1',
  placeholderCacheUse = 'standard',
  placeholder = <GenericAlbumImage />,
  loadingPlaceholder = placeholder,
  fadeInErrorContent = false,
  ...props
}: CoverProps & { uri: string | undefined }) {
  const core = useCore()
  const style = size === undefined ? fill : { width: size, height }
  const image = { core, uri, aspectRatio, style, ...props }
  const copyOr = (otherwise: ReactNode) =>
    placeholderCacheUse === 'standard' || !uri ? (
      otherwise
    ) : (
      <UriImage
        core={core}
        uri={uri}
        alignment={image.alignment}
        aspectRatio={aspectRatio}
        style={style}
        resCacheLookupType={lookups[placeholderCacheUse]}
        placeholder={otherwise}
        errorContent={otherwise}
        fadeInErrorContent={false}
      />
    )
  return (
    <UriImage
      {...image}
      placeholder={copyOr(loadingPlaceholder)}
      errorContent={copyOr(placeholder)}
      fadeInErrorContent={fadeInErrorContent}
    />
  )
}

interface AlbumCoverProps extends CoverProps, BadgeSources {
  badgeDisplayRow?: AlbumBadgeSetDisplayRow
  /** Of the badges, from the edges of the cover. */
  badgeInset?: number
}

export interface AlbumImageProps extends AlbumCoverProps {
  /** Whichever is at hand; none shows the drawing. */
  album?: Album | AlbumLite | undefined
  albumId?: string | undefined
  /** Of an album that is given by its id: whether to ask the server for it. */
  fetchOnDemand?: boolean
  /** A tap on the cover of an album that is given by its id opens its page. */
  navigatesOnTap?: boolean
  dropShadow?: boolean
}

/** The cover of an album, with its badges. */
export function AlbumImage({
  album,
  albumId,
  fetchOnDemand,
  navigatesOnTap = false,
  dropShadow = false,
  ...cover
}: AlbumImageProps) {
  const { size, placeholder = <GenericAlbumImage /> } = cover
  const box = size === undefined ? fill : { width: size, height: size }
  const content = album ? (
    <AlbumCover {...cover} album={album} />
  ) : albumId === undefined ? (
    placeholder
  ) : (
    <CoreObjectWidget
      type="album"
      objectId={albumId}
      fetchOnDemand={fetchOnDemand}
      loadingBuilder={() => (
        <InitialPlaceholderReveal style={fill}>
          <GenericAlbumImage />
        </InitialPlaceholderReveal>
      )}
      builder={found =>
        navigatesOnTap ? (
          <LinkToAlbum albumId={albumId}>
            <AlbumCover {...cover} album={found} />
          </LinkToAlbum>
        ) : (
          <AlbumCover {...cover} album={found} />
        )
      }
    />
  )
  if (!dropShadow) return <View style={box}>{content}</View>
  const isDrawing = !album && albumId === undefined
  return (
    <DropShadowContainer radius={isDrawing ? 4 : 0} style={box}>
      {content}
    </DropShadowContainer>
  )
}

function LinkToAlbum({ albumId, children }: { albumId: string; children: ReactNode }) {
  const context = useViewContext()
  return (
    <InteractionHighlighter
      shape={{ borderRadius: 8 }}
      onTap={() => Navigate.albumPage(context, albumId)}
      style={fill}
    >
      {children}
    </InteractionHighlighter>
  )
}

const isObject = (album: Album | AlbumLite): album is Album => 'objectType' in album

function AlbumCover({
  album,
  badgeDisplayRow = 'none',
  badgeInset = 0,
  sources,
  librarySources,
  filteringByLibrary,
  ...cover
}: AlbumCoverProps & { album: Album | AlbumLite }) {
  const badgesOf = (object: Album) =>
    badgeDisplayRow !== 'none' && (
      <CoverBadges
        object={object}
        displayRow={badgeDisplayRow}
        inset={badgeInset}
        sources={sources}
        librarySources={librarySources}
        filteringByLibrary={filteringByLibrary}
      />
    )
  if (isObject(album))
    return (
      <>
        <FollowedCover {...cover} album={album} />
        {badgesOf(album)}
      </>
    )
  return (
    <>
      <Cover {...cover} uri={album.imageUri} />
      {badgeDisplayRow !== 'none' && (
        <CoreObjectWidget type="album" objectId={album.albumId} builder={badgesOf} />
      )}
    </>
  )
}

const FollowedCover = ({ album, ...cover }: CoverProps & { album: Album }) => (
  <Cover {...cover} uri={useStateOf(album, ({ imageUri }) => imageUri)} />
)

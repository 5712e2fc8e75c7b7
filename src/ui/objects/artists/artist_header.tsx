/*
 * Draws the head of an artist's page in one of two layouts. The measured room and the artist
 * object reach Content, which picks either a round picture or a wide photo; both layouts fill the
 * same tile with different settings. In the photo layout a blurred preview gives way to the sharp
 * photo, and wide screens have a hero with the round picture to stand in for it. The page's info
 * comes on its own time, so everything here must draw while it is undefined.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Artist } from '#src/library/objects/artist.ts'
import type { ArtistInfoData } from '#src/server_answers/sections/artist_sections.ts'
import type { PlayStateAccessory } from '#src/ui/controls/section_play_state_controls.tsx'
import {
  SignalActiveContentSwitchNotification,
  SignaledSwitcher,
} from '#src/ui/controls/signaled_switcher.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { FadeInPresent } from '#src/ui/layout/animated_visibility.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { ArtistMenu } from '#src/ui/menus/object_menus.ts'
import { PageHeaderImageOverlay, PageHeaderPlaceholderImage } from '#src/ui/pictures/page_header_images.tsx'
import { endpointUnknownStatus } from '#src/ui/pictures/served_images.ts'
import { uriImageAspectRatioKey } from '#src/ui/pictures/uri_image.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { type AvailableSize, Measured } from '#toolkit/views/measured.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { fill } from '#toolkit/views/style.ts'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { toggleListenLater } from '../listen_later/listen_later_icon.tsx'
import { ArtDirectorHelper, ArtistImageLink } from './art_director_helper.tsx'
import { ArtistImage, type ArtistImageProps } from './artist_image.tsx'
import { CollectionAttributionTile } from './collection_attribution_tile.tsx'

export interface ArtistHeaderProps {
  artistId: string
  /** What the page knows of the artist, once it does. */
  info: ArtistInfoData | undefined
  /** False: the page could not be loaded. */
  isEnabled: boolean
  /** Told the shorter side of the header's place. */
  areaSize?: ValueNotifier<number> | undefined
}

/** The head of the page of an artist: a photo or a round picture, the name, and how to play it all. */
export function ArtistHeader({ artistId, areaSize, ...props }: ArtistHeaderProps) {
  const context = useViewContext()
  const { info } = props
  // Keeps the info of the first render, as useRef ignores its argument afterwards. Info that was
  // there from the start sends no notification; only info that replaces it can.
  const firstInfo = useRef(info)
  useEffect(() => {
    // Waits for the end of the frame, so that what is built from the new info comes first. Another
    // classical info after that sends it again.
    if (info !== firstInfo.current && info?.isClassical)
      context.afterFrame(() => context.notify(new SignalActiveContentSwitchNotification()))
  }, [context, info])
  return (
    <UiLogPoint itemDescription="Artist header">
      <View ref={context.ref} style={{ paddingBottom: 8 }}>
        <Measured>
          {room => (
            <>
              <AreaReport room={room} areaSize={areaSize} />
              <CoreObjectWidget
                type="artist"
                objectId={artistId}
                builder={artist => <Content {...props} artist={artist} room={room} />}
              />
            </>
          )}
        </Measured>
      </View>
    </UiLogPoint>
  )
}

/**
 * Serves both the report to the page and the guess whether a picture is missing. Fractions are
 * dropped: 390.5 by 300.75 gives 300. One unbounded side does no harm, but two give Infinity,
 * which AreaReport holds back.
 */
const shorterSide = ({ width, height }: AvailableSize) => Math.trunc(Math.min(width, height))

/**
 * A component of its own because the room is known only inside the Measured callback, where hooks
 * can't be called. The notifier is written in an effect, not while rendering, since its listeners
 * may update other components.
 */
function AreaReport({ room, areaSize }: { room: AvailableSize } & Pick<ArtistHeaderProps, 'areaSize'>) {
  const size = shorterSide(room)
  useEffect(() => {
    if (areaSize && Number.isFinite(size)) areaSize.value = size
  }, [areaSize, size])
  return null
}

interface ContentProps extends Pick<ArtistHeaderProps, 'info' | 'isEnabled'> {
  artist: Artist
  room: AvailableSize
}

function Content(props: ContentProps) {
  const core = useCore()
  const { artist, room } = props
  const { isWideScreen } = useAppUiConfiguration()
  // It doesn't change while the header is seen, though pictures come.
  const [hasNoPicture] = useState(() =>
    ArtDirectorHelper.assumeNoArtistImage(core, artist, shorterSide(room)),
  )
  const hasPhoto = Boolean(useStateOf(artist, ({ photoUri }) => photoUri))
  // Wide screens take the photo layout regardless. On a narrow one, a header that began with no
  // picture expected stays cropped even if a photoUri comes; one that expected a picture is
  // cropped only until the photoUri is there.
  const isCropped = !isWideScreen && (hasNoPicture || !hasPhoto)
  return isCropped ? <CroppedHeader {...props} /> : <PhotoHeader {...props} hasPhoto={hasPhoto} />
}

function CroppedHeader({ artist, info, isEnabled }: ContentProps) {
  const s = useS()
  const { name, avatarUri } = useStateOf(artist)
  // The tile and the picture inside it must get the same number. As the state is followed, the
  // header grows from 120 to 150 when an avatar comes.
  const size = avatarUri ? 150 : 120
  return (
    <CollectionAttributionTile
      attributionStyle="circleCroppedImage"
      artist={artist}
      image={
        <ArtistImage
          artist={artist}
          shape="circular"
          size={size}
          placeholderCacheUse="forceLowResPlaceholder"
          fadeInErrorContent
        />
      }
      circleImageSize={size}
      imageFooter={
        info?.tarnArtistId && (
          <ArtistImageLink
            artistId={info.tarnArtistId}
            improves={!ArtDirectorHelper.artistHasNoValidImageUris(artist)}
          />
        )
      }
      title={name}
      titleMinimumFontSize={27}
      titleMaxLines={2}
      wrapTitle
      playLabel={s.playNow}
      startPadding={16}
      isEnabled={isEnabled}
      showLibraryToggle
      alwaysOfferLibraryToggle
      automationPrefix="artist"
    />
  )
}

/**
 * On narrow screens Content comes here only with a photoUri, so hasPhoto can be false on wide
 * screens alone. The shape is told three times, by the inherited ratio, by the tile's height or
 * ratio and by photoOf, and these must agree.
 */
function PhotoHeader({ artist, info, isEnabled, room, hasPhoto }: ContentProps & { hasPhoto: boolean }) {
  const s = useS()
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  const { name, nativeName } = useStateOf(artist)
  const margin = isWideScreen ? pageMargin : 16
  // Called on narrow screens too, where the result is unused, because a hook can't stand behind a
  // condition.
  const accessories = useAccessories(artist, info)
  return (
    <CollectionAttributionTile
      artist={artist}
      image={
        <Inherited of={uriImageAspectRatioKey} value={isWideScreen ? '16by7' : '4by3'}>
          <Photo artist={artist} isWideScreen={isWideScreen} hasPhoto={hasPhoto} />
        </Inherited>
      }
      imageHeight={isWideScreen ? (room.width * 7) / 16 : undefined}
      imageAspectRatio={4 / 3}
      title={name}
      subtitle={nativeName === name ? undefined : nativeName}
      titleMinimumFontSize={27}
      titleMaxLines={2}
      subtitleMaxLines={2}
      splitTitle={!isWideScreen}
      wrapTitle
      playLabel={s.playNow}
      startPadding={margin}
      endPadding={margin}
      isEnabled={isEnabled}
      showDisabledControlsAsEnabled
      showLibraryToggle
      accessories={isWideScreen ? accessories : []}
      controlsItemGap={isWideScreen ? 8 : undefined}
      automationPrefix="artist"
    />
  )
}

function useAccessories(artist: Artist, info: ArtistInfoData | undefined): PlayStateAccessory[] {
  const s = useS()
  const context = useViewContext()
  // getStatus is a plain read that follows nothing. This is what redraws the button when the
  // artist changes, for example after a tap on it.
  useListenable(artist)
  const isListed = artist.getStatus() === 'listenLater'
  return [
    {
      automationId: 'artist_listen_later',
      accessibilityLabel: isListed ? s.removeFromListenLater : s.listenLater,
      content: isListed ? (
        <TarnImage image="listenLaterRemove" style={{ width: 26, height: 26 }} />
      ) : (
        <Icon name="listenLater" size={35} />
      ),
      onPressed: () => toggleListenLater(context, artist),
      isActive: false,
    },
    {
      automationId: 'artist_more',
      accessibilityLabel: s.more,
      content: <Icon name="more" size={35} />,
      onPressed: () => ArtistMenu.show(context, artist, { tarnArtistId: info?.tarnArtistId }),
      isActive: false,
    },
  ]
}

// — The picture —

interface PhotoProps {
  artist: Artist
  isWideScreen: boolean
}

/** Blurred, from what the phone has of it, until the page says that all is there, and the photo has come. */
function Photo({ artist, isWideScreen, hasPhoto }: PhotoProps & { hasPhoto: boolean }) {
  // Made once and held here, above the choice between hero and switcher, so it outlives a change
  // from one to the other. Nothing here sets it back to false.
  const [isReady] = useState(() => new ValueNotifier(false))
  const setReady = () => {
    isReady.value = true
  }
  const preview = <BlurredPreview artist={artist} isWideScreen={isWideScreen} />
  // False on narrow screens, so the photo's placeholder there falls back to the preview. On wide
  // ones it stands alone until a photoUri is known, and from then on serves as the photo's
  // placeholder.
  const hero = isWideScreen && <HeroWithoutPhoto artist={artist} preview={preview} />
  return (
    <FadeInPresent style={fill}>
      {hero && !hasPhoto ? (
        hero
      ) : (
        <SignaledSwitcher
          crossFadesInPlace
          additionalCondition={isReady}
          first={preview}
          second={
            <PageHeaderImageOverlay overlayStyle="gradient">
              <ArtistImage
                {...photoOf(artist, isWideScreen)}
                loadingPlaceholder={preview}
                placeholder={hero || preview}
                onImageAvailable={setReady}
                onLoadError={({ status }) => {
                  // A failed photo counts as ready on wide screens, since the hero is there to
                  // take its place. A failure with endpointUnknownStatus doesn't, and on narrow
                  // screens none does: isReady is then left as it was.
                  if (isWideScreen && status !== endpointUnknownStatus) setReady()
                }}
              />
            </PageHeaderImageOverlay>
          }
        />
      )}
    </FadeInPresent>
  )
}

/**
 * The photo and its blurred preview both take their shape from here, so the crop stays the same
 * when one gives way to the other.
 */
const photoOf = (artist: Artist, isWideScreen: boolean): ArtistImageProps => ({
  artist,
  shape: 'rectangular',
  alignment: isWideScreen ? 'top' : 'center',
  aspectRatio: isWideScreen ? '16by7' : '4by3',
})

/** Where the blur would otherwise let the page shine through along the edges. */
const beyond = { position: 'absolute', top: -50, bottom: -50, start: -50, end: -50 } as const

/** Only of what is on the phone: the photo, or else the round picture. The texts on it are white in every theme. */
function BlurredPreview({ artist, isWideScreen }: PhotoProps) {
  // Spread into both pictures below, so neither is asked for in full resolution. The avatar gets
  // an empty view as its placeholder because ArtistImage would otherwise draw initials.
  const cached = { resCacheLookupType: 'forceLowerResImage' } as const
  const avatar = <ArtistImage {...cached} artist={artist} shape="interiorCrop" placeholder={<View />} />
  return (
    <View style={[fill, { overflow: 'hidden' }]}>
      <PageHeaderImageOverlay overlayStyle="uniform" color="#0000007f">
        <View style={{ ...beyond, filter: 'blur(25px)' }}>
          <ArtistImage
            {...photoOf(artist, isWideScreen)}
            {...cached}
            placeholder={avatar}
            loadingPlaceholder={avatar}
          />
        </View>
      </PageHeaderImageOverlay>
    </View>
  )
}

/** On wide screens the round picture stands beside the name. */
function HeroWithoutPhoto({ artist, preview }: { artist: Artist; preview: ReactNode }) {
  const { pageMargin } = useAppUiConfiguration()
  return (
    <Measured style={fill}>
      {({ width, height }) => {
        // The picture has to fit into half the width less a margin, and into the height less a
        // margin above and below. Tiny rooms would make these negative, hence the zeros.
        const inset = Math.min(Math.max(0, width / 2 - pageMargin), Math.max(0, height - 2 * pageMargin))
        // With a margin of 40, a room of 1280 by 560 allows 600 and 480, but 0.6 of the height is
        // 336, which wins. At a height of 150 the margins leave 70, less than 90, and so decide.
        const size = Math.min(inset, 0.6 * height)
        // The order matters, as later children are drawn over earlier ones: the round picture has
        // to come last.
        return (
          <>
            <PageHeaderPlaceholderImage />
            {preview}
            <View
              style={[fill, { justifyContent: 'center', alignItems: 'flex-end', paddingEnd: pageMargin }]}
            >
              <ArtistImage artist={artist} shape="circular" size={size} fadeInErrorContent />
            </View>
          </>
        )
      }}
    </Measured>
  )
}

import { type ReactNode, useEffect, useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { imageEndpointOf } from '#src/connectivity/network/answers/request_answers.ts'
import { serverAnswers } from '#src/connectivity/network/answers/screen_answer.ts'
import { imageUrlUnder } from '#src/connectivity/port/server_addresses.ts'
import type { Core } from '#src/core/core.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { AnimatedOpacityVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { easeOutCubic } from '#toolkit/curves.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { flattenStyle } from '#toolkit/tree/tree_element.ts'
import { Image, type ImageProps, type PictureFailure, View } from '#toolkit/views/basic.ts'
import { Fitted } from '#toolkit/views/boxes.ts'
import { type AvailableSize, Measured } from '#toolkit/views/measured.tsx'
import type { Style, StyleProp } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { servedImages } from './served_images.ts'
import {
  type AspectText,
  keyInMemory,
  keyOnDisk,
  mayBeBetterOnDisk,
  needsCachedImage,
  type UriImageResCacheLookupType,
  type WantedImage,
} from './uri_image_utils.ts'

/** The ratio that all images below are asked for in. */
export const uriImageAspectRatioKey = inheritedKey<AspectText | undefined>('image aspect ratio')

export interface UriImageProps {
  /** As the server gives it, with places for a size and perhaps a ratio. */
  uri: string | undefined
  core: Core
  fit?: ImageProps['resizeMode']
  /** What of the picture stays where it is cut; its middle unless told otherwise. */
  alignment?: 'top' | 'center'
  /** For an address with a place for it. */
  aspectRatio?: AspectText
  resCacheLookupType?: UriImageResCacheLookupType
  /** A copy on the phone doesn't do in another ratio. */
  restrictToRequestedAspectRatio?: boolean
  /** Shown until the image is there. */
  placeholder?: ReactNode
  /** Shown when there is none. */
  errorContent?: ReactNode
  fadeInErrorContent?: boolean
  onImageAvailable?: () => void
  onLoadError?: (failure: PictureFailure) => void
  /** A width and a height in numbers save measuring. */
  style?: StyleProp
}

/** A picture that the server has, in a size that fits its place. */
export function UriImage({ uri, style, ...props }: UriImageProps) {
  const { width, height } = (flattenStyle(style) ?? {}) as Style
  if (!uri) return <View style={style}>{props.errorContent ?? <DefaultError />}</View>
  const imageIn = (box: AvailableSize) => <ImageIn {...props} key={uri} uri={uri} box={box} />
  if (typeof width === 'number' && typeof height === 'number')
    return <View style={style}>{imageIn({ width, height })}</View>
  return <Measured style={[{ flex: 1 }, style]}>{imageIn}</Measured>
}

type ImageInProps = Omit<UriImageProps, 'style' | 'uri'> & { uri: string; box: AvailableSize }

function ImageIn(props: ImageInProps) {
  const { uri, core, box, resCacheLookupType: type = 'none', restrictToRequestedAspectRatio = false } = props
  const aspectRatio = useInherited(uriImageAspectRatioKey) ?? props.aspectRatio
  const pixels = (length: number) =>
    Number.isFinite(length) ? ImageHelpers.conditionallyConvertFromLogicalPixels(length) : undefined
  const size = ImageHelpers.resolveImageSize({ width: pixels(box.width), height: pixels(box.height) })
  const wanted = { uri, size, aspectRatio, scope: core.connectivity.cacheScope }
  const key = keyInMemory(wanted, type, restrictToRequestedAspectRatio)
  return mayBeBetterOnDisk(wanted, type, key) ? (
    <ImageOnDisk {...props} wanted={wanted} cacheKey={key} />
  ) : (
    <KeyedImage {...props} wanted={wanted} cacheKey={key} />
  )
}

type WantedProps = ImageInProps & {
  wanted: WantedImage
  /** None for an image that is kept under its address. */
  cacheKey: string | undefined
}

/** Shows the copy that is known already, if there is one, while it looks for a better one. */
function ImageOnDisk(props: WantedProps) {
  const {
    wanted,
    cacheKey,
    resCacheLookupType: type = 'none',
    restrictToRequestedAspectRatio = false,
  } = props
  const find = async () => ({ key: await keyOnDisk(wanted, type, restrictToRequestedAspectRatio) })
  const found = usePromised(find, [wanted, type, restrictToRequestedAspectRatio])
  if (!found) return cacheKey === undefined ? props.placeholder : <KeyedImage {...props} />
  if (found.key === undefined && needsCachedImage(type)) return props.errorContent ?? <DefaultError />
  return <KeyedImage {...props} cacheKey={found.key} />
}

function KeyedImage({
  wanted,
  cacheKey,
  fit = 'cover',
  alignment = 'center',
  placeholder,
  errorContent = <DefaultError />,
  fadeInErrorContent = true,
  onImageAvailable,
  onLoadError,
}: WantedProps) {
  const endpoint = useConnectivity(imageEndpointOf)
  const filled = ImageHelpers.populateImageSpec(wanted.uri, wanted)
  const source = servedImages.sourceOf({ url: imageUrlUnder(filled, endpoint) ?? filled, key: cacheKey })
  /** The last that came, in whatever size: it is better than none. */
  const [loaded, setLoaded] = useState(() => (servedImages.isAtHand(source) ? source : undefined))
  const [failed, setFailed] = useState<{ source: string; endpoint: string | undefined }>()
  const { duration } = useThemeMotion('generalCrossFade')
  // With every other way to the server the image is asked for again.
  const isMissing = failed?.source === source && failed.endpoint === endpoint
  const shown = isMissing ? loaded : source
  if (!shown) {
    return (
      <>
        <AskAgain onAnswering={() => setFailed(undefined)} />
        {fadeInErrorContent ? (
          <AnimatedOpacityVisibility visible style={fill}>
            {errorContent}
          </AnimatedOpacityVisibility>
        ) : (
          errorContent
        )}
      </>
    )
  }
  const load = () => {
    setLoaded(shown)
    servedImages.noteShown(shown)
    onImageAvailable?.()
  }
  const fail = (reason: PictureFailure) => {
    setFailed({ source, endpoint })
    if (loaded === shown) setLoaded(undefined)
    if (reason.status === 200) unawaited(servedImages.forget(shown), 'forgetting an image that is none')
    onLoadError?.(reason)
  }
  const image = (
    <Image
      source={shown}
      resizeMode={fit}
      onLoad={load}
      onError={fail}
      style={[fill, { objectPosition: alignment }]}
    />
  )
  if (!placeholder) return image
  return (
    <>
      <Swapper
        alignment="fill"
        transition={{ away: { opacity: 0 }, duration, curve: easeOutCubic }}
        style={fill}
      >
        {!loaded && placeholder}
      </Swapper>
      <View motion={{ duration, curve: easeOutCubic }} style={[fill, { opacity: loaded ? 1 : 0 }]}>
        {image}
      </View>
    </>
  )
}

/** Stands beside what is shown of an image that failed, until the server answers after it didn't. */
function AskAgain({ onAnswering }: { onAnswering: () => void }) {
  const isAnswering = useConnectivity(serverAnswers)
  const wasAnswering = useRef(isAnswering)
  useEffect(() => {
    if (isAnswering && !wasAnswering.current) onAnswering()
    wasAnswering.current = isAnswering
  })
  return null
}

const fill = {
  position: 'absolute',
  top: 0,
  bottom: 0,
  start: 0,
  end: 0,
  width: '100%',
  height: '100%',
} as const

/** What is shown of an image that can't be had. */
const DefaultError = () => (
  <View
    style={[fill, { alignItems: 'center', justifyContent: 'center', backgroundColor: '#000', opacity: 0.2 }]}
  >
    <Fitted by="contain" style={{ width: '100%', height: '100%' }}>
      <BodyText bodyTextType="bodyText1" colorId={colorIds.primaryMenuText}>
        ?
      </BodyText>
    </Fitted>
  </View>
)

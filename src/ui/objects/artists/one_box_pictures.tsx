/*
 * Wraps the artist and album pictures so that they notify the views above them whether a picture
 * is there.
 */
import { type ComponentType, useEffect } from 'react'
import { OneBoxImageColorFilterControlNotification } from '#src/design_system/controls/tiles/one_box_images.tsx'
import type { UriImageProps } from '#src/ui/pictures/uri_image.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { AlbumImage, type AlbumImageProps } from '../albums/album_image.tsx'
import { ArtistImage, type ArtistImageProps } from './artist_image.tsx'

type Reports = Pick<UriImageProps, 'onImageAvailable' | 'onLoadError'>

/** Tells the one-box around a picture whether it is there, on which its colours depend. */
function reporting<Props extends Reports>(Picture: ComponentType<Props>, usual: Partial<Props>) {
  return function BaseOneBoxImageState(props: Omit<Props, keyof Reports>) {
    const context = useViewContext()
    // Reports no picture on mounting, so the one-box doesn't count on one before it has loaded.
    useEffect(() => {
      context.notify(new OneBoxImageColorFilterControlNotification(false))
    }, [context])
    // Loading may end after the view is gone, hence the check.
    const report = (isAvailable: boolean) => () => {
      if (context.mounted) context.notify(new OneBoxImageColorFilterControlNotification(isAvailable))
    }
    // The order matters: props override the usual values, and the two callbacks come last so that
    // nothing replaces them.
    const all = { ...usual, ...props, onImageAvailable: report(true), onLoadError: report(false) }
    return <Picture {...(all as unknown as Props)} />
  }
}

/**
 * Both are defaults, which a caller may still override.
 */
export const OneBoxArtistImage = reporting<ArtistImageProps>(ArtistImage, {
  fetchOnDemand: true,
  fadeInErrorContent: true,
})

export const OneBoxAlbumImage = reporting<AlbumImageProps>(AlbumImage, {})

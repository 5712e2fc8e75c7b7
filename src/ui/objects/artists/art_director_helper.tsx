import type { Core } from '#src/core/core.ts'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Artist } from '#src/library/objects/artist.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { UriImageUtils } from '#src/ui/pictures/uri_image_utils.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

type PicturedArtist = { readonly state: Pick<Artist['state'], 'avatarUri' | 'photoUri'> }

/** Everybody can give the maker a picture of an artist who lacks one. */
export const ArtDirectorHelper = {
  /** Opens the page where they do. */
  linkAction: (artistId: string): void => openWebPage(webLinks.artistImage(artistId)),

  artistHasAvatarUri: ({ state }: PicturedArtist): boolean => Boolean(state.avatarUri),
  artistHasPhotoUri: ({ state }: PicturedArtist): boolean => Boolean(state.photoUri),
  artistHasNoValidImageUris: (artist: PicturedArtist): boolean =>
    !ArtDirectorHelper.artistHasAvatarUri(artist) && !ArtDirectorHelper.artistHasPhotoUri(artist),

  /** Whether to ask for a picture. `imageSize` is in pixels of the layout. */
  assumeNoArtistImage(core: Pick<Core, 'connectivity'>, artist: PicturedArtist, imageSize: number): boolean {
    const { avatarUri } = artist.state
    const options = { aspectRatio: '1by1', acceptEqualRes: true }
    return !avatarUri || !UriImageUtils.cachedLowerResImageExists(core, avatarUri, imageSize, options)
  },
}

/** `improves`: there is a picture, but not a good one. */
export function ArtistImageLink({ artistId, improves = false }: { artistId: string; improves?: boolean }) {
  const s = useS()
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'center' }}>
      <Icon name="info" style={{ color: useThemeColor(colorIds.secondaryText) }} />
      <PrimaryTextLink
        text={improves ? s.improveThisImage : s.addAnImage}
        automationId="artist_image_link"
        onTap={() => ArtDirectorHelper.linkAction(artistId)}
      />
    </View>
  )
}

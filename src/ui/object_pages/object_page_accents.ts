import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { buildPaletteFromImageUri } from '#src/library/images/image_palette.ts'
import {
  BackgroundAccentContentGenerator,
  type BackgroundAccentGradientStop,
} from '#src/ui/backgrounds/background_accent.tsx'
import { preferredColorOf } from '#src/ui/backgrounds/selected_image_palette_colors.ts'
import type { PageState } from '#src/ui/page_states/page_state.ts'

/** Tints a page with the colour of its picture, as soon as that is known. */
class ImageBackgroundAccentContentGenerator extends BackgroundAccentContentGenerator {
  readonly #core: Pick<Core, 'api'>
  readonly #pageState: PageState
  readonly #imageUri: () => string | undefined
  #hasImage = false
  #color = 'transparent'

  /** The uri is as the server gives it; none until the page has its data. */
  constructor(core: Pick<Core, 'api'>, pageState: PageState, imageUri: () => string | undefined) {
    super()
    this.#imageUri = imageUri
    this.#core = core
    this.#pageState = pageState
    pageState.addListener(this.#follow)
  }

  protected override get defaultGradientStops(): readonly BackgroundAccentGradientStop[] {
    return [
      { color: this.#color, position: 0, opacity: 0.3 },
      { color: this.#color, position: 1, opacity: 0 },
    ]
  }

  override dispose(): void {
    this.#pageState.removeListener(this.#follow)
    super.dispose()
  }

  /** The first picture counts. */
  readonly #follow = (): void => {
    const uri = this.#hasImage ? undefined : this.#imageUri()
    const url = uri && this.#core.api.transformImageUri(uri)
    if (!url) return
    this.#hasImage = true
    unawaited(this.#tint(url), 'finding the colours of a picture')
  }

  async #tint(url: string): Promise<void> {
    const address = ImageHelpers.populateImageSpec(url, { size: 64, aspectRatio: '1by1' })
    const palette = await buildPaletteFromImageUri(address)
    // It couldn't be had: there is another try when the page has news, such as that it has loaded again.
    if (!palette) this.#hasImage = false
    this.#color = (palette && preferredColorOf(palette)) ?? 'transparent'
    if (!this.isDisposed) this.notifyListeners()
  }
}

const tinted =
  <State extends PageState>(imageUriOf: (state: State, objects: Core['objects']) => string | undefined) =>
  (state: State, core: Core) =>
    new ImageBackgroundAccentContentGenerator(core, state, () => imageUriOf(state, core.objects))

/** For the `createAccent` of an object's page. A live show is an album. */
export const accentOf = {
  album: tinted(({ albumId }: PageState & { readonly albumId: string | undefined }, objects) =>
    albumId === undefined ? undefined : objects.cached('album', albumId)?.imageUri,
  ),
  artist: tinted(({ artistId }: PageState & { readonly artistId: string | undefined }, objects) => {
    const artist = artistId === undefined ? undefined : objects.cached('artist', artistId)?.state
    return artist?.photoUri ?? artist?.avatarUri
  }),
  composition: tinted(
    ({ compositionId }: PageState & { readonly compositionId: string | undefined }, objects) =>
      compositionId === undefined ? undefined : objects.cached('composition', compositionId)?.state.imageUri,
  ),
}

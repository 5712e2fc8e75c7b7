/*
 * A page's background takes its tint from the first picture that the page's state can name. The
 * generator listens to that state from its construction until dispose; a subclass only says where
 * the picture's address is found. Once an address turns up, a palette is built from it, the chosen
 * colour is stored and the listeners are told to read the gradient again.
 */
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { ImageHelpers } from '#src/library/images/image_helpers.ts'
import { buildPaletteFromImageUri } from '#src/library/images/image_palette.ts'
import { preferredColorOf } from '#src/ui/now_playing/selected_image_palette_colors.ts'
import type { PageState } from '#src/ui/pages/page_state.ts'
import { BackgroundAccentContentGenerator, type BackgroundAccentGradientStop } from './background_accent.tsx'

/** Tints a page with the colour of its picture, as soon as that is known. */
export abstract class BaseImageBackgroundAccentContentGenerator<
  State extends PageState,
> extends BackgroundAccentContentGenerator {
  readonly #core: Pick<Core, 'api'>
  readonly #pageState: State
  #hasImage = false
  #color = 'transparent'

  constructor(core: Pick<Core, 'api'>, pageState: State) {
    super()
    this.#core = core
    this.#pageState = pageState
    pageState.addListener(this.#follow)
  }

  /** As the server gives it; none until the page has its data. */
  protected abstract imageUriFromPageState(pageState: State): string | undefined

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
    // Once a picture has been taken, later changes of the page stop here, so its colours are
    // sought only once.
    const uri = this.#hasImage ? undefined : this.imageUriFromPageState(this.#pageState)
    const url = uri && this.#core.api.transformImageUri(uri)
    if (!url) return
    this.#hasImage = true
    unawaited(this.#tint(url), 'finding the colours of a picture')
  }

  async #tint(url: string): Promise<void> {
    const address = ImageHelpers.populateImageSpec(url, { size: 64, aspectRatio: '1by1' })
    const palette = await buildPaletteFromImageUri(address)
    this.#color = (palette && preferredColorOf(palette)) ?? 'transparent'
    // The page may have been left while the palette was being built, hence the look at isDisposed
    // after the wait.
    if (!this.isDisposed) this.notifyListeners()
  }
}

/*
 * Gives the base generator the picture address of the page's composition. It looks only among
 * cached objects, so without an id or a cached composition there is none.
 */
import type { Core } from '#src/core/core.ts'
import type { PageState } from '#src/ui/pages/page_state.ts'
import { BaseImageBackgroundAccentContentGenerator } from '#src/ui/scaffold/image_background_accent.ts'

type CompositionPage = PageState & { readonly compositionId: string | undefined }

/** Tints the page of a work with the colour of its picture. */
export class CompositionBackgroundAccentContentGenerator extends BaseImageBackgroundAccentContentGenerator<CompositionPage> {
  readonly #core: Pick<Core, 'api' | 'objects'>

  constructor(core: Pick<Core, 'api' | 'objects'>, pageState: CompositionPage) {
    super(core, pageState)
    // Can be set only after super returns, so imageUriFromPageState mustn't be called while the
    // base constructor runs.
    this.#core = core
  }

  protected override imageUriFromPageState({ compositionId }: CompositionPage): string | undefined {
    if (compositionId === undefined) return undefined
    return this.#core.objects.cached('composition', compositionId)?.state.imageUri
  }
}

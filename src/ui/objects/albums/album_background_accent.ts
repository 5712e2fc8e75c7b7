import type { Core } from '#src/core/core.ts'
import type { PageState } from '#src/ui/pages/page_state.ts'
import { BaseImageBackgroundAccentContentGenerator } from '#src/ui/scaffold/image_background_accent.ts'

type AlbumPage = PageState & { readonly albumId: string | undefined }

/** Tints the page of an album, or of a live show, with the colour of its cover. */
export class AlbumBackgroundAccentContentGenerator extends BaseImageBackgroundAccentContentGenerator<AlbumPage> {
  readonly #core: Pick<Core, 'api' | 'objects'>

  constructor(core: Pick<Core, 'api' | 'objects'>, pageState: AlbumPage) {
    super(core, pageState)
    this.#core = core
  }

  protected override imageUriFromPageState({ albumId }: AlbumPage): string | undefined {
    return albumId === undefined ? undefined : this.#core.objects.cached('album', albumId)?.imageUri
  }
}

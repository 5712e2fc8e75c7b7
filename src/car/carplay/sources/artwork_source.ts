/*
 * Turns the car's request for a picture into the bytes of one image. The kind in the request picks
 * a loader, which finds the thing by its id and has it drawn in the size asked for. A thing that
 * can't be found ends in undefined.
 */
import { di } from '#common/service_locator.ts'
import type { ImageKey, MediaKind } from '#platform/car/carplay_api.ts'
import { CarPictures } from '#src/car_library/car_pictures.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import { renderShownContinueTileArt } from '#src/continue_listening/continue_tile_picture.ts'
import type { Core } from '#src/core/core.ts'
import { S } from '#src/l10n/s.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { ListedThings } from './listed_things.ts'

type Picture = Promise<Uint8Array | undefined>

/** Gives the car its pictures as encoded images, in the size that it asks for. */
export class AppArtworkSource {
  readonly #core: Core
  readonly #pictures: CarPictures
  readonly #listed: ListedThings
  /** Of the picture that was held back, since parts of it were still to come. */
  #withheld: string | undefined

  constructor(core: Core, listed: ListedThings) {
    this.#core = core
    this.#pictures = new CarPictures(core)
    this.#listed = listed
  }

  /** None where there is none; the car has its own for that. */
  loadImage({ kind, objectId }: ImageKey, size: number): Picture {
    return this.#loaders[kind](objectId, size)
  }

  /**
   * These are set before the constructor's body runs, which works because each function reads the
   * core and the pictures only when it is called.
   */
  readonly #loaders: Readonly<Record<MediaKind, (id: string, size: number) => Picture>> = {
    album: async (id, size) => {
      const album = await libraryKinds.album.find(this.#core, id)
      return album && this.#pictures.getAlbumImageData(album, size)
    },
    artist: async (id, size) => {
      const artist = await libraryKinds.artist.find(this.#core, id)
      return artist && this.#pictures.getArtistImageData(artist, size)
    },
    // Both the user's own playlists and the editorial ones come under this kind. The user's are
    // tried first; any other id is taken for an editorial one.
    playlist: async (id, size) => {
      const playlist = this.#core.playlistManager.getPlaylist(id)
      if (playlist) return this.#pictures.getPlaylistImageData(playlist, size)
      const editorial = await this.#listed.find('tarnPlaylist', id)
      return this.#pictures.getTarnEditorialPlaylistCoverAtSize(editorial, size)
    },
    mix: async (id, size) => this.#pictures.getDailyMixImageData(await this.#listed.find('mix', id), size),
    genre: async (id, size) => this.#pictures.getGenreImageData(await this.#listed.find('genre', id), size),
    /** Tracks have their album's. */
    track: async () => undefined,
    image: (id, size) => this.#continueTile(id, size),
  }

  async #continueTile(imageId: string, size: number): Picture {
    const { state } = di.get(ContinueListeningCubit)
    const { artworkCache } = this.#core.cache
    const still = await renderShownContinueTileArt(artworkCache, imageId, size, state, S.current)
    // The first request for an unfinished tile gets nothing, and the next one for the same id gets
    // it even if it is still unfinished. Only the last id is kept, so after A, B, A the tile A is
    // held back again.
    if (still?.incomplete && this.#withheld !== imageId) {
      this.#withheld = imageId
      return undefined
    }
    return still?.pngBytes
  }
}

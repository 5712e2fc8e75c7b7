/*
 * Fetches pictures through the artwork cache and returns their bytes. Albums and artists get the
 * picture as it comes, genres, mixes and editorial playlists go through a tinted tile, and other
 * playlists become a mosaic of covers. All of them load through getImageData, which turns a
 * missing address or a failed load into undefined, so callers need to handle absence but not
 * errors from the cache.
 */
import { readFile } from 'node:fs/promises'
import { assetPath } from '#assets/asset.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { CarTiles } from './car_tiles.ts'

type Picture = Promise<Uint8Array | undefined>

const coversOfPlaylist = 4
const coverSize = 64

/**
 * Holds the promise and not the bytes, so calls that overlap share one read of the file.
 */
let loadedPlaceholder: Promise<Uint8Array> | undefined
const placeholder = (): Promise<Uint8Array> =>
  (loadedPlaceholder ??= readFile(assetPath('assets/images/carplay/album_placeholder.png')))

/** The library's pictures as encoded images, for screens that can't load them by themselves. None where there is none. */
export class CarPictures {
  readonly core: CarLibraryCore

  constructor(core: CarLibraryCore) {
    this.core = core
  }

  /** Of the server, by its address. */
  async getImageData(imageUri: string | undefined, size: number, { aspectRatio = '1by1' } = {}): Picture {
    if (imageUri === undefined) return undefined
    try {
      const { artworkCache } = this.core.cache
      // The await keeps a rejection inside this try; a bare return would pass it to the caller.
      return await artworkCache.getImageData(imageUri, { size, aspectRatio, preferExactSize: true })
    } catch (error) {
      Loggers.carPlay.info(`no picture: ${errorNameOf(error)}`)
      return undefined
    }
  }

  /** Of a downloaded album the phone has one in this form. */
  getAlbumImageData(album: Album, size: number): Picture {
    // Offline, the requested size is ignored in favour of the 1024 wide-format picture, so the
    // result can be larger than asked for.
    const isFromDownload = !this.core.connectivity.isOnline && album.isDownloaded
    return isFromDownload
      ? this.getImageData(album.imageUri, 1024, { aspectRatio: '4by3' })
      : this.getImageData(album.imageUri, size)
  }

  getArtistImageData(artist: Artist, size: number): Picture {
    return this.getImageData(libraryKinds.artist.imageUri(artist), size)
  }

  getGenreImageData(genre: Genre, size: number): Picture {
    return this.#tinted('genre', libraryKinds.genre.imageUri(genre), size)
  }

  getDailyMixImageData(mix: Mix, size: number): Picture {
    return this.#tinted('mix', libraryKinds.mix.imageUri(mix), size)
  }

  getTarnEditorialPlaylistCoverAtSize({ data }: Playlist, size: number): Picture {
    // Uses the first cover alone; without one there is no tile.
    return this.#tinted('editorialPlaylist', data.imageUris[0], size)
  }

  /** Of its first covers; it always has one. */
  async getPlaylistImageData({ data }: Playlist, size: number): Promise<Uint8Array> {
    const missing = await placeholder()
    // Places past the end of imageUris load as undefined, so a playlist with two covers gets those
    // and two placeholders.
    const covers = await Promise.all(
      Array.from({ length: coversOfPlaylist }, (_, index) =>
        this.getImageData(data.imageUris[index], coverSize),
      ),
    )
    // An empty picture is replaced as well as a missing one, so the mosaic gets four images with
    // content.
    return CarTiles.playlist(
      covers.map(cover => (cover?.length ? cover : missing)),
      size,
    )
  }

  /**
   * The loader is passed as a function, which leaves it to CarTiles when to fetch the picture.
   * Without an address no tile is made.
   */
  async #tinted(
    look: Parameters<typeof CarTiles.tinted>[0],
    imageUri: string | undefined,
    size: number,
  ): Picture {
    return imageUri === undefined
      ? undefined
      : CarTiles.tinted(look, imageUri, size, () => this.getImageData(imageUri, size))
  }
}

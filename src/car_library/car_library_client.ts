import type { CarLibraryCore } from './car_library_core.ts'
import type { CarAlbumSort, CarArtistSort, CarLibraryList, CarLibrarySurface } from './car_lists.ts'

/** Lists the library's albums and artists for a car, in parts where they are many. Ends with its `Core`. */
export class CarLibraryClient {
  static forCore(_core: CarLibraryCore): CarLibraryClient {
    return new CarLibraryClient()
  }

  async albums(_surface: CarLibrarySurface, _sort: CarAlbumSort): Promise<CarLibraryList> {
    throw new Error('CarLibraryClient is being written')
  }

  async artists(_surface: CarLibrarySurface, _sort: CarArtistSort): Promise<CarLibraryList> {
    throw new Error('CarLibraryClient is being written')
  }

  dispose(): void {}
}

/*
 * Gives the car the phone's finished downloads as media items, and tells whether whole albums or
 * playlists are among them. The inherited class finds the downloads; the two yes-or-no questions
 * go to a repository made for each call.
 */
import { CarPlayRepository } from '#src/car_library/car_play_repository.ts'
import { PhoneDownloads } from '../../phone_downloads.ts'
import type { DownloadsSource, MediaItem } from '../facades.ts'
import { mediaItemOf } from './media_items.ts'

export class AppDownloadsSource extends PhoneDownloads implements DownloadsSource {
  async completedDownloads(count: number): Promise<readonly MediaItem[]> {
    return (await this.completed(count)).map(found => mediaItemOf(this.core, found))
  }

  async hasDownloadedAlbums(): Promise<boolean> {
    return new CarPlayRepository(this.core).hasDownloaded('album')
  }

  async hasDownloadedPlaylists(): Promise<boolean> {
    return new CarPlayRepository(this.core).hasDownloaded('playlist')
  }
}

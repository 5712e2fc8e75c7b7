/*
 * Shows the phone's completed downloads to the car as summaries.
 */
import type { DownloadsAvailability } from '#platform/car/android_auto_api.ts'
import { PhoneDownloads } from '../../phone_downloads.ts'
import type { DownloadsSource } from '../browse/facades.ts'
import type { MediaSummary } from '../domain.ts'
import { summaryOf } from './summaries.ts'

export class AndroidAutoDownloadsSource extends PhoneDownloads implements DownloadsSource {
  async completedDownloads(): Promise<readonly MediaSummary[]> {
    return (await this.completed()).map(summaryOf)
  }

  /**
   * Judged by the same list that is shown, so a download left out of it doesn't make the section
   * available.
   */
  async availability(): Promise<DownloadsAvailability> {
    return (await this.completed()).length > 0 ? 'available' : 'unavailable'
  }
}

import type { Track } from '#src/library/objects/track.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { CommonToasts } from './common_toasts.tsx'

/** An album or a playlist, as the phone can keep it. */
export interface DownloadRequest {
  readonly objectId: string
  /** Where they are known. */
  readonly tracks?: readonly Track[]
}

/** Asks what must be known before something is downloaded or removed. Nothing can be downloaded yet. */
export const CommonPrompts = {
  downloadItems(context: ViewContext, _items: readonly DownloadRequest[]): void {
    CommonToasts.downloadInitGenericFailure(context)
  },
}

/*
 * Builds the short text that tells the format and size of a downloaded album or playlist, and
 * shows it. The hook takes the entry from the download manager's cache, the plain functions above
 * it turn that entry into text, and the component holds the text back until the status is
 * 'completed'. Callers of the hook alone can get the text earlier, once there is a status and a
 * cached entry.
 */
import { FileSize } from '#common/file_size.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { DownloadableCacheEntry } from '#src/downloads/status/download_data_cache.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { sampleRateToString, sampleRateToStringNoDsd } from '#src/library/audio_formats.ts'
import type { DownloadableFormatInfo } from '#src/library/downloadable_format_info.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAlbumDownloadStatus } from './album_download_status.ts'

export type DownloadableDetailItemAttrOrdering = 'formatFirst' | 'sizeFirst'

function formatText(s: S, info: DownloadableFormatInfo): string | undefined {
  const { isMixed, format, sampleRate, bitsPerSample, bps, isLossyFormat } = info
  if (isMixed) return s.mixedFormat
  if (!format) return undefined
  const name = format.toUpperCase()
  // DSF and DFF are file formats of DSD audio, so these two names get the other rate formatter.
  // The comparison relies on the name being in capitals already.
  const rateText = name === 'DSF' || name === 'DFF' ? sampleRateToString : sampleRateToStringNoDsd
  const rate = sampleRate === undefined ? undefined : rateText(sampleRate)
  const depth = isLossyFormat || bitsPerSample === undefined ? undefined : `${bitsPerSample}bit`
  // A lossy format shows its bit rate in place of the bit depth: 256999 bps becomes ', 256kbps',
  // cut and not rounded. It is added after the join, so that no space comes before its comma.
  const bitRate = isLossyFormat && bps !== undefined ? `, ${Math.trunc(bps / 1000)}kbps` : ''
  return [name, rate, depth].filter(Boolean).join(' ') + bitRate
}

/** "FLAC 96 kHz 24bit · 2 GB", as far as it is known. */
function downloadedFormatText(
  s: S,
  { formatInfo, downloadedSize }: Pick<DownloadableCacheEntry, 'formatInfo' | 'downloadedSize'>,
  ordering: DownloadableDetailItemAttrOrdering = 'formatFirst',
): string {
  const parts = [formatInfo && formatText(s, formatInfo), FileSize.getReadableSize(downloadedSize, 0)]
  // The array was made just above, so reversing it in place changes nobody else's data.
  if (ordering === 'sizeFirst') parts.reverse()
  // An unknown format falls out here together with its separator.
  return parts.filter(Boolean).join(' · ')
}

/** Of what has come of an album or a playlist. None without an item, and for one that isn't to be on the phone. */
export function useDownloadedFormatText(
  item: Album | Playlist | undefined,
  ordering?: DownloadableDetailItemAttrOrdering,
): string | undefined {
  const s = useS()
  const { downloadDataCache } = useCore().downloadManager
  const isWanted = useAlbumDownloadStatus(item)?.status !== undefined
  const entry = item && isWanted ? downloadDataCache.getKeyCachedData(item.objectId) : undefined
  return entry && downloadedFormatText(s, entry, ordering)
}

export interface DownloadedFormatLineProps {
  item: Album | Playlist
  ordering?: DownloadableDetailItemAttrOrdering | undefined
}

/** What of an album or a playlist is on the phone; nothing before all of it is. */
export function DownloadedFormatLine({ item, ordering }: DownloadedFormatLineProps) {
  const text = useDownloadedFormatText(item, ordering)
  const isThere = useAlbumDownloadStatus(item)?.status === 'completed'
  if (!isThere || !text) return null
  return (
    <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
      {text}
    </BodyText>
  )
}

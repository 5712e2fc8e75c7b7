/*
 * Draws the files of a storage folder as three kinds of row: a file that is a track, a file that
 * was skipped, and an auxiliary file that opens on a tap. The last two share a plain row with a
 * file icon and a highlighted name, under which the skipped one puts its reason. The track row
 * instead fetches its object by id and shows a waiting row with the same image size until the
 * track is there.
 */
import { unawaited } from '#common/failures.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type {
  AuxFile,
  FolderItem,
  SkippedFile,
  SkippedFileReason,
  TracksExtraInfo,
} from '#src/records/folder_records.ts'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { View } from '#toolkit/views/basic.ts'
import { BadgeScope } from '../album_badge_set.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { GenericDetailItemRow, type GenericDetailItemRowProps } from '../generic_detail_item_row.tsx'
import { TrackRow, WaitingRow } from '../tracks/track_row.tsx'
import { openAuxFile } from './opened_aux_file.ts'

// Files in the folders of the server's storage.

export interface TrackFileRowProps {
  /**
   * Used twice: to fetch the track for its number, and by the row itself. The number names the
   * medium from the second one on: medium 2 with track 5 gives '2-5', medium 1 or an unknown
   * medium gives '5'. Without a track number medium 1 leaves the column blank, which keeps its
   * width of 32 so that the rows stay aligned.
   */
  trackId: string
  extraInfo?: TracksExtraInfo | undefined
  automationId?: string
}

/** A file that has become a track, with its number on the album. */
export const TrackFileRow = ({ trackId, ...props }: TrackFileRowProps) => (
  <BadgeScope of="nothing">
    <CoreObjectWidget
      type="track"
      objectId={trackId}
      fetchOnDemand
      loadingBuilder={() => <WaitingRow imageSize={48} />}
      builder={({ state: { mediaNumber = 1, trackNumber } }) => (
        <View style={{ flexDirection: 'row', alignItems: 'center' }}>
          <BodyText bodyTextType="bodyText3" wrapText={false} overflowType="fade" style={{ width: 32 }}>
            {[mediaNumber > 1 ? mediaNumber : undefined, trackNumber]
              .filter(part => part !== undefined)
              .join('-')}
          </BodyText>
          <View style={{ flex: 1 }}>
            <TrackRow {...props} trackId={trackId} imageAreaSize={48} />
          </View>
        </View>
      )}
    />
  </BadgeScope>
)

/**
 * Maps to keys of the localized strings and not to texts, so the language is settled when a row is
 * drawn. The Record type asks for an entry per reason: a reason added to SkippedFileReason won't
 * compile until it has one here.
 */
const reasons: Readonly<Record<SkippedFileReason, keyof S>> = {
  ioFailure: 'ioFailure',
  corruptFile: 'corrupt',
  fileNotFound: 'notFound',
  externalDecoderFailed: 'externalDecoderFailed',
  unexpectedError: 'unexpectedError',
  audioStreamFormatNotSupported: 'audioStreamFormatNotSupported',
  failedToExtractTags: 'tagExtractionFailed',
  unableToLoadPlaylist: 'unreadablePlaylistFile',
  unableToLoadImage: 'unreadableImageFile',
  fileTypeNotSupported: 'fileTypeNotSupported',
}

interface FileRowProps extends Pick<GenericDetailItemRowProps, 'onTap' | 'children'> {
  fileName: string
}

/**
 * Calls a hook for the icon's colour, so it has to be rendered as a component and not called as a
 * function.
 */
const FileRow = ({ fileName, children, onTap }: FileRowProps) => (
  <GenericDetailItemRow
    automationId="file_row"
    useContextMenu={false}
    imageSize={48}
    image={
      <TarnImage
        image="fileIcon"
        style={{ width: 48, height: 48, color: useThemeColor(colorIds.dimmedIcon) }}
      />
    }
    onTap={onTap}
  >
    <HighlightedBrowserBodyText
      bodyTextType="bodyText2"
      text={fileName}
      automationId={derivedAutomationId('file_row', 'title')}
    />
    {children}
  </GenericDetailItemRow>
)

/** A file that the server has left out, and why. */
export function SkippedFileRow({ fileName, file }: { fileName: string; file: SkippedFile }) {
  // The cast holds as long as the keys in the table name plain texts and not strings that take
  // arguments. The text is also the key inside the swapper, so that a changed reason is animated.
  const reason = useS()[reasons[file.reason]] as string
  return (
    <FileRow fileName={fileName} onTap={() => {}}>
      <AnimatedContentSwapper rate="normal" alignment="centerStart">
        <BodyText key={reason} bodyTextType="bodyText3" colorId={colorIds.alert}>
          {reason}
        </BodyText>
      </AnimatedContentSwapper>
    </FileRow>
  )
}

export interface AuxFileRowProps {
  fileName: string
  /**
   * Its locationId goes with the file's key and name to openAuxFile, which gets nothing else about
   * the folder.
   */
  contentLocation: FolderItem['contentLocation']
  file: AuxFile
}

/** A booklet or a picture, which a tap opens. */
export const AuxFileRow = ({
  fileName,
  contentLocation: { locationId },
  file: { fileKey },
}: AuxFileRowProps) => (
  <FileRow
    fileName={fileName}
    onTap={() => unawaited(openAuxFile({ fileName, fileKey, locationId }), 'opening a file')}
  >
    {null}
  </FileRow>
)

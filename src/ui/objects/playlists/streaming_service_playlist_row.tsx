import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { type ContentSource, contentSourceLabels } from '#src/records/content_source.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { View } from '#toolkit/views/basic.ts'
import { ContentSourceIcon } from '../content_source_icon.tsx'
import { SimplePlaylistRow } from './simple_playlist_rows.tsx'

const colorId = colorIds.tertiaryText

const ServiceLine = ({ source }: { source: ContentSource }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 4 }}>
    <ContentSourceIcon source={source} size={16} colorId={colorId} useQobuzIconFont />
    <BodyText bodyTextType="bodyText3" colorId={colorId} wrapText={false}>
      {contentSourceLabels[source]}
    </BodyText>
  </View>
)

/** A playlist that the editors of a streaming service have made, with the service's mark. */
export const StreamingServicePlaylistRow = ({
  playlist,
  contentSource,
}: {
  playlist: Playlist
  contentSource: ContentSource
}) => (
  <SimplePlaylistRow
    playlist={playlist}
    imageBoxSize={64}
    tileImageSize={64}
    showTrackSummary
    showType
    subtitle={['tidal', 'qobuz', 'kkbox'].includes(contentSource) && <ServiceLine source={contentSource} />}
    onTap={context => Navigate.editorialPlaylistPage(context, playlist.data)}
  />
)

/*
 * Shows an editorial playlist as a SimplePlaylistRow whose last line names the streaming service.
 * A tap opens the editorial page with the playlist's data.
 */
import { AdaptiveQobuzIcon, TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { type ContentSource, contentSourceLabels } from '#src/records/content_source.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { SimplePlaylistRow } from './simple_playlist_rows.tsx'

/**
 * Shared by mark and label, so that the two match.
 */
const colorId = colorIds.tertiaryText

/**
 * Every source besides the first two gets the KKBOX mark, so callers must sort out other sources
 * beforehand, as the row does.
 */
function ServiceMark({ source }: { source: ContentSource }) {
  // Grey covers a theme that yields no colour for this id.
  const color = useThemeColor(colorId) ?? 'grey'
  switch (source) {
    case 'tidal':
      return <Icon name="tidal" size={16} style={{ color, marginEnd: 4 }} />
    case 'qobuz':
      return <AdaptiveQobuzIcon />
    default:
      return <TarnImage image="kkboxSmall" style={{ color, marginEnd: 4 }} />
  }
}

/**
 * The Qobuz icon gets no margin here, unlike the other two marks, and its label is pulled 4
 * closer.
 */
const ServiceLine = ({ source }: { source: ContentSource }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center' }}>
    <ServiceMark source={source} />
    <BodyText
      bodyTextType="bodyText3"
      colorId={colorId}
      maxTextLines={1}
      style={source === 'qobuz' && { marginStart: -4 }}
    >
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
  /**
   * For a source outside the three listed, the subtitle is false and SimplePlaylistRow drops the
   * last line.
   */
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

/*
 * Draws the tablet head of each playlist that the sample core can browse, in a gallery section
 * titled with the playlist's type. One object of facts per playlist goes to both the length
 * summary and the play controls, so the two agree on count and length.
 */
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import { Sample } from '#src/ui/objects/gallery/collections.tsx'
import { PlaylistTileImage } from '#src/ui/objects/playlists/playlist_image.tsx'
import {
  PlaylistLengthSummary,
  PlaylistPlayStateControls,
  PlaylistTabletControls,
  PlaylistTabletHero,
} from './playlists/playlist_page_pieces.tsx'

const Heads = () => (
  <Sample>
    {({ core }) =>
      core.playlistManager.browsePlaylists().map(playlist => {
        const { itemCount: trackCount, lengthSeconds: durationSeconds } = playlist.data
        // Count and length come from the playlist's own record; the list of items is left empty.
        const shown = { playlist, trackCount, durationSeconds, items: [] }
        // A playlist with a trackCount of 0 gets no onMore; from 1 up it gets one that does
        // nothing.
        return (
          <Section key={playlist.objectId} title={playlist.type}>
            <PlaylistTabletHero
              cover={<PlaylistTileImage playlist={playlist} size={200} />}
              name={playlist.name}
              details={<PlaylistLengthSummary {...shown} />}
              controls={
                <PlaylistTabletControls onMore={trackCount > 0 ? () => {} : undefined}>
                  <PlaylistPlayStateControls {...shown} />
                </PlaylistTabletControls>
              }
            />
          </Section>
        )
      })
    }
  </Sample>
)

/** What stands at the head of a playlist's page on wide screens. */
export const playlistHeadPages = routedPages('heads of playlists', Heads)

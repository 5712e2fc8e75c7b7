/*
 * Puts rows of the tablet's track table into the gallery, at two widths, so that their layout can
 * be judged without a server. The sample tracks are stored in a sample core under the keys of
 * `tracks`, and the rows are given the same keys as ids, so a new entry there shows up in both
 * tables by itself.
 */
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { localContentSource } from '#src/records/content_source.ts'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { View } from '#toolkit/views/basic.ts'
import { TabletTrackTableRow } from './tablet/tablet_track_table_row.tsx'

const core = new SampleCore()
// The id is the key of the first sample below, which makes that row the one of the track being
// played.
core.transport.playTracks('', 'playNow', 'track', [{ track: { id: 'playing' } as Track }])
const lite = (title: string, albumArtist: string) => ({ albumId: title, title, albumArtist, imageUri: title })
/**
 * One ordinary track, one whose texts are too long for their columns and that lasts over an hour
 * (4329 seconds are 1:12:09), and one that can't be played.
 */
const tracks = {
  playing: {
    title: 'River',
    album: lite('Tidewater', 'Tilda Marrow'),
    lengthSeconds: 245,
    source: localContentSource,
  },
  long: {
    title: 'Letters to the Lighthouse, and Other Songs That Were Written in One Winter',
    album: lite('Songs from a Mill Without Heating', 'Oskar Fenn and the Orchestra of the Lowlands'),
    contentSource: 'TIDAL',
    lengthSeconds: 4329,
  },
  unavailable: { title: 'Gone', album: lite('Tidewater', 'Tilda Marrow'), isAvailableForPlayback: false },
}
for (const [id, fields] of Object.entries(tracks))
  void core.objects.storeObject('track', trackMetadata(id, fields))

const Tables = () => (
  <SampleCoreScope core={core}>
    {[1000, 600].map(width => (
      <Section key={width} title={`Tracks in a table, ${width} wide`}>
        <View style={{ width }}>
          {Object.keys(tracks).map(id => (
            <TabletTrackTableRow
              key={id}
              trackId={id}
              automationId="table_row"
              onTap={() => {}}
              onMenu={() => {}}
            />
          ))}
        </View>
      </Section>
    ))}
  </SampleCoreScope>
)

/** What browsers and searches show on wide screens. */
export const browserPages = routedPages('tables', Tables)

/*
 * Shows the parts of one queue entry in a drawer, under a row for the work they belong to. The
 * drawer hands its own closing to the content, which uses it in two cases: after a part has been
 * played from the list, and when the music leaves the parts.
 */
import { useRef } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryDrawer } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { Transport } from '#src/transport/transport.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { CompositionRow } from '#src/ui/objects/compositions/composition_row.tsx'
import { SimplePlaylistTrackDetails } from '#src/ui/objects/playlists/playlist_track_details.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

interface PartsProps {
  item: TransportItem
  close: () => void
}

/** The parts of a work that stands in the play queue. A tap plays on from one. */
export const MultiPartCompositionTrackSelectionDrawer = {
  show(context: ViewContext, item: TransportItem): void {
    const drawer = new PrimaryDrawer(route => <Parts item={item} close={() => route.close()} />, {
      closeButtonAutomationId: 'drawer_close',
    })
    unawaited(drawer.show(context), 'the parts of a work')
  },
}

function Parts({ item, close }: PartsProps) {
  const { tracks, currentTrackIndex } = item
  // The heading comes from the current part. If there is none at that index, or it belongs to no
  // work, the heading is left out and the parts are still listed.
  const composition = tracks[currentTrackIndex]?.track.state.composition
  // Compares the ids of tracks, not the entry. The same track playing from another place in the
  // queue therefore counts as well.
  const isPlaying = ({ playQueue }: Pick<Transport, 'playQueue'>) =>
    tracks.some(({ track }) => track.id === playQueue.currentlyPlaying?.track.id)
  // Worked out at each render, but `useRef` keeps just the first value; later ones come from the
  // listener below.
  const wasPlaying = useRef(isPlaying(useCore().transport))
  // Nothing is left to choose once the music has gone on to something else.
  usePlayQueueListener({
    // Closes on the step from playing to not playing. With parts A and B, going from A to B keeps
    // it open, and going from B to another work closes it. Opened while something else plays, it
    // stays open, as `wasPlaying` is false until one of the parts has begun.
    onPlayQueueChange: transport => {
      if (wasPlaying.current && !isPlaying(transport)) close()
      wasPlaying.current = isPlaying(transport)
    },
  })
  return (
    <UiLogPoint pageName="Multi-part composition selection drawer">
      <ScrollView testID="queue_part_scroll" style={{ flex: 1 }}>
        {composition && (
          <View style={{ paddingStart: 21, paddingEnd: 32, paddingVertical: 15 }}>
            <CompositionRow
              compositionId={composition.compositionId}
              additionalDetailType="dateAndComposer"
              useContextMenu={false}
              isInteractive={false}
            />
          </View>
        )}
        <StandardSeparator />
        <View style={{ paddingEnd: 16 }}>
          {tracks.map(part => (
            <SimplePlaylistTrackDetails key={part.index} part={part} onPlayed={close} />
          ))}
        </View>
      </ScrollView>
    </UiLogPoint>
  )
}

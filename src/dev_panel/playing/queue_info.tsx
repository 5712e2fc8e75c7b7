/*
 * Shows the position in the queue and the playing track, with buttons to clear the queue, step
 * through it, pause and resume. It is refreshed in two ways: the bus event renders the buttons
 * again when the queue's state changes, while the lines are polled and can be up to a second
 * behind them.
 */
import type { Core } from '#src/core/core.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'
import { useLastBusEvent } from '#src/ui/layout/following.ts'
import { View } from '#toolkit/views/basic.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'
import { ReadOut, usePolled } from '../read_out.tsx'

function queueLines({ currentlyPlaying, currentTrackIndex, queue }: PlayQueue): string[] {
  // With nothing playing the empty object stands in, so title, album and artist print as 'null'.
  // An index of 0 is kept as 0, since `??` replaces only null and undefined.
  const { title, album } = currentlyPlaying?.track.state ?? {}
  return [
    ` === Current index: ${currentTrackIndex ?? 'null'}`,
    ` === Length: ${queue.length}`,
    ` === Title: ${title ?? 'null'}`,
    ` === Album: ${album?.title ?? 'null'}`,
    ` === Artist: ${album?.albumArtist ?? 'null'}`,
  ]
}

/** Where the queue stands, with the plainest way to move it. */
export function QueueInfo({ core: { transport } }: { core: Core }) {
  const { playQueue } = transport
  useLastBusEvent('playback.playqueue.state')
  return (
    <View style={{ gap: 8 }}>
      <PanelButton onTap={() => transport.clear('all')} style={{ width: '100%' }}>
        Queue: Clear all
      </PanelButton>
      <ButtonRow>
        <PanelButton onTap={() => transport.previous()}>Previous</PanelButton>
        {playQueue.state === 'playing' ? (
          <PanelButton onTap={() => transport.setPause('Pause')}>Pause</PanelButton>
        ) : (
          <PanelButton onTap={() => transport.resume()}>Play</PanelButton>
        )}
        <PanelButton onTap={() => transport.next()}>Next</PanelButton>
      </ButtonRow>
      <ReadOut lines={usePolled(() => queueLines(playQueue))} />
    </View>
  )
}

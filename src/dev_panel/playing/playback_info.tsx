/*
 * Shows the state of playback, what the two slots hold and how long tracks took to start, and
 * offers buttons to flush the cache and to report or clear the start times. Both texts are read
 * anew about once a second by polling, as this view follows no event. What is sent is generated at
 * the tap and not taken from the screen.
 */
import { clock } from '#common/clock.ts'
import type { Core } from '#src/core/core.ts'
import type { PlaybackEventHandler } from '#src/playback/diagnostics/playback_event_handler.ts'
import type { SlotInfo } from '#src/playback/diagnostics/slot_info.ts'
import type { PlayQueueState } from '#src/transport/queue/play_queue_state.ts'
import { View } from '#toolkit/views/basic.ts'
import { ageText } from '../age_text.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'
import { ReadOut, usePolled } from '../read_out.tsx'
import { ReportButton } from '../report_button.tsx'

/**
 * `satisfies` makes the compiler demand a text here for each state that PlayQueueState has.
 */
const stateTexts = {
  loading: 'Loading',
  playing: 'Playing',
  paused: 'Paused',
  stopped: 'Stopped',
} satisfies Record<PlayQueueState, string>

/**
 * Lines of one slot: a heading, two facts, an empty line and then the history as the slot gives
 * it.
 */
const slotLines = (name: string, { status, buffered, format, historySummary }: SlotInfo) => [
  ` === ${name}: ${status}`,
  `Buffered: ${buffered}`,
  `Format: ${format ?? 'null'}`,
  '',
  historySummary,
]

/**
 * Before the first change there is no previous state, which prints as 'null'.
 */
const playbackLines = (events: PlaybackEventHandler): string[] => [
  `State: ${stateTexts[events.state]}`,
  `Previous state: ${events.previousState ? stateTexts[events.previousState] : 'null'}`,
  `Since last state change: ${ageText(clock.now() - events.timeSinceStateChange)}`,
  '',
  '',
  ...slotLines('Play Slot', events.playSlot),
  ...slotLines('Queue Slot', events.queueSlot),
]

/**
 * Limits only the report on screen; the one that is sent is asked for without a limit.
 */
const mostStarts = 40

/** What the engine does with the playing track and the next one, and how long tracks took to start. */
export function PlaybackInfo({ core }: { core: Core }) {
  const { transport, eventHandlersManager } = core
  const { playbackStartupProfiler } = transport
  // While this text is empty, the report, its two buttons and its read-out are left out. After
  // clearing, the old text can stay for up to a second, until the next poll.
  const starts = usePolled(() => playbackStartupProfiler.generateProfilingReport({ limit: mostStarts }))
  return (
    <View style={{ gap: 8 }}>
      <ButtonRow>
        <PanelButton onTap={() => transport.invalidateCache()}>Flush Playback Cache</PanelButton>
        {starts !== '' && (
          <>
            <ReportButton
              core={core}
              title="Playback startup profiling report"
              data={() => playbackStartupProfiler.generateProfilingReport()}
            >
              Report Profiling Data
            </ReportButton>
            <PanelButton onTap={() => playbackStartupProfiler.clearDataPoints()}>
              Clear Profiling Data
            </PanelButton>
          </>
        )}
      </ButtonRow>
      {starts !== '' && <ReadOut lines={[starts]} />}
      <ReadOut lines={usePolled(() => playbackLines(eventHandlersManager.playbackEventHandler))} />
    </View>
  )
}

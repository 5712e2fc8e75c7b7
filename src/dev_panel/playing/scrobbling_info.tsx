/*
 * Controls playback, simulates listening and keeps a log of what the scrobbling tools report.
 * Events come in through the single listener slot of the tools and are kept in this view's state,
 * so collapsing the section loses them. The thresholds, countdown and play state have no such
 * listener here and are polled instead. One log feeds two outputs, the lines on screen and the
 * slightly different lines that are copied.
 */
import { useEffect, useState } from 'react'
import { localDateText } from '#common/date_text.ts'
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { usglog } from '#src/engine/transport_loggers.ts'
import type { ScrobbleEvent, ScrobblingTools } from '#src/transport/scrobbling_tools.ts'
import type { Transport } from '#src/transport/transport.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { copyText } from '../deeds.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'
import { ReadOut, usePolled } from '../read_out.tsx'

/**
 * With 50 events kept, the next one pushes out the oldest.
 */
const mostEvents = 50

/**
 * The words on screen are not the type names: `logged` reads 'reported (Zazido)' and `reported`
 * reads 'sent (Zazido)'. Keep this in mind when comparing the screen with a copied log, which has
 * the bare types.
 */
const typeTexts = {
  logged: 'reported (Zazido)',
  reported: 'sent (Zazido)',
  simulateListen: 'simulate-listen',
  simulatePlay: 'simulate-play',
} satisfies Record<ScrobbleEvent['type'], string>

/**
 * `as const` keeps the icon names literal, and `satisfies` gives `transport` its type in each
 * function.
 */
const controls = [
  { icon: 'previous', name: 'previous', press: transport => transport.previous() },
  { icon: 'play', name: 'play', press: transport => transport.setPause('Unpause') },
  { icon: 'pause', name: 'pause', press: transport => transport.setPause('Pause') },
  { icon: 'next', name: 'next', press: transport => transport.next() },
] as const satisfies { press: (transport: Transport) => void; [other: string]: unknown }[]

const simulations = [
  { name: 'Listen 30s', run: tools => tools.debugSimulateListen() },
  { name: 'Listen2End', run: tools => tools.debugSkipToEnd() },
  { name: 'Sim Play', run: tools => tools.debugSimulatePlay() },
] as const satisfies { name: string; run: (tools: ScrobblingTools) => void }[]

/**
 * Relies on the layout of the date text: after the date and one separator, characters 11 to 18 are
 * hh:mm:ss.
 */
const timeText = ({ time }: ScrobbleEvent) => localDateText(time).slice(11, 19)

/**
 * 9 played seconds of 10 with the reason skip-to-end give `9s/10s (skip-to-end)`; without duration
 * and reason only `9s` is left. A duration of 0 is still printed, as only undefined is left out.
 */
function playText({ playTime, durationSeconds, reason }: ScrobbleEvent): string {
  const duration = durationSeconds === undefined ? '' : `/${durationSeconds}s`
  return `${playTime}s${duration}${reason === undefined ? '' : ` (${reason})`}`
}

const eventLine = (event: ScrobbleEvent): string =>
  `${timeText(event)}  ${typeTexts[event.type]} ${playText(event)} "${event.trackText}"`

/**
 * Each line ends with its own line break, so the copied log is joined without a separator.
 */
const copiedLine = (event: ScrobbleEvent) =>
  `${timeText(event)}  ${event.type}  ${playText(event)}  "${event.trackText}"\n`

/** What has become of the plays since the section was opened, the newest first. Only the last one opened hears of them. */
function useScrobbleEvents(tools: ScrobblingTools) {
  const [events, setEvents] = useState<readonly ScrobbleEvent[]>([])
  useEffect(() => {
    // Updates from the list before it, because this function is created once per effect and would
    // otherwise keep adding to the list of that first render.
    const hear = (event: ScrobbleEvent) => setEvents(before => [event, ...before].slice(0, mostEvents))
    // There is one slot, so this takes it from a section that was opened earlier.
    tools.debugEventListener = hear
    return () => {
      // Gives the slot up only if it is still this view's. When A opens, then B, and A closes, the
      // slot holds B's function and stays.
      if (tools.debugEventListener === hear) tools.debugEventListener = undefined
    }
  }, [tools])
  return [events, () => setEvents([])] as const
}

const line = { flexDirection: 'row', gap: 8 } as const
const share = { flex: 1, minWidth: 0 } as const

/** How the present play is counted, and what was reported of the others. Plays can be tried without listening for long. */
export function ScrobblingInfo({ core: { transport } }: { core: Core }) {
  const tools = transport.usageReportMgr
  const [events, clearEvents] = useScrobbleEvents(tools)
  const texts = usePolled(() => [tools.debugThresholds, tools.debugCountdown, tools.debugPlayState])
  // Copies all kept events, in the order of the screen.
  const copy = () => unawaited(copyText(events.map(copiedLine).join('')), 'copying the event log')
  return (
    <View style={{ gap: 8 }}>
      <ButtonRow style={{ justifyContent: 'center' }}>
        {controls.map(({ icon, name, press }) => (
          <PrimaryOutlinedIconButton
            key={name}
            accessibilityLabel={name}
            sizeCategory="small"
            onTap={() => {
              // Logged before the press, so that the button comes before whatever it causes in the
              // log.
              usglog.info(`[scrobble] button: ${name}`)
              press(transport)
            }}
          >
            <Icon name={icon} size={18} />
          </PrimaryOutlinedIconButton>
        ))}
      </ButtonRow>
      <View style={line}>
        {simulations.map(({ name, run }) => (
          <PanelButton key={name} onTap={() => run(tools)} style={share}>
            {name}
          </PanelButton>
        ))}
      </View>
      <View style={line}>
        <PanelButton onTap={clearEvents} style={share}>
          Clear Log
        </PanelButton>
        <PanelButton enabledState={events.length > 0 ? 'enabled' : 'disabled'} onTap={copy} style={share}>
          Copy Log
        </PanelButton>
      </View>
      <ReadOut lines={texts} />
      {events.length > 0 && <ReadOut lines={['Event Log:', ...events.map(eventLine)]} />}
    </View>
  )
}

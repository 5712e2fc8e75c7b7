/*
 * Puts together the developers' view of connectivity: the live state, buttons that force a
 * lockout, and a read of the phone's network on demand. Forcing writes to the shared
 * `forcedLockout` value, which is not part of the panel and so outlasts its closing. The network
 * is read when a tap mounts a new `Reading`, and a failed read ends as a line of text.
 */
import { useState } from 'react'
import { phoneNetworkLines } from '#src/connectivity/phone_network/phone_network.ts'
import { readPhoneNetwork } from '#src/connectivity/phone_network/read_phone_network.ts'
import type { Core } from '#src/core/core.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { forcedLockout, type LockoutType } from '#src/ui/app_body/lockout/lockout_type.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'
import { ReadOut } from '../read_out.tsx'
import { ConnectivityStatePanel } from './connectivity_state_panel.tsx'

/** What the application knows of its connection and the phone's. There is nothing to tell before it has begun to connect. */
export function ConnectivityStateInfo({ core: { connectivity } }: { core: Core }) {
  const hasStarted = useConnectivity(({ rootStarted }) => rootStarted)
  return (
    hasStarted && (
      <View style={{ gap: 12 }}>
        <ConnectivityStatePanel onProbe={() => connectivity.probeNow()} />
        <ForcedLockoutButtons />
        <PhoneNetworkInfo />
      </View>
    )
  )
}

/**
 * `undefined` is a choice like the others: it takes a forced lockout away. The labels also serve
 * as keys of the buttons, so they must differ.
 */
const lockouts: readonly (readonly [label: string, type: LockoutType | undefined])[] = [
  ['Force Lock out', 'standardLockout'],
  ['Force Lock out OS', 'tarnServerOfflineOS'],
  ['Force Lock out PC', 'tarnServerOfflinePC'],
  ['Clear Lock out', undefined],
]

/** They close the panel, so that the page which they bring or take away is seen. */
function ForcedLockoutButtons() {
  const context = useViewContext()
  // The value is set whether or not there is a route to close.
  const force = (type: LockoutType | undefined) => {
    forcedLockout.value = type
    context.route?.close()
  }
  return (
    <ButtonRow ref={context.ref}>
      {lockouts.map(([label, type]) => (
        <PanelButton key={label} onTap={() => force(type)}>
          {label}
        </PanelButton>
      ))}
    </ButtonRow>
  )
}

function PhoneNetworkInfo() {
  // Counts the taps and doubles as the key of `Reading`: from 1 to 2 the key changes, so React
  // drops the old instance and mounts one that reads afresh. At 0 nothing is read.
  const [readings, setReadings] = useState(0)
  return (
    <View style={{ gap: 8 }}>
      <PanelButton automationId="dev_panel_read_phone_network" onTap={() => setReadings(readings + 1)}>
        Read phone network
      </PanelButton>
      {readings > 0 && <Reading key={readings} />}
    </View>
  )
}

/**
 * The `await` has to stay inside the `try`: without it a rejected read would pass by the `catch`
 * instead of becoming a line with the error's name.
 */
async function readLines(): Promise<string[]> {
  try {
    return phoneNetworkLines(await readPhoneNetwork())
  } catch (error) {
    return [`the read failed: ${errorNameOf(error)}`]
  }
}

const Reading = () => <ReadOut lines={usePromised(readLines, undefined) ?? ['reading']} />

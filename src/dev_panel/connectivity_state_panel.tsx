/*
 * Shows the connection state as lines of text that follow the inherited controller, and below them
 * a button that leaves the probing itself to whoever mounted the panel.
 */
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { SecondaryButton } from '#src/design_system/controls/buttons.tsx'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { Text, View } from '#toolkit/views/basic.ts'
import { connectivityLines } from './connectivity_lines.ts'

/**
 * A component of its own, because the hook that follows the state needs a controller and can't be
 * called conditionally in the panel.
 */
function Lines({ controller }: { controller: ConnectivityCubit }) {
  const lines = connectivityLines(useStateOf(controller))
  // The key is what stands before the first colon, so a line keeps its element when its value
  // changes. The labels therefore have to differ.
  return lines.map(line => (
    <Text key={line.slice(0, line.indexOf(':'))} style={{ fontFamily: 'Menlo' }}>
      {line}
    </Text>
  ))
}

/** Shows developers what the application knows about its connection. */
export function ConnectivityStatePanel({ onProbe }: { onProbe: () => void }) {
  const controller = useInherited(connectivityKey)
  return (
    <View>
      {controller && <Lines controller={controller} />}
      <View style={{ flexDirection: 'row', flexWrap: 'wrap' }}>
        <SecondaryButton onTap={onProbe}>Probe now</SecondaryButton>
      </View>
    </View>
  )
}

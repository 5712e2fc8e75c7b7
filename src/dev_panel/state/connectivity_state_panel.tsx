/*
 * Finds the connectivity controller in the tree and draws its state as lines, above a button that
 * leaves the probing to the caller.
 */
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { PanelButton } from '../panel_button.tsx'
import { ReadOut } from '../read_out.tsx'
import { connectivityLines } from './connectivity_lines.ts'

/**
 * A component of its own, because `useStateOf` is a hook and can't be called conditionally: the
 * panel mounts this only when a controller is inherited, and otherwise shows just the button.
 */
function Lines({ controller }: { controller: ConnectivityCubit }) {
  return <ReadOut lines={connectivityLines(useStateOf(controller))} />
}

/** Shows developers what the application knows about its connection. */
export function ConnectivityStatePanel({ onProbe }: { onProbe: () => void }) {
  const controller = useInherited(connectivityKey)
  return (
    <View style={{ gap: 8 }}>
      {controller && <Lines controller={controller} />}
      <PanelButton onTap={onProbe}>Probe now</PanelButton>
    </View>
  )
}

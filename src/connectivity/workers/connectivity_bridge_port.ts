import type { Port } from '#platform/threads/port.ts'
import { portNames } from '#platform/threads/port_names.ts'

/** The name under which the main thread registers the port that takes workers in. */
export const connectivityBridge = 'connectivity_bridge'

/** None while the main thread has no connection to share. */
export const connectivityBridgePort = (): Port | undefined => portNames.lookUp(connectivityBridge)

import { accountRoutes } from './accounts.ts'
import { analyticsRoutes } from './analytics.ts'
import { bitRoutes } from './bits.ts'
import { contentNetworkRoutes } from './content_network.ts'
import { discoveryRoutes } from './discovery.ts'
import { headphoneRoutes } from './headphones/routes.ts'
import { keypairRoutes } from './keypairs.ts'
import { linkRelayRoutes } from './link_relay.ts'
import { linkRoutes } from './links.ts'
import { messagingRoutes } from './messaging.ts'
import { playbackAddressRoutes } from './playback_addresses.ts'
import { presetRoutes } from './preset_sync.ts'
import { supportRoutes } from './support.ts'

/** Every answer of the maker's cloud; each list stands in the file of its topic. */
export const cloudRoutes = [
  ...accountRoutes,
  ...keypairRoutes,
  ...discoveryRoutes,
  ...linkRelayRoutes,
  ...linkRoutes,
  ...playbackAddressRoutes,
  ...contentNetworkRoutes,
  ...bitRoutes,
  ...analyticsRoutes,
  ...messagingRoutes,
  ...presetRoutes,
  ...supportRoutes,
  ...headphoneRoutes,
]

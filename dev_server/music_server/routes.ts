import { helloRoutes } from './hello.ts'
import { imageRoutes } from './images.ts'
import { metadataRoutes } from './metadata.ts'
import { playbackRoutes } from './playback.ts'
import { stationRoutes } from './stations.ts'
import { syncRoutes } from './sync.ts'

/** Every answer of a music server; each list stands in the file of its topic. */
export const musicServerRoutes = [
  ...helloRoutes,
  ...syncRoutes,
  ...metadataRoutes,
  ...playbackRoutes,
  ...imageRoutes,
  ...stationRoutes,
]

import { browseRoutes } from './browse.ts'
import { continueListeningRoutes } from './continue_listening.ts'
import { downloadRoutes } from './downloads.ts'
import { folderRoutes } from './folders.ts'
import { helloRoutes } from './hello.ts'
import { imageRoutes } from './images.ts'
import { metadataRoutes } from './metadata.ts'
import { albumPageRoutes } from './pages/album.ts'
import { artistPageRoutes } from './pages/artist.ts'
import { browserRoutes } from './pages/browsers.ts'
import { homeRoutes } from './pages/home.ts'
import { searchRoutes } from './pages/search.ts'
import { serviceRoutes } from './pages/services.ts'
import { voiceSearchRoutes } from './pages/voice_search.ts'
import { playbackRoutes } from './playback.ts'
import { playlistRoutes } from './playlists.ts'
import { radioRoutes } from './radio.ts'
import { stationRoutes } from './stations.ts'
import { syncRoutes } from './sync.ts'

/** Every answer of a music server; each list stands in the file of its topic. The first route that fits answers. */
export const musicServerRoutes = [
  ...helloRoutes,
  ...syncRoutes,
  ...metadataRoutes,
  ...playbackRoutes,
  ...imageRoutes,
  ...albumPageRoutes,
  ...artistPageRoutes,
  ...browserRoutes,
  ...homeRoutes,
  ...searchRoutes,
  ...voiceSearchRoutes,
  ...serviceRoutes,
  ...stationRoutes,
  ...playlistRoutes,
  ...browseRoutes,
  ...radioRoutes,
  ...folderRoutes,
  ...downloadRoutes,
  ...continueListeningRoutes,
]

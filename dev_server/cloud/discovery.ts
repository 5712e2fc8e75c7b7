import { json } from '../http/answers.ts'
import { openTo } from './guards.ts'

/** Which servers an account has, and how to reach them. */
export const discoveryRoutes = [
  openTo.sessions.get('/2/lumo/discover', ({ home }) =>
    json({ cores: home.musicServers.filter(({ listed }) => listed).map(server => server.discoveryEntry()) }),
  ),
]

/*
 * Answers the web links that the application opens, either with a fixed help text or with the name
 * of a shared album, track or artist. Both kinds go through `webPage` and end in a "missing"
 * answer when nothing fits. Nobody has to be signed in.
 */
import { bytes, missing } from '../http/answers.ts'
import type { Cloud } from './cloud.ts'
import { openTo } from './guards.ts'
import { webPage } from './web_page.ts'

/** By the end of their address. */
const pages: Record<string, [title: string, text: string]> = {
  termsconditions: ['Terms and conditions', 'This is a development server. Use it as you like.'],
  privacypolicy: ['Privacy policy', 'What you do here stays on this machine.'],
  Help_Onboarding: [
    'Getting started',
    'Sign in with the address and the password that the development server has printed, then choose your music server.',
  ],
  Error_SyncFailure: [
    'When a library does not arrive',
    'A very large library may be too much for a phone. Try again on a quiet network.',
  ],
  'smart-downloads-feedback': [
    'How do you like Smart Downloads?',
    'A development server has no ears. Thank you all the same.',
  ],
  Orvel: [
    'Orvel',
    'Presets for headphones, measured or heard by whoever liked to. Those of a development server are made up.',
  ],
  OrvelAttribution: ['Who made the presets', 'Each preset names its author. Share them, and keep the name.'],
  HelpCustomRepo: [
    'Headphone presets of your own',
    'A repository is a web address that lists presets. Type it in where the presets are chosen.',
  ],
  updating: ['Updating your server', 'The development server is always up to date.'],
}

/**
 * Looks at the table's own keys, so "toString" is as unknown as a misspelt name. An unknown name
 * gives an empty list, which leaves `title` undefined. The text goes into the paragraph as HTML.
 */
const pageOf = (name = '') => {
  const [title, text] = Object.hasOwn(pages, name) ? pages[name]! : []
  if (!title) throw missing('such page')
  return bytes('text/html; charset=utf-8', webPage(title, `  <p>${text}</p>\n`))
}

/** What somebody has shared; a library is private, so only the names are seen. */
function sharedPage({ musicServers }: Cloud, id = '') {
  // Servers are searched in their order, and the first with a title for this id answers. The
  // `:type` part of the address plays no role: the id is tried as album, then track, then artist.
  // An empty title counts as not found, and the search goes on with the next server.
  for (const { library } of musicServers) {
    const album = library.albums.get(id)
    const track = library.tracks.get(id)
    const artist = library.artists.get(id)
    const title = album?.title ?? track?.title ?? artist?.name
    if (title) return bytes('text/html; charset=utf-8', webPage(title, '  <p>Find it in Tarn Lumo.</p>\n'))
  }
  throw missing('such thing')
}

/** Where the links of the application lead. */
export const linkRoutes = [
  openTo.anybody.get('/shared/:type/:id', ({ home, params }) => sharedPage(home, params.id)),
  openTo.anybody.get('/Lumo/:page', ({ params }) => pageOf(params.page)),
  openTo.anybody.get('/Tarn/:page', ({ params }) => pageOf(params.page)),
  openTo.anybody.get('/portal/en/kb/articles/:page', ({ params }) => pageOf(params.page)),
]

import { globSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'

/**
 * The folders of src/ and of src/ui/, from the bottom: each imports only those before it, types too. Tests and the
 * pages of the gallery may import everything.
 */
const orders = {
  'src/': [
    // What is known without asking anybody.
    ...['environment', 'events', 'logging', 'bits', 'l10n', 'records', 'analytics'],
    // What is kept, and where work is done.
    ...['threads', 'database', 'preferences'],
    // The way out, and what comes back.
    ...['connectivity', 'tasks', 'server_answers'],
    // The music, as a library and as sound.
    ...['reviews', 'library', 'server_api', 'downloads'],
    ...['engine', 'transport', 'dsp', 'playback', 'continue_listening', 'messaging', 'support'],
    ...['car_library', 'speech_assistant', 'core', 'automation'],
    // The faces.
    ...['onboarding', 'design_system', 'ui', 'car', 'dev_panel', 'gallery'],
    ...['app', 'main.tsx'],
  ],
  'src/ui/': [
    // What a view knows of the screen and the `Core` around it.
    ...['core_scope.tsx', 'connectivity_app_providers.tsx', 'layout', 'navigation', 'performance'],
    // What pages are made of.
    ...['pictures', 'backgrounds', 'scrolling', 'tooltips', 'controls', 'sections'],
    // What lies over them.
    ...['overlays', 'toasts', 'drawers', 'connection', 'prompts', 'reviews'],
    // A page, and the lists on it.
    ...['page_states', 'lists', 'pages', 'menus', 'focus'],
    // The things of the library: their rows and tiles, and what can be done with them.
    ...['play_state', 'objects', 'downloads', 'object_menus'],
    // The pages themselves.
    ...['browsers', 'object_pages', 'radio', 'my_library', 'search', 'home', 'services', 'sound', 'settings'],
    ...['now_playing', 'app_body', 'onboarding'],
  ],
}

const complaints: string[] = []

for (const file of globSync('src/**/*.{ts,tsx}')) {
  if (/\.test\.|\/testing\/|\/gallery/.test(file)) continue
  const imported = [...readFileSync(file, 'utf8').matchAll(/(?:from|import) ?\(?'([#.][^']+)'/g)].map(
    ([, path = '']) => (path.startsWith('#') ? path.slice(1) : normalize(join(dirname(file), path))),
  )
  for (const [house, rooms] of Object.entries(orders)) {
    const placeOf = (path: string) => rooms.indexOf(path.slice(house.length).split('/')[0] ?? '')
    if (!file.startsWith(house)) continue
    if (placeOf(file) < 0)
      complaints.push(`${file}: its folder has no place in the order of scripts/check_rooms.ts`)
    for (const path of imported)
      if (path.startsWith(house) && placeOf(path) > placeOf(file))
        complaints.push(`${file} imports ${path}, which lies above it`)
  }
}

for (const complaint of complaints) console.error(complaint)
process.exitCode = complaints.length > 0 ? 1 : 0

import { globSync, readFileSync } from 'node:fs'
import { dirname, join, normalize } from 'node:path'

/** The folders of src/, from the bottom: each imports only those before it, types too. Tests may import everything. */
const rooms = [
  // What is known without asking anybody.
  ...['environment', 'events', 'logging', 'bits', 'l10n', 'records', 'analytics'],
  // What is kept, and where work is done.
  ...['threads', 'database', 'preferences'],
  // The way out, and what comes back.
  ...['connectivity', 'tasks', 'server_answers'],
  // The music.
  ...['engine', 'reviews', 'library', 'server_api', 'downloads'],
  ...['transport', 'dsp', 'playback', 'continue_listening', 'messaging', 'support'],
  ...['car_library', 'speech_assistant', 'core', 'automation'],
  // The faces.
  ...['onboarding', 'design_system', 'ui', 'car', 'dev_panel', 'gallery'],
  ...['app', 'main.tsx'],
]

const roomOf = (path: string) => path.split('/')[1] ?? ''
const complaints: string[] = []

for (const file of globSync('src/**/*.{ts,tsx}')) {
  if (file.includes('.test.') || file.includes('/testing/')) continue
  const room = rooms.indexOf(roomOf(file))
  if (room < 0) complaints.push(`${file}: its folder has no place in the order of scripts/check_rooms.ts`)
  for (const [, imported = ''] of readFileSync(file, 'utf8').matchAll(/(?:from|import) ?\(?'([#.][^']+)'/g)) {
    const path = imported.startsWith('#') ? imported.slice(1) : normalize(join(dirname(file), imported))
    if (path.startsWith('src/') && rooms.indexOf(roomOf(path)) > room)
      complaints.push(`${file} imports ${path}, which lies above it`)
  }
}

for (const complaint of complaints) console.error(complaint)
process.exitCode = complaints.length > 0 ? 1 : 0

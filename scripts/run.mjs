// The one way in for every npm command. It runs on whatever Node.js started npm, installs what is missing,
// and then works with the project's own Node.js.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = join(dirname(fileURLToPath(import.meta.url)), '..')
const node = join(root, 'node_modules/node/bin', process.platform === 'win32' ? 'node.exe' : 'node')
/** By its script: what stands in `.bin` would need a shell on Windows. */
const tool = (script, ...args) => [node, join(root, 'node_modules', script), ...args]

/** With all packages, whatever npm is set to leave out: the development server needs them. */
const install =
  'npm ci --include=dev --include=optional --include=peer --legacy-peer-deps=false --no-audit --no-fund --loglevel=error'

function installWhatIsMissing() {
  // Some packages are another one on each system, and a checkout may be shared by two.
  const wanted = `${process.platform} ${install}\n${readFileSync(join(root, 'package-lock.json'), 'utf8')}`
  const stamp = join(root, 'node_modules/.installed-lock')
  const hasNode = existsSync(join(root, 'node_modules/node/package.json'))
  if (!hasNode || !existsSync(stamp) || readFileSync(stamp, 'utf8') !== wanted) {
    console.log('Installing what is missing …')
    // On Windows npm is no program but a script.
    const { status } = spawnSync(install, { cwd: root, stdio: 'inherit', shell: true })
    if (status !== 0) process.exit(status ?? 1)
    writeFileSync(stamp, wanted)
  }
  if (existsSync(node)) return
  console.error(
    'npm runs no install scripts here, and Node.js comes by one. To run this one: npm rebuild node --ignore-scripts=false',
  )
  process.exit(1)
}

const environment = {
  ...process.env,
  PATH: [dirname(node), join(root, 'node_modules/.bin'), process.env.PATH].join(delimiter),
  // Compiled modules are kept for the next start, and for the threads of this one.
  NODE_COMPILE_CACHE: join(root, 'node_modules/.cache/compiled'),
  NODE_OPTIONS: [process.env.NODE_OPTIONS, '--disable-warning=ExperimentalWarning'].filter(Boolean).join(' '),
}

/** Runs one program to its end, or to the end of npm, which passes a signal no further than to its own shell. */
function run(command, args, extra = {}) {
  return new Promise(resolve => {
    const child = spawn(command, args, { cwd: root, stdio: 'inherit', env: { ...environment, ...extra } })
    for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal))
    const caller = process.ppid
    setInterval(() => process.ppid !== caller && child.kill('SIGTERM'), 500).unref()
    child.on('exit', code => resolve(code ?? 1))
  })
}

async function allOf(steps) {
  const codes = await Promise.all(steps.map(([command, ...args]) => run(command, args)))
  return codes.find(code => code !== 0) ?? 0
}

const source = ['--import', 'tsx']
const rest = process.argv.slice(3)
const commands = {
  start: () => run(node, ['scripts/start.ts', ...rest], { NODE_ENV: 'production' }),
  gallery: () => run(node, [...source, 'src/gallery/main.tsx', ...rest], { NODE_ENV: 'production' }),
  say: () => run(node, [...source, 'scripts/say.ts', ...rest]),
  picture: () => run(node, [...source, 'scripts/make_picture.ts']),
  bench: () => run(node, [...source, 'bench/main.ts', ...rest], { NODE_ENV: 'production' }),
  test: async () =>
    (await allOf([
      tool('@biomejs/biome/bin/biome', 'ci', '--diagnostic-level=warn', '.'),
      tool('typescript/bin/tsc', '-p', 'tsconfig.json'),
      tool('typescript/bin/tsc', '-p', 'tsconfig.page.json'),
      [node, 'scripts/check_rooms.ts'],
    ])) || run(node, [join(root, 'node_modules/vitest/vitest.mjs'), 'run', ...rest]),
}

const command = commands[process.argv[2]]
if (!command) {
  console.error(`Usage: node scripts/run.mjs ${Object.keys(commands).join('|')}`)
  process.exit(2)
}
installWhatIsMissing()
process.exitCode = await command()

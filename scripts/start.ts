// npm start: the development server, then the phone, which is told where it stands. Ends when either does. With `--log` the
// phone's log comes to the console too; `--developer` switches on what people don't see by default. What the environment
// says of the automation server (DRELL_LUMO_…) holds in the phone.
import { type ChildProcess, type ForkOptions, fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { oneFileOf } from './one_file.ts'

const children: ChildProcess[] = []
let isEnding = false

function end(code: number): void {
  if (isEnding) return
  isEnding = true
  process.exitCode = code
  for (const child of children) if (child.exitCode === null) child.kill('SIGTERM')
}

function start(path: string, options: ForkOptions = {}): ChildProcess {
  const child = fork(path, process.argv.slice(2), options)
  children.push(child)
  child.on('exit', code => end(code ?? 1))
  return child
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => end(0))

const server = start(fileURLToPath(new URL('../dev_server/main.ts', import.meta.url)))
const phone = oneFileOf('src/main.tsx').catch(error => {
  console.error(`The phone does not start: ${error}`)
  end(1)
})
server.once('message', async ({ environment }: { environment: Record<string, string> }) => {
  const automation = Object.entries(process.env).filter(([name]) => name.startsWith('DRELL_LUMO_'))
  const ENABLE_LOCAL_LOGGING = String(process.argv.includes('--log'))
  const LUMO_ENVIRONMENT = { ...environment, ...Object.fromEntries(automation), ENABLE_LOCAL_LOGGING }
  const env = { ...process.env, LUMO_ENVIRONMENT: JSON.stringify(LUMO_ENVIRONMENT) }
  const file = await phone
  if (file && !isEnding) start(file, { env, execArgv: ['--enable-source-maps'] })
})

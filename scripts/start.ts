// npm start: the development server, then the phone, which is told where it stands. Ends when either does. With `--log` the
// phone's log comes to the console too; `--developer` switches on what people don't see by default. What the environment
// says of the automation server (DRELL_LUMO_…) holds in the phone.
import { type ChildProcess, fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'

const children: ChildProcess[] = []
let isEnding = false

function end(code: number): void {
  if (isEnding) return
  isEnding = true
  process.exitCode = code
  for (const child of children) if (child.exitCode === null) child.kill('SIGTERM')
}

function start(file: string, environment: Record<string, string> = {}): ChildProcess {
  const path = fileURLToPath(new URL(`../${file}`, import.meta.url))
  const child = fork(path, process.argv.slice(2), { env: { ...process.env, ...environment } })
  children.push(child)
  child.on('exit', code => end(code ?? 1))
  return child
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => end(0))

const server = start('dev_server/main.ts')
server.once('message', ({ environment }: { environment: Record<string, string> }) => {
  const automation = Object.entries(process.env).filter(([name]) => name.startsWith('DRELL_LUMO_'))
  const ENABLE_LOCAL_LOGGING = String(process.argv.includes('--log'))
  const LUMO_ENVIRONMENT = { ...environment, ...Object.fromEntries(automation), ENABLE_LOCAL_LOGGING }
  start('src/main.tsx', { LUMO_ENVIRONMENT: JSON.stringify(LUMO_ENVIRONMENT) })
})

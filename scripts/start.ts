// npm start: the development server, then the phone, which is told where it stands. Ends when either does. With `--log` the
// phone's log comes to the console too.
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
  const child = fork(path, { env: { ...process.env, ...environment } })
  children.push(child)
  child.on('exit', code => end(code ?? 1))
  return child
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => end(0))

const server = start('dev_server/main.ts')
server.once('message', ({ environment }: { environment: Record<string, string> }) => {
  const ENABLE_LOCAL_LOGGING = String(process.argv.includes('--log'))
  start('src/main.tsx', { LUMO_ENVIRONMENT: JSON.stringify({ ...environment, ENABLE_LOCAL_LOGGING }) })
})

import { surviveUncaughtErrors } from '#platform/threads/current_thread.ts'
import { prepareStart } from './app/prepare_start.ts'

// The phone: everything that the application is runs in this process and its threads.
surviveUncaughtErrors()
await prepareStart()
const { startPhone } = await import('./app/start_phone.tsx')
const { screen, end } = await startPhone(Number(process.env['LUMO_PORT'] ?? 4380))
console.log(`\nThe screen is at ${screen.address}\n`)

let isEnding = false
for (const signal of ['SIGINT', 'SIGTERM', 'disconnect'] as const) {
  process.on(signal, () => {
    if (isEnding) return
    isEnding = true
    void end().then(() => process.exit(0))
  })
}

import { claimFolder } from '#common/claimed_folder.ts'
import { takenPortText } from '#common/taken_port.ts'
import { phoneHome } from '#platform/phone_home.ts'
import { surviveUncaughtErrors } from '#platform/threads/current_thread.ts'
import { prepareStart } from './app/start/prepare_start.ts'

// The phone: everything that the application is runs in this process and its threads.
surviveUncaughtErrors()
// Whoever started it may close the console; a failure to log there must not be logged there.
for (const console of [process.stdout, process.stderr]) console.on('error', () => {})

try {
  // Two phones with the same files would take each other's away.
  const taken = claimFolder(phoneHome(), 'LUMO_HOME')
  if (taken) {
    console.error(taken)
    process.exit(1)
  }
  await prepareStart()
  const { startPhone } = await import('./app/start/start_phone.tsx')
  const { screen, end } = await startPhone(Number(process.env['LUMO_PORT'] ?? 4380))
  console.log(`\nThe screen is at ${screen.address}\nA car to try it in is at ${screen.address}car\n`)

  let isEnding = false
  const stop = () => {
    if (isEnding) return
    isEnding = true
    void end().finally(() => process.exit(0))
  }
  for (const signal of ['SIGINT', 'SIGTERM', 'disconnect'] as const) process.on(signal, stop)
  // Whoever started it may have gone meanwhile.
  if (process.connected === false) stop()
} catch (error) {
  const text = takenPortText(error, 'LUMO_PORT')
  if (text) console.error(text)
  else console.error('The phone does not start:', error)
  process.exit(1)
}

/*
 * Boots the development server from its environment settings: it claims the data folder, starts
 * the server, sets two of its settings, prints where and how to sign in, and then runs until a
 * signal or the loss of its parent process closes it. The folder is claimed before the start, so a
 * refused claim ends the process with no server running.
 */
import { homedir } from 'node:os'
import { join } from 'node:path'
import { claimFolder } from '#common/claimed_folder.ts'
import { takenPortText } from '#common/taken_port.ts'
import { startDevServer } from './start.ts'

const port = Number(process.env.DEV_SERVER_PORT ?? 4390)
const folder = process.env.DEV_SERVER_HOME ?? join(homedir(), '.tarn-lumo', 'dev_server')

const taken = claimFolder(folder, 'DEV_SERVER_HOME')
if (taken) {
  console.error(taken)
  process.exit(1)
}
const server = await startDevServer({ port, folder }).catch(error => {
  const text = takenPortText(error, 'DEV_SERVER_PORT')
  if (text) console.error(text)
  else console.error('The development server does not start:', error)
  process.exit(1)
})
// The log is kept in files.
server.cloud.bits.values.set('tarnmobile.logging.local_disk.level', 'INFO')
server.cloud.bits.values.set('tarnmobile.dev_modal.enabled', process.argv.includes('--developer'))
const [account] = server.cloud.accounts.all
console.log(`The development server runs at ${server.cloud.addresses.http}`)
console.log(`Sign in as ${account?.email} with the password ${account?.password}`)

// Whoever started this process as a child gets what the phone needs.
process.send?.({ environment: server.environment })

let closing = false
for (const signal of ['SIGINT', 'SIGTERM', 'disconnect'] as const) {
  process.on(signal, () => {
    // Ctrl+C pressed twice, or a signal followed by the parent's disconnect, must not close the
    // server a second time.
    if (closing) return
    closing = true
    void server.close().then(() => process.exit(0))
  })
}

#!/usr/bin/env node
// Firefox, as `playwright-core` starts it: it answers all that is asked of a new page but one, which the relay does for it.
import { spawn } from 'node:child_process'
import type { AddressInfo } from 'node:net'
import { createInterface } from 'node:readline'
import { WebSocket, WebSocketServer } from 'ws'

const unknown = 'emulation.setMediaFeaturesOverride'

/**
 * Its error output is piped, because the address to connect to is read from there.
 */
const firefox = spawn('firefox', process.argv.slice(2), { stdio: ['ignore', 'inherit', 'pipe'] })
// The code is null when a signal ended it, which counts as a failure.
firefox.on('exit', code => process.exit(code ?? 1))
createInterface({ input: firefox.stderr }).on('line', line => {
  const [, address] = /WebDriver BiDi listening on (\S+)/.exec(line) ?? []
  // This line isn't passed on. The relay prints one in the same form with its own port, so whoever
  // reads it connects to the relay.
  if (address) relayTo(address)
  else console.error(line)
})

function relayTo(address: string): void {
  const relay = new WebSocketServer({ host: '127.0.0.1', port: 0 })
  relay.on('listening', () =>
    console.error(`WebDriver BiDi listening on ws://127.0.0.1:${(relay.address() as AddressInfo).port}`),
  )
  relay.on('connection', (test, { url }) => {
    const browser = new WebSocket(address + url)
    // Commands may arrive before this connection is open, and sending then would throw. They wait
    // for it, and keep their order.
    const opened = new Promise(resolve => browser.once('open', resolve))
    test.on('message', async data => {
      const { id, method } = JSON.parse(String(data))
      await opened
      // The answer carries the command's id, by which the caller matches it.
      if (method === unknown) test.send(JSON.stringify({ type: 'success', id, result: {} }))
      else browser.send(String(data))
    })
    browser.on('message', data => test.send(String(data)))
    browser.on('close', () => test.close())
    test.on('close', () => browser.close())
  })
}

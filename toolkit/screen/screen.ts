import type { ToPage } from '../protocol.ts'
import { Connection, retryAfter } from './connection.ts'
import { addSharedStyles, applyChanges, nodeById, showState } from './nodes.ts'
import { whenSettled } from './settling.ts'

let current: Connection | undefined
let shownTree: string | undefined
/** Kept by a page that loads itself anew, for the one that follows. */
const comesAgainKey = 'comes again'

export function connection(): Connection {
  return current!
}

/** What a message asks for the page as a whole, such as a report of a frame; elements have commands of their own. */
export const pageCommands: Record<string, (...args: never[]) => unknown> = {}

async function answer({ number, id, name, args }: Extract<ToPage, { type: 'ask' }>): Promise<void> {
  try {
    const value = await run(id, name, args)
    connection().send({ type: 'answer', number, value: value as never })
  } catch (error) {
    connection().send({ type: 'answer', number, error: String(error) })
  }
}

function run(id: number, name: string, args: unknown[]): unknown {
  const node = nodeById(id)
  const command = id === 0 ? pageCommands[name] : node?.kind.commands?.[name]
  if (!command) throw new Error(`Nothing on the page answers "${name}"`)
  return id === 0 ? command(...(args as never[])) : command(node as never, ...(args as never[]))
}

function receive(message: ToPage): void {
  switch (message.type) {
    case 'styles':
      return addSharedStyles(message.first, message.styles)
    case 'state':
      shownTree ??= message.tree
      // A phone that has started anew may have been updated, and speak of what only its own page knows.
      if (shownTree !== message.tree) return void reload()
      return showState(message.children)
    case 'commit':
      return applyChanges(message.changes)
    case 'command':
      run(message.id, message.name, message.args)
      return
    case 'ask':
      void answer(message)
      return
    case 'layOut':
      return whenSettled(() => {
        connection().flush()
        connection().send({ type: 'laidOut' })
      })
    case 'replaced':
      connection().retire()
      document.body.dataset.notice = 'This screen is open in another window. Reload to use it here.'
  }
}

/** Once the new page can be had: a phone that has only just started may end again, and would leave nothing on the screen. */
async function reload(): Promise<void> {
  connection().retire()
  const isReady = () =>
    fetch('screen.js').then(
      ({ ok }) => ok,
      () => false,
    )
  while (!(await isReady())) await new Promise(resolve => setTimeout(resolve, retryAfter))
  sessionStorage.setItem(comesAgainKey, '')
  location.reload()
}

export function connect(onConnected: () => void, onLost: () => void): void {
  const comesAgain = sessionStorage.getItem(comesAgainKey) !== null
  sessionStorage.removeItem(comesAgainKey)
  current = new Connection(comesAgain, receive, connected => {
    if (connected) {
      delete document.body.dataset.notice
      onConnected()
    } else {
      onLost()
      document.body.dataset.notice ??= 'The phone is not running. Waiting for it …'
    }
  })
}

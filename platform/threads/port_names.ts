import { Port } from './port.ts'
import { readSharedText, writeSharedText } from './shared_memory.ts'

type Names = Record<string, [thread: number, id: number]>

const read = (): Names => JSON.parse(readSharedText() || '{}')

/**
 * Well-known names of ports, by which every thread of the process finds them at once. The main thread gives and takes
 * them. A name stays until it is removed, also when its port has closed.
 */
export const portNames = {
  /** False when the name is taken. */
  register(name: string, port: Port): boolean {
    const names = read()
    if (Object.hasOwn(names, name)) return false
    writeSharedText(JSON.stringify({ ...names, [name]: [port.thread, port.id] }))
    return true
  },

  lookUp(name: string): Port | undefined {
    const names = read()
    const address = Object.hasOwn(names, name) ? names[name] : undefined
    return address && new Port(...address)
  },

  /** False when there is no such name. */
  remove(name: string): boolean {
    const { [name]: removed, ...others } = read()
    if (removed) writeSharedText(JSON.stringify(others))
    return removed !== undefined
  },
}

import { beforeEach, expect } from 'vitest'
import { patience } from '#common/testing/limits.ts'
import type { PhoneVisit } from './phone_visit.ts'

const headers = { authorization: 'Bearer a token' }

/** What the program reads of a node of "/state". */
export interface SeenNode {
  instanceId: number
  automationId: string | null
  visible: boolean
  properties: { text?: string; scrollOffset?: number; maxScrollExtent?: number }
  children: SeenNode[]
}

/** A program that knows nothing of a phone but where it listens, and its token. */
export class Runner {
  readonly #visit: PhoneVisit

  constructor(visit: PhoneVisit) {
    this.#visit = visit
    beforeEach(() => {
      Object.assign(visit.server.environment, {
        DRELL_LUMO_ENABLED: 'true',
        DRELL_LUMO_TOKEN: 'a token',
        DRELL_LUMO_PORT: '0',
        DRELL_LUMO_BIND: 'loopback',
        DRELL_LUMO_FAKE_NETWORK: 'true',
      })
      visit.server.cloud.bits.values.set('tarnmobile.dev_modal.enabled', true)
    })
  }

  /** Also a stream that tells nothing ends. */
  send(method: string, path: string, body?: object): Promise<Response> {
    const [, address] = /Test runners find the application at (\S+)/.exec(this.#visit.phone.output) ?? []
    const signal = AbortSignal.timeout(2 * patience)
    return fetch(`${address}${path}`, { method, headers, signal, body: body ? JSON.stringify(body) : null })
  }

  /** All that can be seen, with this id. */
  async look(id: string): Promise<SeenNode[]> {
    const answer = await this.send('GET', '/state')
    const withAll = (node: SeenNode): SeenNode[] => [node, ...node.children.flatMap(withAll)]
    const { windows } = (await answer.json()) as { windows: SeenNode[] }
    return windows.flatMap(withAll).filter(node => node.visible && node.automationId === id)
  }

  /** Waits for something with this id, and this text. */
  async find(id: string, text?: string): Promise<SeenNode> {
    let found: SeenNode | undefined
    const isText = (node: SeenNode) => node.properties.text === text || node.children.some(isText)
    await expect
      .poll(async () => (found = (await this.look(id)).find(node => text === undefined || isText(node))))
      .toBeDefined()
    return found!
  }

  /** Again where it has gone, or lay under something, in the moment between the look and the deed. */
  async act(
    type: string,
    target: () => Promise<SeenNode>,
    params: Record<string, string> = {},
  ): Promise<void> {
    const attempt = async () => {
      const { instanceId } = await target()
      return (await this.send('POST', '/action', { type, id: instanceId, params })).json()
    }
    await expect.poll(attempt).toMatchObject({ success: true })
  }

  click = (id: string, text?: string): Promise<void> => this.act('click', () => this.find(id, text))

  async search(text: string): Promise<void> {
    await this.click('search')
    await this.act('input', () => this.find('search_field'), { text })
    await this.act('keypress', () => this.find('search_field', text), { key: 'enter' })
  }
}

import type { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { takeSmallPicture } from '#toolkit/tree/screenshot.ts'
import { dispatchAction } from './actions/action_dispatcher.ts'
import { readActionRequest } from './actions/action_request.ts'
import { type DrellLumoRouteMount, ok, type Routes } from './server/route.ts'
import { captureDrellLumoScreenshot, StateCapture } from './state_capture.ts'
import { DrellLumoStreamController } from './stream/drell_lumo_stream.ts'
import { DrellLumoStreamTokens } from './stream/stream_tokens.ts'

const health = {
  status: 'ok',
  app: 'tarn-lumo',
  server: 'drell-lumo',
  version: '0.1.0',
  mode: 'release',
  build: 'store',
  actions: [
    ...['click', 'long_press', 'scroll', 'input', 'drag'],
    ...['reveal', 'jump', 'keypress', 'screentap', 'screenswipe'],
  ],
}
const longestStreamSide = 800

/** What a person has of the application: to see the screen, to follow it, and to touch it. */
export class ScreenMount implements DrellLumoRouteMount {
  readonly prefix = ''
  readonly #tree: ScreenTree
  readonly #state = new StateCapture()
  readonly #stream: DrellLumoStreamController
  readonly #streamTokens = new DrellLumoStreamTokens()

  constructor(tree: ScreenTree) {
    this.#tree = tree
    this.#stream = new DrellLumoStreamController(() => takeSmallPicture(tree, longestStreamSide))
  }

  readonly routes: Routes = {
    '/health': { GET: { answer: () => ok(health) } },
    '/state': {
      GET: {
        needsScreen: true,
        slot: 'state',
        answer: async () => ok(await this.#state.captureState(this.#tree.root)),
      },
    },
    '/screenshot': {
      GET: {
        needsScreen: true,
        slot: 'screenshot',
        answer: async () => ok(await captureDrellLumoScreenshot(this.#tree)),
      },
    },
    '/action': {
      POST: {
        needsScreen: true,
        slot: 'action',
        refusalStart: { success: false },
        answer: async ({ readBody }) => {
          const request = readActionRequest(await readBody())
          const result = await dispatchAction(this.#state.instances, request, this.#tree.root)
          this.#stream.tellOfChange()
          return ok({ success: true, ...result })
        },
      },
    },
    '/stream/authorize': {
      POST: {
        answer: () => {
          const { token, expiry } = this.#streamTokens.issue()
          return ok({ url: `/stream?t=${token}`, expires_at: Math.floor(expiry / 1000) })
        },
      },
    },
    '/stream': {
      GET: {
        admits: query => this.#streamTokens.consume(query.get('t') ?? ''),
        answer: ({ response }) => {
          if (!this.#stream.canSubscribe) return { status: 503, headers: { 'retry-after': '10' } }
          this.#stream.subscribe(response)
          return undefined
        },
      },
    },
    '/capture/start': {
      POST: {
        needsScreen: true,
        slot: 'captureControl',
        answer: ({ query }) => {
          this.#stream.startCapture(Number(query.get('max')))
          return ok({ recording: true })
        },
      },
    },
    '/capture/stop': {
      POST: {
        slot: 'captureControl',
        answer: () => {
          this.#stream.stopCapture()
          return ok(this.#recording)
        },
      },
    },
    '/capture/status': { GET: { answer: () => ok(this.#recording) } },
  }

  stop(): void {
    this.#streamTokens.clear()
    this.#stream.stop()
  }

  get #recording() {
    return { recording: this.#stream.isRecording, frames: this.#stream.frameCount }
  }
}

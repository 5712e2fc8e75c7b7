/*
 * Starts the WebDriver of WebKit as a child process and puts its HTTP interface behind the shape
 * of a Playwright browser. The launch finds a port, waits until the driver answers and opens one
 * session; each page is a window of that session. The driver works on one chosen window at a time,
 * so questions from all pages pass through a single queue. Of a `Browser` there is just `newPage`
 * and `close`, and a page has what `PlainPage` names.
 */
import { spawn } from 'node:child_process'
import { globSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import type { Browser, Page, ViewportSize } from 'playwright-core'

/** That much of a browser's page is there in WebKit, too. */
export type PlainPage = Pick<
  Page,
  | 'addInitScript'
  | 'close'
  | 'evaluate'
  | 'frames'
  | 'goto'
  | 'keyboard'
  | 'mouse'
  | 'screenshot'
  | 'waitForTimeout'
>

/**
 * WebDriver knows keys without a character by these code points. A key that is not listed is sent
 * as it is, so another named key needs an entry here.
 */
const specialKeys: Record<string, string> = {
  ArrowRight: '\uE014',
  Enter: '\uE007',
  Escape: '\uE00C',
  Tab: '\uE004',
}

/** In milliseconds. Once in a while it never answers, and what was wanted has to be tried again. */
const patience = 30_000

async function freePort(): Promise<number> {
  // Port 0 lets the system choose. The port is given up again before it is returned, as the driver
  // has to listen there itself.
  const server = createServer().listen(0, '127.0.0.1')
  await new Promise(resolve => server.once('listening', resolve))
  const { port } = server.address() as AddressInfo
  await new Promise(resolve => server.close(resolve))
  return port
}

/** WebKit in the hands of its own driver, which is asked over HTTP. Without a display it never answers. */
export async function launchWebKit(): Promise<Browser> {
  const port = await freePort()
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], {
    env: { ...process.env, WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1' },
    stdio: 'ignore',
  })
  // Kept under a name so that `close` can take the listener off again. On exit it ends the driver
  // even if nobody closed the browser.
  const end = () => driver.kill()
  process.once('exit', end)
  let failure: unknown
  // A program that cannot be started is reported by this event, which would end the process if
  // nobody listened. The loop below throws it on.
  driver.once('error', error => {
    failure = error
  })

  const ask = async (method: string, path: string, body?: object) => {
    // Without a body `JSON.stringify` gives undefined, so a GET is sent without one.
    const request = { method, body: JSON.stringify(body), signal: AbortSignal.timeout(patience) }
    const answer = await fetch(`http://127.0.0.1:${port}${path}`, request)
    const { value } = (await answer.json()) as { value: never }
    if (!answer.ok) throw new Error(`WebKit: ${JSON.stringify(value)}`)
    return value
  }
  // Until the driver listens, the connection is refused, which counts as no answer yet.
  while (!(await ask('GET', '/status').catch(() => false))) {
    if (failure) throw failure
    await wait(50)
  }
  const [binary] = globSync('/usr/lib/*/webkit2gtk-4.*/MiniBrowser')
  // Its decoder of sound is broken, which real ones lack up to Safari 18.
  const args = [
    '--automation',
    '--autoplay-policy=allow',
    '--features=-WebCodecsAudio',
    '--javascript-can-open-windows-automatically=true',
  ]
  const capabilities = { browserName: 'MiniBrowser', 'webkitgtk:browserOptions': { binary, args } }
  const { sessionId } = await ask('POST', '/session', { capabilities: { alwaysMatch: capabilities } }).catch(
    error => {
      // The caller gets no browser that could be closed, so the driver has to be ended here.
      end()
      throw error
    },
  )
  const session = `/session/${sessionId}`
  await ask('POST', `${session}/timeouts`, { script: patience, pageLoad: patience })
  const firstWindow: string = await ask('GET', `${session}/window`)

  /** One question after the other, since each goes to the window and the frame that were chosen last. */
  let turn: Promise<unknown> = Promise.resolve()
  // The caller gets the failure of a question, but the queue goes on from a copy that cannot fail.
  // A question must use `ask` or `run` itself: another `inTurn` within it would wait for its own
  // end.
  function inTurn<R>(window: string, question: () => Promise<R>): Promise<R> {
    const answer = turn.then(async () => {
      await ask('POST', `${session}/window`, { handle: window })
      return question()
    })
    turn = answer.catch(() => {})
    return answer
  }

  async function run(look: unknown, given: unknown): Promise<never> {
    // A function travels as its source text, so it can use nothing from around it but `given`. A
    // string is taken as an expression. Failures come back as text through `done`, as the script
    // is over only when that is called.
    const script = `const [given, done] = arguments
      const tell = async () => { const look = ${look}; return typeof look === 'function' ? look(given) : look }
      tell().then(value => done({ value }), error => done({ error: String(error) }))`
    // JSON has no undefined, so a missing argument arrives as null.
    const { value, error } = await ask('POST', `${session}/execute/async`, { script, args: [given ?? null] })
    if (error) throw new Error(error)
    return value
  }

  async function newPage({ viewport }: { viewport?: ViewportSize } = {}): Promise<PlainPage> {
    const { width, height } = viewport ?? { width: 1280, height: 720 }
    // Only a window that another one opens can be as narrow as a phone.
    const window = await inTurn(firstWindow, async () => {
      // The new window is the one that was not there before. As all this is one turn, no other
      // page can open a window in between.
      const before: string[] = await ask('GET', `${session}/window/handles`)
      await run(`void open('about:blank', '', 'width=${width},height=${height}')`, null)
      const handles: string[] = await ask('GET', `${session}/window/handles`)
      return handles.find(handle => !before.includes(handle))!
    })
    const askPage = (method: string, path: string, body?: object) =>
      inTurn(window, () => ask(method, session + path, body))
    const atStart: [unknown, unknown][] = []
    const act = (type: string, actions: object[]) =>
      askPage('POST', '/actions', { actions: [{ type, id: type, actions }] })
    const move = (x: number, y: number) => ({
      type: 'pointerMove',
      duration: 0,
      x: Math.round(x),
      y: Math.round(y),
    })
    const down = { type: 'pointerDown', button: 0 }
    const up = { type: 'pointerUp', button: 0 }
    const press = (keys: string[]) =>
      act(
        'key',
        keys.flatMap(value => [
          { type: 'keyDown', value },
          { type: 'keyUp', value },
        ]),
      )
    const page = {
      async goto(address: string) {
        await askPage('POST', '/url', { url: address })
        // In the order in which they were added, each awaited before the next. Only `goto` does
        // this, so a page that loads by itself goes without them.
        for (const [look, given] of atStart) await page.evaluate(look, given)
      },
      /** Once the page is there, which is before anything plays. */
      async addInitScript(look: unknown, given?: unknown) {
        atStart.push([look, given])
      },
      evaluate: (look: unknown, given?: unknown) => inTurn(window, () => run(look, given)),
      frames: () => [
        page,
        {
          evaluate: (look: unknown, given?: unknown) =>
            inTurn(window, async () => {
              await ask('POST', `${session}/frame`, { id: 0 })
              // The chosen frame outlasts the question, so the way back to the top is taken after
              // a failure, too.
              return run(look, given).finally(() => ask('POST', `${session}/frame`, { id: null }))
            }),
        },
      ],
      mouse: {
        move: (x: number, y: number) => act('pointer', [move(x, y)]),
        down: () => act('pointer', [down]),
        up: () => act('pointer', [up]),
        click: (x: number, y: number) => act('pointer', [move(x, y), down, up]),
      },
      keyboard: {
        press: (key: string) => press([specialKeys[key] ?? key]),
        // Spread by code points, so a character outside the basic plane stays one key.
        type: (text: string) => press([...text]),
      },
      async screenshot({ path }: { path?: string } = {}) {
        const picture = Buffer.from(await askPage('GET', '/screenshot'), 'base64')
        if (path) await writeFile(path, picture)
        return picture
      },
      waitForTimeout: wait,
      close: () => askPage('DELETE', '/window'),
    }
    return page as unknown as PlainPage
  }
  const close = async () => {
    // The driver is ended even if it fails to close the session.
    await ask('DELETE', session).finally(end)
    process.off('exit', end)
  }
  return { newPage, close } as unknown as Browser
}

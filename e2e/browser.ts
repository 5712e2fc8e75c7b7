import { execFile } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { promisify } from 'node:util'
import { type Browser, type BrowserContext, chromium, firefox, type Page } from 'playwright-core'
import { unawaited } from '#common/failures.ts'
import { patience } from '#common/testing/limits.ts'
import { launchWebKit } from './webkit.ts'

const modules = join(import.meta.dirname, '../node_modules')

/**
 * The browser comes packed inside an npm package. It is unpacked once per version: into a folder of its own, which
 * then takes its final name in one step, so that test files running side by side never start half a browser. In the
 * temporary directory, anybody could have put a program of his own under that name.
 */
async function unpackBrowser(): Promise<string> {
  const { version } = JSON.parse(readFileSync(join(modules, '@sparticuz/chromium/package.json'), 'utf8'))
  const folder = join(modules, `.cache/chromium-${version}`)
  const executable = join(folder, 'chromium')
  if (existsSync(executable)) return executable
  mkdirSync(dirname(folder), { recursive: true })
  const unfinished = mkdtempSync(`${folder}-`)
  const unpack = `import('@sparticuz/chromium').then(it => it.default.executablePath())`
  // The package unpacks into the temporary directory of its process, hence a process with one of its own.
  await promisify(execFile)(process.execPath, ['-e', unpack], {
    cwd: import.meta.dirname,
    env: { ...process.env, TMPDIR: unfinished },
  })
  try {
    renameSync(unfinished, folder)
  } catch (error) {
    rmSync(unfinished, { recursive: true, force: true })
    if (!existsSync(executable)) throw error
  }
  return executable
}

/** A browser of the machine itself. */
async function launchInstalled(args: string[]): Promise<Browser> {
  const chromiums = (process.env.PATH ?? '').split(delimiter).map(folder => join(folder, 'chromium'))
  const found = chromiums.filter(existsSync).map(executablePath => ({ executablePath }))
  for (const choice of [{ channel: 'chrome' }, { channel: 'msedge' }, ...found]) {
    const browser = await chromium.launch({ ...choice, args }).catch(error => {
      if (!String(error).includes('Chromium distribution')) throw error
    })
    if (browser) return browser
  }
  throw new Error('Install Chrome, Edge or Chromium: no browser was found that tests can use.')
}

let executable: Promise<string> | undefined

export async function launchChromium(further: string[] = []): Promise<Browser> {
  const args = ['--no-sandbox', ...further]
  // Elsewhere the packed one doesn't run.
  if (process.platform !== 'linux' || process.arch !== 'x64') return launchInstalled(args)
  executable ??= unpackBrowser()
  return chromium.launch({ executablePath: await executable, args })
}

const launchFirefox = () =>
  firefox.launch({
    channel: 'moz-firefox',
    executablePath: join(import.meta.dirname, 'firefox.ts'),
    firefoxUserPrefs: { 'media.autoplay.default': 0 },
  })

/** A browser as a person has it, with all its safeguards but the sandbox, which a container can't give it. */
export async function launchBrowser(...further: string[]): Promise<Browser> {
  const { TEST_BROWSER: name = 'chromium' } = process.env
  if (name === 'webkit') return launchWebKit().catch(launchWebKit)
  const launch = name === 'firefox' ? launchFirefox : () => launchChromium(further)
  // Once in a few hundred times it crashes while it starts.
  const browser = await launch().catch(launch)
  browser.on('context', context => {
    context.setDefaultTimeout(patience)
    if (late > 0) unawaited(delaySockets(context), 'Delaying what phone and page say')
  })
  return browser
}

/** In milliseconds. */
const late = Number(process.env.LATE ?? 0)

/** What phone and page say to each other takes that long, as where both are busy. */
const delaySockets = (context: BrowserContext) =>
  context.routeWebSocket(/socket$/, page => {
    const phone = page.connectToServer()
    page.onMessage(message => void setTimeout(() => phone.send(message), late))
    phone.onMessage(message => void setTimeout(() => page.send(message), late))
  })

/** Until a tap can't be taken for the second half of a double tap on what has opened the page. */
export const pauseBetweenTaps = (page: Page): Promise<void> => page.waitForTimeout(350)

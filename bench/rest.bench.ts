/*
 * Measures the processor time that the phone and the browser showing it use while nobody does
 * anything. Four meters are read before and after the same span: the phone, its browser, an idle
 * Node process and a browser with an empty page. The first two make up the measured side, the
 * others plus a small allowance the yardstick.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import type { Browser } from 'playwright-core'
import { launchBrowser } from '../e2e/browser.ts'
import type { Benchmark } from './benchmark.ts'
import { beginner } from './visits.ts'

const span = 20_000
const rounds = 3
/** One hundredth of what a core could do meanwhile. */
const allowance = span / 100

/** Gives the milliseconds of work until now. */
type Meter = () => Promise<number>

/**
 * Node reports microseconds.
 */
const millisecondsOf = ({ user, system }: NodeJS.CpuUsage) => (user + system) / 1000

/** All processes of the browser. */
async function meterOfBrowser(browser: Browser): Promise<Meter> {
  const session = await browser.newBrowserCDPSession()
  return async () => {
    const { processInfo } = await session.send('SystemInfo.getProcessInfo')
    // The browser gives cpuTime in seconds since each process started, hence the factor of 1000.
    return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime * 1000, 0)
  }
}

function meterOfIdleProcess(): Meter {
  // Source text for node -e. The child answers each message with its usage so far, which needs the
  // ipc channel in stdio below.
  const answer = `process.on('message', () => process.send(process.cpuUsage()))`
  const idle = spawn(process.execPath, ['-e', answer], { stdio: ['ignore', 'inherit', 'inherit', 'ipc'] })
  process.once('exit', () => idle.kill())
  return async () => {
    idle.send('')
    const [usage] = await once(idle, 'message')
    return millisecondsOf(usage)
  }
}

/** All at the same time, so that a busy machine slows them alike. */
async function workAtRest(): Promise<{ ours: number; yardstick: number }> {
  const { phone, page } = await beginner()
  const empty = await launchBrowser()
  await empty.newPage()
  const meters: readonly Meter[] = [
    async () => millisecondsOf(await phone.run(() => process.cpuUsage())),
    await meterOfBrowser(page.context().browser()!),
    meterOfIdleProcess(),
    await meterOfBrowser(empty),
  ]
  const read = () => Promise.all(meters.map(meter => meter()))
  const ours: number[] = []
  const yardstick: number[] = []
  for (let round = 0; round < rounds; round++) {
    // What was just opened still has something to do.
    await wait(span / 2)
    const before = await read()
    await wait(span)
    const after = await read()
    // The order follows that of the meters. Readings of 900 before and 1,150 after make 250 ms of
    // work.
    const [phones = 0, screens = 0, processes = 0, pages = 0] = after.map((work, of) => work - before[of]!)
    ours.push(phones + screens)
    yardstick.push(processes + pages + allowance)
  }
  await empty.close()
  // Each side takes its own quietest round, so the two numbers may come from different rounds.
  return { ours: Math.min(...ours), yardstick: Math.min(...yardstick) }
}

export const benchmarks: Benchmark[] = [
  {
    name: 'twenty seconds of rest with the screen on, against an empty page, an idle process and 1 % of a core',
    limit: 1,
    run: workAtRest,
  },
]

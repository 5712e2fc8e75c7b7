/*
 * Times round trips to a worker through `callThread` beside a bare worker that only echoes
 * messages. Both workers are started before the first round, so starting them isn't counted.
 * Rounds alternate between the two, and the fastest round of each is given back.
 */
import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { callThread } from '#platform/threads/call.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { identity, stay } from '#platform/threads/testing/isolate_entries.ts'
import type { Benchmark } from './benchmark.ts'

const rounds = 5
const callsPerRound = 4000
const message = { id: 5, name: 'Ørnen', tags: ['a', 'b'] }

async function timeOf(call: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  // One call ends before the next begins, so a round adds up 4,000 single round trips, not calls
  // that overlap.
  for (let index = 0; index < callsPerRound; index++) await call()
  return performance.now() - start
}

async function callAndBack(): Promise<{ ours: number; yardstick: number }> {
  const isolate = await Isolate.spawn(stay)
  const bare = new Worker(
    `const { parentPort } = require('node:worker_threads')
     parentPort.on('message', message => parentPort.postMessage(message))`,
    { eval: true, execArgv: [] },
  )
  const ours: number[] = []
  const yardstick: number[] = []
  for (let round = 0; round < rounds; round++) {
    yardstick.push(
      await timeOf(() => {
        // With one message under way at a time, the next 'message' event is the answer to this
        // call.
        const answer = once(bare, 'message')
        bare.postMessage(message)
        return answer
      }),
    )
    ours.push(await timeOf(() => callThread(isolate.thread, identity, message)))
  }
  isolate.kill()
  await bare.terminate()
  // Whatever else the machine does can only lengthen a round, so the shortest one is the least
  // disturbed.
  return { ours: Math.min(...ours), yardstick: Math.min(...yardstick) }
}

export const benchmarks: Benchmark[] = [
  { name: 'a call to a worker and back, against a bare message', limit: 3, run: callAndBack },
]

/*
 * Times how long `DownloadController` takes to bring a ready-made stream of packets to files, and
 * how long a plain copy of the same stream takes. Both go through `timed`, which gives each track
 * a file in a fresh temporary folder, one after the other, and removes the folder once the clock
 * has stopped.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { DownloadController } from '#src/downloads/worker/download_controller.ts'
import type { Benchmark } from './benchmark.ts'

const tracks = 8
const packetsPerTrack = 400
const content = Buffer.alloc(64 * 1024, 7)

/**
 * The type fills the first four bytes and the big-endian length of the body the next four, hence
 * the space in "end ".
 */
const packet = (type: string, body: Uint8Array) => {
  const head = Buffer.alloc(8)
  head.write(type, 'latin1')
  head.writeUInt32BE(body.length, 4)
  return Buffer.concat([head, body])
}
/**
 * 400 bodies of 64 KiB are 25 MiB a track, so 200 MiB for the eight tracks of one run.
 */
const packets = [
  ...Array.from({ length: packetsPerTrack }, () => packet('data', content)),
  packet('end ', Buffer.alloc(0)),
]

/** As the worker of downloads does it. */
async function download(filePath: string): Promise<void> {
  const answer = { headers: { 'content-type': 'tarn/etdp' }, body: Readable.from(packets) }
  await new DownloadController({
    trackId: 'track',
    uri: '/track',
    filePath,
    requestContext: 'manual',
    serverRequests: { open: async () => answer as never },
    log: () => {},
    onMetadata: () => {},
    onWritten: () => {},
  }).start()
}

async function copy(filePath: string): Promise<void> {
  const file = await open(filePath, 'wx')
  for await (const chunk of Readable.from(packets)) await file.writeFile(chunk)
  // The yardstick too counts until its bytes have been flushed to the disk.
  await file.sync()
  await file.close()
}

async function timed(work: (filePath: string) => Promise<void>): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'lumo-bench-'))
  const start = performance.now()
  for (let track = 0; track < tracks; track++) await work(join(folder, `${track}.flac`))
  const time = performance.now() - start
  rmSync(folder, { recursive: true })
  return time
}

export const benchmarks: Benchmark[] = [
  {
    name: 'bytes of downloads to the disk, against copying the same stream',
    limit: 1.5,
    async run() {
      // One run of each side goes uncounted, so that the first doesn't pay for compiling and
      // warming up.
      await timed(download)
      await timed(copy)
      return { ours: await timed(download), yardstick: await timed(copy) }
    },
  },
]

import { type BuildOptions, build, type OutputFile, stop } from 'esbuild'

let running = 0

/** One file of many modules, and what goes with it. esbuild works in a process of its own, which ends when nobody needs it. */
export async function bundled(options: BuildOptions): Promise<OutputFile[]> {
  running++
  try {
    return (await build({ logLevel: 'error', ...options, bundle: true, write: false })).outputFiles
  } finally {
    running--
    if (running === 0) await stop()
  }
}

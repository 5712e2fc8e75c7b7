import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

// npm run bench [words]: all benchmarks, or those whose file or name has the words. Each file has a process of its
// own, so that none pays for what another left in memory.
const words = process.argv.slice(2)
const files = readdirSync(new URL('.', import.meta.url)).filter(name => /\.bench\.tsx?$/.test(name))
const runner = fileURLToPath(new URL('run_file.ts', import.meta.url))

const failed = files
  .sort()
  .filter(
    file =>
      spawnSync(process.execPath, [...process.execArgv, runner, file, ...words], { stdio: 'inherit' })
        .status !== 0,
  )
if (failed.length > 0) console.log(`Not as fast as wanted, or not run to the end: ${failed.join(', ')}`)
process.exit(failed.length > 0 ? 1 : 0)

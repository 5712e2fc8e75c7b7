import { readdirSync } from 'node:fs'
import type { Benchmark } from './benchmark.ts'

// npm run bench [words]: all benchmarks, or those whose file or name has the words.
const wanted = process.argv.slice(2).join(' ')
const folder = new URL('.', import.meta.url)
const files = readdirSync(folder).filter(name => name.endsWith('.bench.ts') || name.endsWith('.bench.tsx'))

let missed = 0
for (const file of files.sort()) {
  const { benchmarks } = (await import(new URL(file, folder).href)) as { benchmarks: Benchmark[] }
  for (const { name, limit, run } of benchmarks) {
    if (!`${file} ${name}`.includes(wanted)) continue
    const { ours, yardstick } = await run()
    const ratio = ours / yardstick
    const isMet = ratio <= limit
    if (!isMet) missed++
    console.log(
      `${isMet ? 'ok    ' : 'missed'}  ${ratio.toFixed(2).padStart(7)} of at most ${limit}  ${name}`,
    )
  }
}
process.exit(missed > 0 ? 1 : 0)

import type { Benchmark } from './benchmark.ts'

// Runs the benchmarks of one file and tells how each does against its yardstick.
const [file = '', ...words] = process.argv.slice(2)
const { benchmarks } = (await import(new URL(file, import.meta.url).href)) as { benchmarks: Benchmark[] }

let missed = 0
for (const { name, limit, run } of benchmarks) {
  if (!`${file} ${name}`.includes(words.join(' '))) continue
  const { ours, yardstick } = await run()
  const ratio = ours / yardstick
  const isMet = ratio <= limit
  if (!isMet) missed++
  console.log(`${isMet ? 'ok    ' : 'missed'}  ${ratio.toFixed(2).padStart(7)} of at most ${limit}  ${name}`)
}
process.exit(missed > 0 ? 1 : 0)

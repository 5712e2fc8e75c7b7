/** One measurement against a yardstick that does the same in the plainest correct way, in the same run. */
export interface Benchmark {
  name: string
  /** How many times as long as the yardstick ours may take. */
  limit: number
  /** Milliseconds, or any other unit that both share. */
  run(): Promise<{ ours: number; yardstick: number }>
}

import { clock } from './clock.ts'

/** " 1m  5s ago", "12m 34s ago": of one width up to a hundred minutes. */
export function formatTimeAgo(time: Date): string {
  const seconds = Math.floor((clock.now() - time.getTime()) / 1000)
  const padded = (value: number) => String(value).padStart(2)
  return `${padded(Math.floor(seconds / 60))}m ${padded(seconds % 60)}s ago`
}

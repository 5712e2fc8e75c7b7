import { clock } from '#common/clock.ts'

/** How long ago it was, in one unit: "59s", "5m", "47h", "2d". */
export function ageText(time: number): string {
  const seconds = Math.trunc((clock.now() - time) / 1000)
  if (seconds < 60) return `${seconds}s`
  if (seconds < 3600) return `${Math.trunc(seconds / 60)}m`
  const hours = Math.trunc(seconds / 3600)
  return hours < 48 ? `${hours}h` : `${Math.trunc(hours / 24)}d`
}

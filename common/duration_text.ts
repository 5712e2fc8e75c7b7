/** "0:00:30.000000": hours, minutes, seconds and millionths. */
export function durationText(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / 1000)
  // 3,725,000 ms are 3725 seconds: 62 % 60 gives minute 02, 3725 % 60 second 05. Hours aren't
  // wrapped at 24.
  const [minute, second] = [Math.floor(seconds / 60) % 60, seconds % 60].map(part =>
    String(part).padStart(2, '0'),
  )
  const fraction = Math.round((milliseconds % 1000) * 1000)
  return `${Math.floor(seconds / 3600)}:${minute}:${second}.${String(fraction).padStart(6, '0')}`
}

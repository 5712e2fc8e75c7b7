/** What a graph of a filter's response shows. */
export interface ResponseRange {
  minFrequency: number
  maxFrequency: number
  minDb: number
  maxDb: number
}

/** How far beyond the box a curve goes that has no end there. */
const beyond = 100

/** Its points, one for each pixel of the width, x and y in turn. */
export function responseLine(
  magnitude: (frequency: number) => number,
  { minFrequency, maxFrequency, minDb, maxDb }: ResponseRange,
  { width, height }: { width: number; height: number },
): number[] {
  const octaves = Math.log(maxFrequency / minFrequency)
  const points: number[] = []
  for (let x = 0; x < width; x++) {
    const gain = 20 * Math.log10(magnitude(minFrequency * Math.exp((x * octaves) / width)))
    const y = ((maxDb - gain) * height) / (maxDb - minDb)
    points.push(x, y === -Infinity ? -beyond : Number.isFinite(y) ? y : height + beyond)
  }
  return points
}

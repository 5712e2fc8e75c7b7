const mebibyte = 2 ** 20
const gibibyte = 2 ** 30

/** From which budget on it goes by which steps; the largest first. */
const steps = [
  { start: 100 * gibibyte, step: 10 * gibibyte },
  { start: 25 * gibibyte, step: 5 * gibibyte },
  { start: 10 * gibibyte, step: gibibyte },
  { start: gibibyte, step: 512 * mebibyte },
  { start: 0, step: 500 * mebibyte },
]

/** The budget that a place of the slider stands for, in bytes. At its end, that is all the space that there is. */
export function roundedStorageSize(size: number, total: number | undefined): number {
  if (total !== undefined && Math.abs(total - size) <= total * 1e-10) return Math.round(total)
  const near = steps.find(({ start, step }) => start - step / 2 <= Math.max(size, 0))!
  const value = Math.max(size, near.start)
  const { step } = steps.find(({ start }) => start <= Math.max(value, 0))!
  return Math.trunc(value / step) * step
}

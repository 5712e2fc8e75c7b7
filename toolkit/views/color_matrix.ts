/** Rows for red, green, blue and alpha: what each takes of these four, and what is added to it, all from 0 to 1. */
export type ColorMatrix = readonly [Row, Row, Row, Row]
type Row = readonly [red: number, green: number, blue: number, alpha: number, more: number]

/** For the `filter` of a style: the view and all in it are seen in other colours. */
export function colorMatrixFilter(matrix: ColorMatrix): string {
  const values = matrix.flat().join(' ')
  const filter = `<filter id="f" color-interpolation-filters="sRGB"><feColorMatrix values="${values}"/></filter>`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg">${filter}</svg>`
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}#f")`
}

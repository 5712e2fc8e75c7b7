/** Whole numbers below a limit: the same ones for the same evening. */
export function chanceOf(evening: number): (limit: number) => number {
  let state = evening + 1
  return limit => {
    state = (state * 48_271) % 2_147_483_647
    return state % limit
  }
}

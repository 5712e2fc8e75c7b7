/** A copy that has these values where the record has none. */
export function filledIn<R extends object, D extends { readonly [K in keyof R]?: NonNullable<R[K]> }>(
  record: R,
  defaults: D,
): Omit<R, keyof D> & { [K in keyof D & keyof R]-?: NonNullable<R[K]> } {
  const given = Object.entries(record).filter(([, value]) => value !== undefined)
  return { ...defaults, ...Object.fromEntries(given) } as never
}

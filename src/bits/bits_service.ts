/** The maker's service that gives the remotely set values. */
export interface BitsServiceProxy {
  /**
   * The values of all names that begin with one of the prefixes; `null` unsets one. Floating-point numbers come as
   * `Double`: read the answer with `parseTypedJson`.
   */
  fetchBits(
    prefixes: ReadonlySet<string>,
    body: Record<string, unknown>,
    authToken: string | undefined,
  ): Promise<Record<string, unknown>>
}

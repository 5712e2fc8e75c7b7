/** The server that the user chose. */
export interface ServerBinding {
  readonly coreId: string
  readonly name: string
  /** The preferred one first. */
  readonly connectivityEndpoints: readonly string[]
  readonly profileId: string | undefined
  /** The server's entry in the cloud's answer, or what is stored of it, as JSON. */
  readonly record: string | undefined
}

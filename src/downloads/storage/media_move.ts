/** How far the downloaded music has come on its way to another place. */
export interface MediaMove {
  /** Of the new place. */
  readonly name: string
  /** In bytes. */
  readonly done: number
  readonly total: number
  readonly stop: () => void
}

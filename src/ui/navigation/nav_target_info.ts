/** What a page that is opened by name is given. */
export class NavTargetInfo {
  /** Of the album, the artist …; empty where the page needs none. */
  readonly itemId: string
  readonly extraData: unknown

  constructor(itemId = '', extraData?: unknown) {
    this.itemId = itemId
    this.extraData = extraData
  }
}

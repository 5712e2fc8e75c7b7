/** Reads the maker's database of headphone presets. It can't be read yet. */
export class TarnOpenHeadphonesDatabaseManager {
  /** Milliseconds for which a database that was read is kept. */
  readonly cacheLifetime: number

  constructor({ cacheLifetime }: { cacheLifetime: number }) {
    this.cacheLifetime = cacheLifetime
  }
}

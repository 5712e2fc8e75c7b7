/** What phones were given that nobody else may read. Tests look for it where it must not be. */
export class Secrets {
  readonly all = new Set<string>()

  /** Gives the text itself. */
  note(text: string): string {
    this.all.add(text)
    return text
  }
}

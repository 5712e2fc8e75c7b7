/** Has the library described in other languages when the user chooses them. It doesn't listen yet. */
export class LocalizationLanguageChangeManager {
  readonly core: object

  constructor(core: object) {
    this.core = core
  }

  dispose(): void {}
}

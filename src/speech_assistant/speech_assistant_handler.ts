/** Answers what people ask the phone's assistant for. It can't do anything yet. */
export class SpeechAssistantHandler {
  readonly core: object

  constructor(core: object) {
    this.core = core
  }

  destroy(): void {}
}

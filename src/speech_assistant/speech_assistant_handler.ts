/** Answers what people ask the phone's assistant for. */
export class SpeechAssistantHandler {
  readonly core: object
  #lastRequestId = 0

  constructor(core: object) {
    this.core = core
  }

  /** For whatever was said, also in the car. */
  nextRequestId(): number {
    return ++this.#lastRequestId
  }

  destroy(): void {}
}

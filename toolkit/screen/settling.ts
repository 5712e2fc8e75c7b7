/** Answers of the phone that will change the layout once more. */
let unsettled = 0
let waiting: (() => void)[] = []

export function settleAfter(answer: Promise<unknown>): void {
  unsettled++
  void answer.then(() => {
    if (--unsettled > 0) return
    const callbacks = waiting
    waiting = []
    for (const callback of callbacks) callback()
  })
}

/** At once, unless the phone is still building views for the room that they have. */
export function whenSettled(callback: () => void): void {
  if (unsettled === 0) callback()
  else waiting.push(callback)
}

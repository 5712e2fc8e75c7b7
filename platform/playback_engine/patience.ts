/** In milliseconds: whoever waits looks so often whether something has changed meanwhile. */
export const second = 1000

/** How long the engine waits, in milliseconds. Whoever wants to hear music is told sooner, by the application. */
export const patience = {
  /** For an answer, or the first of a sound: a server may have to convert it. */
  answer: 60 * second,
  /** The same from one that has answered before, until it is called a second time, over another connection. */
  secondCall: 10 * second,
  /** For more of a sound. Who asks anew while the line only stands still may find that the address has run out. */
  more: 10 * second,
  /**
   * The same from where the server was before it moved, since the phone may have left that network: of a sound that goes
   * on from any place, and of one that would begin anew.
   */
  moreOnOldWay: { ofPart: second, ofWhole: 4 * second },
  /** While there is no way to a server, and while others answer for one that is away. */
  tunnel: 600 * second,
  outage: 60 * second,
  /** From one try to the next, and of a station that has been away for longer than any tunnel. */
  retry: second,
  lateRetry: 30 * second,
}

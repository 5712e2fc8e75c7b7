/** To be called within a frame: what is to happen once that has been painted. */
export function afterPainting(action: () => void): void {
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = () => {
    // Safari keeps all that is left open: gigabytes, after minutes of music.
    port1.close()
    action()
  }
  port2.postMessage(undefined)
}

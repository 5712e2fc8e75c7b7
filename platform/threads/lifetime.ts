let holders = 0
let handle: NodeJS.Timeout | undefined

/** Keeps this thread from ending for want of work, until the function it gives is called. */
export function holdThread(): () => void {
  let held = true
  if (holders++ === 0) handle = setInterval(() => {}, 2 ** 30)
  return () => {
    if (!held) return
    held = false
    if (--holders === 0) clearInterval(handle)
  }
}

export type FailureSink = (error: unknown, what: string) => void

const toConsole: FailureSink = (error, what) => console.error(`${what} failed:`, error)
let sink = toConsole

/** Where failures go that nobody waits for. Logging takes this over once it runs. */
export function setFailureSink(next: FailureSink | undefined): void {
  sink = next ?? toConsole
}

/** Logs a failure that must not end what is going on. `what` names the work, for a reader of the log. */
export function reportFailure(error: unknown, what: string): void {
  try {
    sink(error, what)
  } catch (sinkError) {
    toConsole(error, what)
    toConsole(sinkError, 'The failure sink')
  }
}

/** Marks a promise that nobody awaits, on purpose; its failure is logged. */
export function unawaited(promise: PromiseLike<unknown>, what: string): void {
  promise.then(undefined, error => reportFailure(error, what))
}

const transient = new Set([
  'GateClosedException',
  'ResponseAbortedException',
  'CloudUnreachableException',
  'ServerUnreachableException',
])
const nameOf = (error: unknown) => (error instanceof Error ? error.name : '')

/** Whether an error comes from asking the server or the cloud, in whatever thread that was done. */
export function isServerRequestError(error: unknown): boolean {
  const name = nameOf(error)
  return transient.has(name) || name === 'HttpError' || name === 'ServerAnswerException'
}

/** Whether asking again can't help. */
export function isPermanent(error: unknown): boolean {
  if (nameOf(error) === 'ServerAnswerException') return (error as { isFinal?: boolean }).isFinal ?? true
  return !transient.has(nameOf(error))
}

/** What to tell whoever starts a server on a port that something else has; none for other failures. */
export function takenPortText(error: unknown, setting: string): string | undefined {
  const { code, port } = error as { code?: string; port?: number }
  if (code !== 'EADDRINUSE') return undefined
  return `Port ${port} is taken by another program, or by this one started twice. Set ${setting} to a free port.`
}

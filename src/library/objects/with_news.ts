/** What newer metadata says, and what it leaves out from before. */
export function withNews<State extends object>(before: Partial<State>, news: State): State {
  const given = Object.entries(news).filter(([, value]) => value !== undefined)
  return { ...before, ...Object.fromEntries(given) } as State
}

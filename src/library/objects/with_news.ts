/** What newer metadata says, and what it leaves out from before. */
export function withNews<State extends object>(state: State, news: State): State {
  const given = Object.entries(news).filter(([, value]) => value !== undefined)
  return { ...state, ...Object.fromEntries(given) }
}

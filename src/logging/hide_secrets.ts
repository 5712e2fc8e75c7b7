const hidden = '<hidden>'

const secrets: readonly (readonly [pattern: RegExp, replacement: string])[] = [
  // What follows an address often lets whoever has it in, as does a name and a password in front of the host.
  [/(\b[a-z][a-z\d+.-]*:\/\/[^\s"'<>?#]*)[?#][^\s"'<>)\]}]+/gi, `$1?${hidden}`],
  [/(:\/\/)[^\s/@"'<>]+@/g, `$1${hidden}@`],
  [/\b(Bearer|Basic)\s+[\w.~+/=-]+/g, `$1 ${hidden}`],
  [/\beyJ[\w-]+\.[\w-]+\.[\w-]*/g, hidden],
  [
    /([\w-]*(?:token|secret|password|passphrase|api[_-]?key|private[_-]?key|signature|authorization|cookie)["']?\s*[:=]\s*)("[^"]*"|'[^']*'|[^\s,;&}\])"']+)/gi,
    `$1${hidden}`,
  ],
]

/** The text without tokens, keys, passwords and signed addresses: for people who look on, and for what is passed on. */
export const hideSecrets = (text: string): string =>
  secrets.reduce((rest, [pattern, replacement]) => rest.replace(pattern, replacement), text)

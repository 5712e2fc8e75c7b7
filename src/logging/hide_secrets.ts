const hidden = '<hidden>'

const name = String.raw`(?<![\w-])[\w-]*?(?:token|secret|password|passphrase|credential|api[_-]?key|private[_-]?key|signature|hmac|authorization|cookie)[\w-]*`
const text = String.raw`"(?:[^"\\\n]|\\.)*"?|'(?:[^'\\\n]|\\.)*'?`
/** JSON that is itself in a text. */
const innerText = String.raw`\\+["'][^"'\\\n]*(?:\\+["'])?`
const value = String.raw`(?:${text}|${innerText}|\[[^\]\n]*\]?|\{[^}\n]*\}?|[^\s,;&}\])"'\\]+)`

const secrets: readonly (readonly [pattern: RegExp, replacement: string])[] = [
  // What follows the path of an address often lets whoever has it in, as does what stands before its host.
  [/(\b[a-z]{2,10}:\/\/[^\s"'<>?#]*)[?#][^\s"'<>)\]}]+/gi, `$1?${hidden}`],
  [/\?[\w.%-]+=[^\s"'<>)\]}]+/g, `?${hidden}`],
  [/(:\/\/)[^\s/"'<>]+@/g, `$1${hidden}@`],
  [/\b(Bearer|Basic)\s+[\w.~+/=-]+/g, `$1 ${hidden}`],
  // JSON in base64, of which tokens are made.
  [/\beyJ[\w+/-]+=*(?:\.[\w-]*)*/g, hidden],
  // These headers have several parts.
  [/((?:authorization|cookie)\s*[:=]\s*).+/gi, `$1${hidden}`],
  [new RegExp(String.raw`(${name}\\*["']?\s*[:=]\s*)${value}`, 'gi'), `$1${hidden}`],
]

/** The text without tokens, keys, passwords and signed addresses: for who looks on, and for what is passed on. */
export const hideSecrets = (text: string): string =>
  secrets.reduce((rest, [pattern, replacement]) => rest.replace(pattern, replacement), text)

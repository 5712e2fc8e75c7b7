/**
 * Takes out of a failure's text what could tell whose network it was: logins in addresses, names of local hosts, IP and
 * MAC addresses.
 */
export function scrubFailureText(text: string): string {
  const scrubbed = cutInput(text)
    .replace(/[^/@ \t\n\r\v\f]+@/g, userInfo => (userInfo.includes(':') ? '<cred>@' : userInfo))
    .replace(/[\w.\-\u0080-\uffff]+/g, host => host.replace(localHost, '<host>'))
    .replace(/[0-9a-f.:%-]+/gi, run => (canHoldAddress(run) ? '<addr>' : run))
  return cut(scrubbed, 300)
}

/** Up to the last suffix of a local network that doesn't go on as a longer word. */
const localHost = /^.+\.(?:local|lan|home\.arpa|home|fritz\.box|localdomain|internal)(?![a-z-])/is

/** Never between the halves of one character. */
function cut(text: string, length: number): string {
  if (text.length <= length) return text
  const lastUnit = text.charCodeAt(length - 1)
  return text.slice(0, lastUnit >= 0xd800 && lastUnit <= 0xdbff ? length - 1 : length)
}

/** The last word of a text that is too long may be half an address, so it goes as a whole. */
function cutInput(text: string): string {
  const longest = 2000
  if (text.length <= longest) return text
  return /^(.*?)[ \t\n\r\v\f]+[^ \t\n\r\v\f]*$/s.exec(cut(text, longest))?.[1] ?? ''
}

const macAddress = /[0-9a-f]{2}(?:-[0-9a-f]{2}){5}|[0-9a-f]{4}\.[0-9a-f]{4}\.[0-9a-f]{4}/i

function canHoldAddress(run: string): boolean {
  const isV4Like = run.split('.').length > 3 && (run.match(/\d+/g)?.length ?? 0) >= 4
  return isV4Like || isV6Like(run) || macAddress.test(run) || (/[0-9a-f]{12}/i.test(run) && /\d/.test(run))
}

/** A time of day such as 12:30:05 is none. */
function isV6Like(run: string): boolean {
  const parts = run.split(':')
  const isTime = parts.length === 3 && parts.every(part => /^\d{1,2}$/.test(part))
  return parts.length > 2 && /[0-9a-f]/i.test(run) && !isTime
}

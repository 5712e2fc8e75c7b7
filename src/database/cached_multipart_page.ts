import * as z from 'zod'
import { type HttpHeaders, ResponseFragment, readHttpHeaders } from '#src/records/response_fragment.ts'
import { entity, fill, type Given, integer, naturalKey, optional, queried, text } from './entity.ts'

/** The store reads long texts many times as fast when they are in ASCII. */
export function inAscii(json: string): string {
  const escapeOf = (char: string) => `\\u${char.charCodeAt(0).toString(16).padStart(4, '0')}`
  const ascii = json.replace(/[\u0080-\uffff]/g, escapeOf)
  // The runtime keeps the text in which a pattern was last found: tens of megabytes, in a thread that then rests.
  ;/^/.test('')
  return ascii
}

/** A page as the server once answered it. The bodies of its long parts may be `LongPagePart`s. */
export class CachedMultipartPage {
  id = 0
  key = ''
  /** In the order in which they came. */
  fragments: ResponseFragment[] = []
  /** Of the whole answer. */
  headers: HttpHeaders | undefined
  /** The generation in which it was stored. */
  rebuildGeneration = 0

  constructor(fields?: Given<CachedMultipartPage, 'key' | 'fragments' | 'rebuildGeneration'>) {
    fill(this, fields)
  }

  get dbFragments(): string {
    return inAscii(JSON.stringify(this.fragments.map(fragment => fragment.toMap())))
  }
  set dbFragments(text: string) {
    this.fragments = z.array(z.unknown()).parse(JSON.parse(text)).map(ResponseFragment.fromMap)
  }

  get dbHeaders(): string | undefined {
    return this.headers && JSON.stringify(this.headers)
  }
  set dbHeaders(text: string | undefined) {
    this.headers = text === undefined ? undefined : readHttpHeaders(JSON.parse(text) ?? {})
  }
}

export const cachedMultipartPageEntity = entity(
  import.meta.url,
  CachedMultipartPage,
  32,
  '837998018360707812',
  [
    integer('id', 1, '1431475880551634039'),
    text('key', 2, '5573398416226342478', naturalKey(43, '421951343827348641')),
    text('dbFragments', 3, '627865665467770902'),
    text('dbHeaders', 4, '8261795085678657138', optional),
    integer('rebuildGeneration', 5, '1494710320019385867', queried),
  ],
)

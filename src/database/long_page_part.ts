import { entity, fill, type Given, integer, naturalKey, queried, text } from './entity.ts'

/** The body of a long part of a stored page. */
export class LongPagePart {
  id = 0
  /** The page's key and the part's type. */
  key = ''
  /** Of the body as it was received. */
  digest = ''
  text = ''

  constructor(fields?: Given<LongPagePart, 'key' | 'digest' | 'text'>) {
    fill(this, fields)
  }
}

export const longPagePartEntity = entity(import.meta.url, LongPagePart, 59, '2958166426959549754', [
  integer('id', 1, '6610850498507048685'),
  text('key', 2, '2964189271188388560', naturalKey(108, '3489867381758274427')),
  text('digest', 3, '5127700164390826418', queried),
  text('text', 4, '1893620447105832966'),
])

import { entity, fill, type Given, integer, naturalKey, optional, text, uniqueKey } from './entity.ts'

/** An image that was fetched in the background and waits to be taken into the image cache. */
export class BackgroundImageCachingRecord {
  id = 0
  url = ''
  /** Its key in the image cache. */
  key = ''
  fileExtension = ''
  eTag: string | undefined
  filePath = ''
  /** Until when it is valid, in UTC. */
  dbValidTill: string | undefined

  constructor(fields?: Given<BackgroundImageCachingRecord, 'url' | 'key' | 'fileExtension' | 'filePath'>) {
    fill(this, fields)
  }

  set validTill(time: Date | undefined) {
    this.dbValidTill = time?.toISOString()
  }
}

export const backgroundImageCachingEntity = entity(
  import.meta.url,
  BackgroundImageCachingRecord,
  52,
  '200968449030020856',
  [
    integer('id', 1, '2916797180680091272'),
    text('url', 2, '3292777323143873896', uniqueKey(88, '6794498497591221550')),
    text('key', 3, '9018612424984174721', naturalKey(89, '8542113620275774800')),
    text('fileExtension', 4, '5113115605142983651'),
    text('eTag', 5, '7799536853181138754', optional),
    text('filePath', 6, '8386257317117738054'),
    text('dbValidTill', 7, '5441274704197464377', optional),
  ],
  { id: 8, uid: '146824909244091095' },
)

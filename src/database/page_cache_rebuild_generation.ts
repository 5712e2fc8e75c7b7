import { assignedId, entity, fill, type Given, integer } from './entity.ts'

/** Cached pages of an earlier generation are out of date. There is one record, always under the id 1. */
export class PageCacheRebuildGeneration {
  id = 0
  generation = 0

  constructor(fields?: Given<PageCacheRebuildGeneration, 'id' | 'generation'>) {
    fill(this, fields)
  }
}

export const pageCacheRebuildGenerationEntity = entity(
  import.meta.url,
  PageCacheRebuildGeneration,
  58,
  '7638970083295032395',
  [integer('id', 1, '1207709153788127842', assignedId), integer('generation', 2, '8765542426909230618')],
)

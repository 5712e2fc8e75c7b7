/*
 * Serves the headphone database, maker logos and line drawings to callers without a session,
 * matching requested names against ids built from the maker list.
 */
import { bytes, missing } from '../../http/answers.ts'
import { openTo } from '../guards.ts'
import { database, productIdOf } from './database.ts'
import { makers } from './makers.ts'
import { lineArtOf, logoOf } from './pictures.ts'

const picture = (png: Uint8Array) => bytes('image/png', png, { 'cache-control': 'max-age=86400' })

export const headphoneRoutes = [
  openTo.anybody.get('/headphones/database_v1.jsonl', () => bytes('application/jsonl', database())),
  openTo.anybody.get('/headphones/logos/:file', async ({ params: { file } }) => {
    const maker = makers.find(({ id }) => `${id}.png` === file)
    const logo = maker && logoOf(maker)
    // Reached both for an unknown maker and for a known one without a logo.
    if (!logo) throw missing('logo')
    return picture(await logo)
  }),
  openTo.anybody.get('/headphones/line_art/:file', async ({ params: { file } }) => {
    for (const maker of makers) {
      for (const [name, shape] of maker.models) {
        const id = productIdOf(maker, name)
        // The drawing is requested after the name matches, so a miss draws nothing.
        if (`${id}.png` === file) return picture(await lineArtOf(id, shape))
      }
    }
    throw missing('drawing')
  }),
]

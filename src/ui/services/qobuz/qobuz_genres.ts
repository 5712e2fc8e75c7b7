import * as z from 'zod'
import { Loggers } from '#src/logging/logging_category.ts'
import { QobuzGenre } from '#src/records/genre_records.ts'

const log = (text: string) => Loggers.landingPages.info(`QobuzLandingPage: Genres: ${text}`)

/** Anything but a list is none. */
function genresOf(data: unknown): QobuzGenre[] {
  if (!data) {
    log('fragment jsonData is null')
    return []
  }
  const { genres } = data as { genres?: unknown }
  if (!Array.isArray(genres)) {
    log(genres ? `"genres" data is not a List: ${typeof genres}` : 'data has no "genres" key')
    return []
  }
  const parsed = z.array(QobuzGenre).parse(genres)
  log(`parsed ${parsed.length} genres`)
  return parsed
}

/** Reads the genres to which a page can be narrowed. The log says what becomes of them, since some were missing. */
export function genresReader(): (data: unknown) => QobuzGenre[] {
  let last: QobuzGenre[] = []
  return data => {
    log(`received fragment, data=${JSON.stringify(data)}`)
    const genres = genresOf(data)
    log(`parsed ${genres.length} items from fragment`)
    if (genres.length > 0) {
      log(genres.map(({ name }) => name).join(', '))
      log(`loaded ${genres.length} availableGenres into page state`)
    } else if (last.length > 0) log('fragment provided empty list; clearing availableGenres')
    last = genres
    return genres
  }
}

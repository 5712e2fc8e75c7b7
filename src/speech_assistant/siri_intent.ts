import * as z from 'zod'
import { orNone } from '#common/json_records.ts'
import { type ChosenItem, resultOfIdentifier } from './chosen_item.ts'

// What the assistant sends: a spoken request, taken apart.

const text = orNone(z.string())
// Whatever else stands there counts as nothing.
const texts = z.array(z.coerce.string()).catch([])
const isTrue = z.boolean().catch(false)
const oneOf = <const Word extends string>(...words: Word[]) => z.enum(words).optional().catch(undefined)

const MediaSearch = z.object({
  mediaName: text,
  mediaType: text,
  artistName: text,
  albumName: text,
  genreNames: texts,
  moodNames: texts,
  releaseDate: z.object({ startDate: text, endDate: text }).partial().optional().catch(undefined),
  /** What is meant by "my music" and "more like this". */
  reference: text.transform(word => (word === 'my' || word === 'currentlyPlaying' ? word : undefined)),
  sortOrder: text,
})
export type MediaSearch = z.infer<typeof MediaSearch>

const MediaItem = z.object({
  identifier: z.string(),
  title: z.string().catch(''),
  artist: z.string().optional().catch(undefined),
})

/** The first item that was offered by this application. */
const mediaItems = z
  .array(z.unknown())
  .catch([])
  .transform((items): ChosenItem | undefined => {
    for (const item of items) {
      const { success, data } = MediaItem.safeParse(item)
      const result = success && resultOfIdentifier(data.identifier)
      if (result) return { result, title: data.title, artist: data.artist }
    }
    return undefined
  })

export const SiriIntent = z.object({
  playShuffled: isTrue,
  playbackQueueLocation: oneOf('next', 'later'),
  playbackRepeatMode: oneOf('one', 'all'),
  resumePlayback: isTrue,
  mediaSearch: orNone(MediaSearch),
  mediaItems,
})
export type SiriIntent = z.infer<typeof SiriIntent>

import { z } from 'zod'
import { type Answer, type Fragment, page } from '../../http/answers.ts'
import type { Album, Artist, Composition, Library, Track } from '../../library/library.ts'
import { objectFragment } from '../metadata.ts'
import type { Playlist } from '../user_data.ts'

/** What every page is asked with, besides its own object. */
export const pageRequest = z.looseObject({
  profileId: z.string(),
  browseSettings: z
    .looseObject({
      localizationContentSources: z.array(z.string()).optional(),
      orderArtistsByLastFirstName: z.boolean().default(false),
      orderComposersByLastFirstName: z.boolean().default(true),
      orderVariousArtistsAlbumsByAlbumTitle: z.boolean().default(true),
    })
    .prefault({}),
})

export type BrowseSettings = z.infer<typeof pageRequest>['browseSettings']

/**
 * A section's name and what it shows. Without a value it is sent all the same, empty: a missing one hides later ones. Bytes
 * are a picture.
 */
export type Section = [name: string, value: unknown]

function namedObjects(value: unknown, found: Set<string>): void {
  if (typeof value === 'string') {
    if (/^\d+:/.test(value)) found.add(value)
  } else if (Array.isArray(value)) for (const item of value) namedObjects(item, found)
  else if (value && typeof value === 'object')
    for (const item of Object.values(value)) namedObjects(item, found)
}

/** Makes a page's answer: given the library, the metadata of the objects that a section names stands ahead of it. */
export function pageAnswer(library: Library | undefined, name: string, sections: Section[]): Answer {
  const sent = new Set<string>()
  const fragments: Fragment[] = []
  for (const [section, value] of sections) {
    if (value instanceof Uint8Array) {
      fragments.push({ type: `image.${name}.${section}`, picture: value })
      continue
    }
    const named = new Set<string>()
    if (library) namedObjects(value, named)
    for (const id of named) {
      if (sent.has(id)) continue
      sent.add(id)
      const object = library && objectFragment(library, id)
      if (object) fragments.push(object)
    }
    fragments.push({ type: `page.${name}.${section}`, json: value })
  }
  return page(fragments)
}

export const notFound = () => page([{ type: 'page.not_found', json: {} }])

/** An empty list is no section at all. */
export const unlessEmpty = <T extends object>(value: T): T | null =>
  Object.values(value).some(list => Array.isArray(list) && list.length > 0) ? value : null

export const albumIds = (albums: Album[]) => albums.map(({ id }) => ({ albumId: id }))
export const artistIds = (artists: Artist[]) => artists.map(({ id }) => ({ artistId: id }))
export const trackIds = (tracks: Track[]) => tracks.map(({ id }) => ({ trackId: id }))
export const compositionIds = (compositions: Composition[]) =>
  compositions.map(({ id }) => ({ compositionId: id }))

export const withReviews = (albums: Album[]) =>
  albums.map(({ id, review }) => ({
    albumId: id,
    review: review ? { text: review, author: 'The Tarn Desk' } : null,
  }))

export const withBiographies = (artists: Artist[]) =>
  artists.map(({ id, about, albumIds: albums, trackIds: tracks }) => ({
    artistId: id,
    biography: { text: about, author: 'The Tarn Desk' },
    albumIds: albums.slice(0, 4),
    touchstones: [],
    trackIds: tracks.slice(0, 4),
  }))

export const genreRecord = (name: string) => ({
  name,
  parentGenre: null,
  localizedName: name,
  imageUri: `api:images/genre/${encodeURIComponent(name)}/__TARN_IMAGE_SIZE__`,
})

/** As lists show it; its tracks come with its own page. */
export const listed = (playlists: Playlist[]) => playlists.map(playlist => ({ ...playlist, items: [] }))

/** What an encyclopedia says: Markdown whose links are ids. */
export interface Article {
  title: string
  about: string
  /** Has a section of its own. */
  related: { heading: string; objects: readonly { id: string; name: string }[] }
}

const markdownOf = ({ title, about, related: { heading, objects } }: Article) => {
  const links = objects.map(({ id, name }) => `[${name}](${id})`)
  // Excerpts leave headings out.
  const section = links.length > 0 ? [`## ${heading}`, `See also ${links.join(', ')}.`] : []
  return [`**${title}**: ${about}`, ...section].join('\n\n')
}

/** One section for each text source that the phone asks for, in its order. */
export function localized(
  section: string,
  request: z.infer<typeof pageRequest>,
  source: string,
  text: string | undefined,
  article: Article,
): Section[] {
  const texts: Record<string, object | undefined> = {
    [`${source}:en`]: text
      ? { language: 'en', source, text, author: 'The Tarn Desk', sourceUrl: null, sourceTitle: null }
      : undefined,
    'wikipedia:en': {
      language: 'en',
      source: 'wikipedia',
      text: markdownOf(article),
      author: null,
      sourceUrl: `https://encyclopedia.example/${encodeURIComponent(article.title)}`,
      sourceTitle: article.title,
    },
  }
  return (request.browseSettings.localizationContentSources ?? []).map(pair => [
    `${section}.${pair}`,
    texts[pair],
  ])
}

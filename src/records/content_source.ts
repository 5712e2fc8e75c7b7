import * as z from 'zod'
import type { ModelObjectType } from './model_object_type.ts'

/** The catalogue that an album, a track or a playlist comes from; `unknown` also for the library's own. */
export const ContentSource = z.enum(['tidal', 'qobuz', 'kkbox', 'nugs', 'unknown'])
export type ContentSource = z.infer<typeof ContentSource>

/** As metadata names them. */
export const contentSourceLabels: Readonly<Record<ContentSource, string>> = {
  tidal: 'TIDAL',
  qobuz: 'Qobuz',
  kkbox: 'KKBOX',
  nugs: 'Nugs',
  unknown: '',
}

/** What metadata says of the library's own content. */
export const localContentSource = 'Local'

export function contentSourceFromName(name: string | undefined): ContentSource {
  const label = name?.toLowerCase()
  return (
    ContentSource.options.find(source => contentSourceLabels[source].toLowerCase() === label) ?? 'unknown'
  )
}

/** Playlists tell it by their type. */
export function contentSourceOf(object: {
  readonly objectType: ModelObjectType
  readonly contentSource?: string | undefined
  readonly type?: string
}): ContentSource {
  if (object.objectType !== 'playlist') return contentSourceFromName(object.contentSource)
  const { type } = object
  return type === 'tidal' || type === 'qobuz' || type === 'kkbox' ? type : 'unknown'
}

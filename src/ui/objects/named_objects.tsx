import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import { subjectOf } from '#src/library/recents/recent_facts.ts'
import { knownTags } from '#src/library/tags/known_tags.ts'
import type { Genre } from '#src/records/genre_records.ts'
import type { Station } from '#src/records/live_radio.ts'
import { isMetadataType, type MetadataType } from '#src/records/metadata.ts'
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { CoreObjectWidget, type CoreObjectWidgetProps } from './core_object_widget.tsx'
import { type ListedThing, type ListedThings, type ObjectRowOptions, rowOf } from './object_kinds.tsx'

/** What a tag, a search or a recent says of a thing. */
export interface NamedObject {
  readonly objectType: ListedObjectType
  readonly objectId: string
  readonly imageUri?: string | undefined
  // All that there is to know, of things that needn't be in the library.
  readonly genre?: Genre | undefined
  readonly station?: Station | undefined
  readonly playlist?: PlaylistData | undefined
}

/** What a recent is about; none for a text that was searched for. */
export function namedBy(recent: Recent): NamedObject | undefined {
  const { objectType, objectId } = subjectOf(recent) ?? {}
  if (!objectType || !objectId || objectType === 'text') return undefined
  return { objectType, objectId, genre: recent.genre, station: recent.station }
}

/** What the phone has at hand, if it has it at all. Anything else must first be read. */
const atHand: {
  readonly [Type in Exclude<ListedObjectType, MetadataType>]: (
    core: Core,
    named: NamedObject,
  ) => ListedThings[Type] | undefined
} = {
  genre: (_, { objectId: name, imageUri, genre }) => genre ?? { name, imageUri },
  tag: ({ tagManager }, { objectId }) => knownTags(tagManager, [objectId])[0],
  playlist: ({ playlistManager }, { objectId, playlist }) =>
    playlist ? playlistManager.getOrCreatePlaylist(playlist) : playlistManager.getPlaylist(objectId),
  station: (_, { station }) => station,
}

export async function findNamed(core: Core, named: NamedObject): Promise<ListedThing | undefined> {
  const { objectType, objectId } = named
  return isMetadataType(objectType)
    ? core.objects.readObject(objectType, objectId)
    : atHand[objectType](core, named)
}

type Waiting = Pick<CoreObjectWidgetProps<MetadataType>, 'fetchOnDemand' | 'loadingBuilder'>

/** For views. None when there is no such thing; what must be read is waited for, and followed. */
export function withNamed(
  core: Core,
  named: NamedObject,
  builder: (thing: ListedThing) => ReactNode,
  waiting?: Waiting,
): ReactNode {
  const { objectType, objectId } = named
  if (isMetadataType(objectType))
    return <CoreObjectWidget {...waiting} type={objectType} objectId={objectId} builder={builder} />
  const thing = atHand[objectType](core, named)
  return thing && builder(thing)
}

export const rowOfNamed = (
  core: Core,
  named: NamedObject,
  options: ObjectRowOptions,
  waiting?: Waiting,
): ReactNode => withNamed(core, named, thing => rowOf(named.objectType, thing, options), waiting)

import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import { type Subject, subjectOf } from '#src/library/recents/recent_facts.ts'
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
  /** Where that is all that there is to know of it, since it needn't be in the library. */
  readonly record?: Subject | undefined
}

/** What a recent is about; none for a text that was searched for. A track comes with its album, which may stand for it. */
export function namedBy(recent: Recent, { prefersAlbum = false } = {}): NamedObject | undefined {
  const { album } = recent
  const { objectType, objectId } = subjectOf(prefersAlbum && album ? { album } : recent) ?? {}
  if (!objectType || !objectId || objectType === 'text') return undefined
  // Of playlists, only those in the library count.
  return { objectType, objectId, record: { ...recent, playlist: undefined } }
}

/** What the phone has at hand, if it has it at all. Anything else must first be read. */
const atHand: {
  readonly [Type in Exclude<ListedObjectType, MetadataType>]: (
    core: Core,
    named: NamedObject,
  ) => ListedThings[Type] | undefined
} = {
  genre: (_, { objectId: name, imageUri, record }) => record?.genre ?? { name, imageUri },
  tag: ({ tagManager }, { objectId }) => tagManager.findTag(objectId),
  playlist: ({ playlistManager }, { objectId, record }) =>
    record?.playlist
      ? playlistManager.getOrCreatePlaylist(record.playlist)
      : playlistManager.getPlaylist(objectId),
  station: (_, { record }) => record?.station,
}

export async function findNamed(core: Core, named: NamedObject): Promise<ListedThing | undefined> {
  const { objectType, objectId } = named
  return isMetadataType(objectType)
    ? core.objects.readObject(objectType, objectId)
    : atHand[objectType](core, named)
}

/** Playlists and tags can be deleted while something still names them. */
export const isDeleted = (thing: ListedThing): boolean => 'isDeleted' in thing && thing.isDeleted

/** Whether there is still what it names; what must first be read counts as there. */
export function isKnown(core: Core, named: NamedObject): boolean {
  const { objectType } = named
  if (isMetadataType(objectType)) return true
  const thing = atHand[objectType](core, named)
  return thing !== undefined && !isDeleted(thing)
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
  return thing && !isDeleted(thing) && builder(thing)
}

export const rowOfNamed = (
  core: Core,
  named: NamedObject,
  options: ObjectRowOptions,
  waiting?: Waiting,
): ReactNode => withNamed(core, named, thing => rowOf(named.objectType, thing, options), waiting)

import { type ReactNode, useEffect, useMemo, useRef } from 'react'
import { di } from '#common/service_locator.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import type { CoreObjects } from '#src/library/objects/core_objects_manager.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { MetadataType } from '#src/records/metadata.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { AwaitedObjects } from './awaited_objects.ts'

const nothing = () => null

interface WatcherProps<T extends MetadataType> {
  type: T
  /** Whether to ask the server for what the phone doesn't know. */
  fetchOnDemand?: boolean
  loadingBuilder?: () => ReactNode
}

export interface CoreObjectsWidgetProps<T extends MetadataType> extends WatcherProps<T> {
  objectIds: readonly string[]
  /** Called again whenever one of the objects changes. */
  builder: (objects: CoreObjects[T][]) => ReactNode
  /** Doesn't wait for those that can't be had: they join the others should they come later. */
  leavesOutMissing?: boolean
  /** Told once for each list of ids. */
  onReceivedObjects?: (objects: CoreObjects[T][]) => void
}

/** For views that know only the ids of what they show: waits until all of it is there. */
export function CoreObjectsWidget<T extends MetadataType>({
  type,
  objectIds,
  builder,
  loadingBuilder = nothing,
  fetchOnDemand = false,
  leavesOutMissing = false,
  onReceivedObjects,
}: CoreObjectsWidgetProps<T>) {
  const core = useCore()
  const awaited = useMemo(
    () => new AwaitedObjects(core, type, leavesOutMissing),
    [core, type, leavesOutMissing],
  )
  useListenable(awaited)
  const objects = awaited.all(objectIds)
  const ids = objectIds.join('\n')
  // biome-ignore lint/correctness/useExhaustiveDependencies: other lists are other texts
  useEffect(() => {
    awaited.follow(objectIds, fetchOnDemand)
    return () => awaited.stop()
  }, [awaited, ids, fetchOnDemand])
  const told = useRef<string>(undefined)
  useEffect(() => {
    if (!objects || told.current === ids) return
    told.current = ids
    onReceivedObjects?.(objects)
  })
  return objects ? builder(objects) : loadingBuilder()
}

export interface CoreObjectWidgetProps<T extends MetadataType> extends WatcherProps<T> {
  objectId: string
  /** Called again whenever the object changes. */
  builder: (object: CoreObjects[T]) => ReactNode
}

/** For a view that knows only the id of what it shows. Another id is another view. */
export function CoreObjectWidget<T extends MetadataType>({
  objectId,
  builder,
  ...props
}: CoreObjectWidgetProps<T>) {
  return (
    <CoreObjectsWidget
      key={objectId}
      objectIds={[objectId]}
      builder={([object]) => builder(object!)}
      {...props}
    />
  )
}

export interface TrackListWidgetProps {
  /** Those of the first rendering count. */
  trackIds: readonly string[]
  builder: (tracks: Track[]) => ReactNode
  loadingBuilder: () => ReactNode
}

/** Asks the server for tracks once, and shows nothing when it doesn't give them. */
export function TrackListWidget({ trackIds, builder, loadingBuilder }: TrackListWidgetProps) {
  const { api } = useCore()
  const load = () => api.getTracks(trackIds, di.get(PreferencesManager).browseSettings)
  const answer = usePromised(load, undefined)
  return (
    <CrossFadeSwitcher rate="fast" passesConstraintsThrough>
      {!answer ? (
        <Step key="loading">{loadingBuilder()}</Step>
      ) : isFailure(answer) ? (
        <Step key="nothing" />
      ) : (
        <Step key="tracks">{builder(answer.data)}</Step>
      )}
    </CrossFadeSwitcher>
  )
}

const Step = ({ children }: { children?: ReactNode }) => children

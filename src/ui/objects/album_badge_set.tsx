import { type ReactNode, useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { unawaited } from '#common/failures.ts'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { bus } from '#src/events/event_bus.ts'
import {
  type AlbumBadgeType,
  albumBadgeTypes,
  type BadgedObject,
  type BadgeFacts,
  badgesIn,
  badgesOf,
} from '#src/library/display/album_badges.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'
import { type AlbumBadgeColors, type AlbumBadgeSetIconSize, AlbumBadgeWrap } from './album_badge_wrap.tsx'
import { useAlbumDownloadStatus } from './downloading/album_download_status.ts'

/** What a part of a page wants of all badges in it, in place of what they have of their own. */
export interface AlbumBadgeSetConfig {
  /** None: no badges at all. */
  includedBadgeTypes?: ReadonlySet<AlbumBadgeType>
  excludedBadgeTypes?: ReadonlySet<AlbumBadgeType>
  colors?: AlbumBadgeColors
}
export const albumBadgeSetConfigKey = inheritedKey<AlbumBadgeSetConfig>('badges')

const onlySources = new Set<AlbumBadgeType>([
  'ExplicitAlbumBadge',
  'QobuzAlbumBadge',
  'TIDALAlbumBadge',
  'KKBOXAlbumBadge',
])

/** What the usual parts of pages want of their badges. Those that all things there would have say nothing. */
export const badgeScopes = {
  anything: {},
  nothing: { includedBadgeTypes: new Set<never>() },
  library: { excludedBadgeTypes: new Set(['LibraryAlbumBadge']) },
  listenLater: { excludedBadgeTypes: new Set(['ListenLater']) },
  playlist: { excludedBadgeTypes: new Set(['iTunesAlbumBadge']) },
  downloads: { includedBadgeTypes: onlySources.union(new Set(['ListenLater', 'FavoriteAlbumBadge'])) },
  /** There is little room while somebody types. */
  instantResults: { excludedBadgeTypes: new Set(albumBadgeTypes).difference(new Set(['NugsBadge'])) },
  recommendations: { includedBadgeTypes: onlySources },
} satisfies Record<string, AlbumBadgeSetConfig>

export const BadgeScope = ({ of, children }: { of: keyof typeof badgeScopes; children: ReactNode }) => (
  <Inherited of={albumBadgeSetConfigKey} value={badgeScopes[of]}>
    {children}
  </Inherited>
)

/** Of the album or playlist whose tracks are below: those that wait for their files show it. */
export const inheritedDownloadStatusKey = inheritedKey<DownloadStatus | undefined>('download status')

export interface BadgeSources extends Pick<BadgeFacts, 'sources' | 'librarySources' | 'filteringByLibrary'> {}

/** The badges that the object has, of those that are wanted here. Only when they change the view is rendered again. */
function useBadges(
  object: BadgedObject,
  included: ReadonlySet<AlbumBadgeType>,
  sources: BadgeSources,
): readonly AlbumBadgeType[] {
  const { favoriteManager, libraryManager, listenLaterManager, downloadManager } = useCore()
  const config = useInherited(albumBadgeSetConfigKey)
  const track = object.objectType === 'track' ? object : undefined
  const download = useAlbumDownloadStatus(object.objectType === 'track' ? undefined : object)
  const ownDownload = useOwnDownload(track)
  const statusAround = useInherited(inheritedDownloadStatusKey)
  const subscribe = useCallback(
    (onChange: () => void) => {
      const followed = [object, listenLaterManager]
      for (const listenable of followed) listenable.addListener(onChange)
      // Objects don't tell that the marks of another profile have been read.
      const marks = [favoriteManager, libraryManager].map(({ changes }) => changes.subscribe(onChange))
      return () => {
        for (const subscription of marks) subscription.unsubscribe()
        for (const listenable of followed) listenable.removeListener(onChange)
      }
    },
    [object, favoriteManager, libraryManager, listenLaterManager],
  )
  const { includedBadgeTypes = included, excludedBadgeTypes } = config ?? {}
  const present = useSyncExternalStore(subscribe, () => {
    const isPartOfIt = track?.state.isDownloadSupported && track.isAvailableForPlayback
    const waits = isPartOfIt ? statusAround : undefined
    const downloadStatus = track ? (ownDownload ? 'completed' : waits) : download?.status
    const containerId = track ? track.state.album.albumId : object.objectId
    const requestedBy =
      ownDownload ??
      (downloadStatus && downloadManager.downloadDataCache.getKeyCachedData(containerId)?.requestContextType)
    const isSmartDownload = requestedBy === 'smart'
    return badgesOf(object, { ...sources, downloadStatus, isSmartDownload })
      .filter(type => includedBadgeTypes.has(type) && !excludedBadgeTypes?.has(type))
      .join(' ')
  })
  return present === '' ? [] : (present.split(' ') as AlbumBadgeType[])
}

/** By whom the track's file was asked for; none unless it is there. */
function useOwnDownload(track: Track | undefined): DownloadableRequestContextType | undefined {
  const { downloadManager } = useCore()
  const [found, setFound] = useState<Track>()
  const [requestedBy, setRequestedBy] = useState<DownloadableRequestContextType>('manual')
  useEffect(() => {
    if (!track) return
    let latest = 0
    const ask = () => {
      const call = ++latest
      const use = (isDownloaded: boolean) => {
        if (call !== latest) return
        setFound(isDownloaded ? track : undefined)
        if (isDownloaded)
          setRequestedBy(downloadManager.requestContextTypeFromTrack(track.objectId) ?? 'manual')
      }
      unawaited(track.isDownloaded.then(use), 'whether a track is on the phone')
    }
    ask()
    bus.addEventHandler('downloadable.items.change', ask)
    return () => {
      latest++
      bus.removeEventHandler('downloadable.items.change', ask)
    }
  }, [track, downloadManager])
  return track && found === track ? requestedBy : undefined
}

export interface AlbumBadgeSetProps extends BadgeSources {
  object: BadgedObject
  includedBadgeTypes: ReadonlySet<AlbumBadgeType>
  iconSize?: AlbumBadgeSetIconSize
  style?: StyleProp
}

/** A line of badges below a row's texts. */
export function AlbumBadgeSet({
  object,
  includedBadgeTypes,
  iconSize = 'row',
  style,
  ...sources
}: AlbumBadgeSetProps) {
  const config = useInherited(albumBadgeSetConfigKey)
  // The letter of what is explicit stands on covers alone.
  const types = useBadges(object, includedBadgeTypes, sources).filter(type => type !== 'ExplicitAlbumBadge')
  const fade = useFadeOf(object, types)
  if (types.length === 0) return null
  return (
    <View {...fade} key={types.join()} style={[fade.style, style]}>
      <AlbumBadgeWrap types={types} iconSize={iconSize} colors={config?.colors} />
    </View>
  )
}

/** Badges that change while they are seen fade in; those of tracks are there at once. */
function useFadeOf({ objectType }: BadgedObject, types: readonly AlbumBadgeType[]) {
  const { duration } = useThemeMotion('slowGeneralCrossFade')
  const initial = useRef(types.join()).current
  const isStill = objectType === 'track' || initial === types.join()
  const motion = isStill ? undefined : { duration, from: { opacity: 0 } }
  return { motion, style: { opacity: 1 } }
}

/** Over a cover: the letter of what is explicit at its top, all others at its foot, or only one of these. */
export type AlbumBadgeSetDisplayRow = 'none' | 'top' | 'bottom' | 'both'

export interface CoverBadgesProps extends BadgeSources {
  object: BadgedObject
  displayRow: Exclude<AlbumBadgeSetDisplayRow, 'none'>
  includedBadgeTypes?: ReadonlySet<AlbumBadgeType>
  /** From the edges of the cover. */
  inset: number
}

export function CoverBadges({
  object,
  displayRow,
  includedBadgeTypes = badgesIn.cover,
  inset,
  ...sources
}: CoverBadgesProps) {
  const config = useInherited(albumBadgeSetConfigKey)
  const types = useBadges(object, includedBadgeTypes, sources)
  const fade = useFadeOf(object, types)
  const look = { iconSize: 'badgeSmall', colors: config?.colors } as const
  const isExplicit = types.includes('ExplicitAlbumBadge') && displayRow !== 'bottom'
  const others = displayRow === 'top' ? [] : types.filter(type => type !== 'ExplicitAlbumBadge')
  const place = { position: 'absolute', start: inset, end: 0 } as const
  return (
    <>
      {isExplicit && (
        <AlbumBadgeWrap {...look} types={['ExplicitAlbumBadge']} style={[place, { top: inset }]} />
      )}
      {others.length > 0 && (
        <View
          {...fade}
          key={others.join()}
          pointerEvents="none"
          style={[fade.style, place, { bottom: inset }]}
        >
          <AlbumBadgeWrap {...look} types={others} showBadgeBackground />
        </View>
      )}
    </>
  )
}

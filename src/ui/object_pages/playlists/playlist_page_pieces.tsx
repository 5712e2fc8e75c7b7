/*
 * Draws the header, summary line, play buttons and wide-screen hero for one playlist. The pages
 * gather what they know in a ShownPlaylist and pass on the fields that each piece needs. Zero
 * counts, an empty list and mostly also an absent playlist are valid input, so the pieces can
 * stand on the page while it is still loading. Two of them work through inherited values: the play
 * buttons read the page state from above, and the download scope hands a status down to its
 * children.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import {
  MultiRunStyledText,
  type StyleRunSpec,
} from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import { contentSourceLabels, contentSourceOf } from '#src/records/content_source.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { SectionPlayStateControls } from '#src/ui/controls/section_play_state_controls.tsx'
import { PlayMenu } from '#src/ui/menus/object_menus.ts'
import { inheritedDownloadStatusKey } from '#src/ui/objects/album_badge_set.tsx'
import { ContentSourceIcon } from '#src/ui/objects/content_source_icon.tsx'
import { useAlbumDownloadStatus } from '#src/ui/objects/downloading/album_download_status.ts'
import { DownloadStatusIndicator } from '#src/ui/objects/downloading/download_status_indicator.tsx'
import { pageStateKey } from '#src/ui/page_states/page_state.ts'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { TabletHero, TabletHeroTitle } from '#src/ui/sections/tablet_pieces.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Inherited, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

// What pages about one playlist are made of, wherever they have its tracks from.

/** What a page knows of the playlist that it shows, as far as it has come. */
export interface ShownPlaylist {
  /** None: there is no such playlist. */
  playlist: Playlist | undefined
  /**
   * 0 while unknown. It can be larger than items.length, since the library page falls back on the
   * stored count when it has no items.
   */
  trackCount: number
  /**
   * 0 while unknown, and then left out of the summary.
   */
  durationSeconds: number
  /** All that there is to play, in its order. */
  items: readonly PlaylistItem[]
}

/**
 * Either number is enough: 3 tracks of unknown length have a summary, 0 and 0 have none. The
 * library page's detail row asks the same question, so its icon and folder don't appear beside an
 * empty summary.
 */
export const hasSummary = ({
  trackCount,
  durationSeconds,
}: Pick<ShownPlaylist, 'trackCount' | 'durationSeconds'>): boolean => durationSeconds > 0 || trackCount > 0

/** Its title comes when the page's large one has been scrolled away. */
export const PlaylistHeaderSliver = ({
  playlist,
  onMore,
}: {
  /**
   * Without a playlist the title is empty and no download indicator is drawn.
   */
  playlist: Playlist | undefined
  /**
   * Left out on wide screens, where the menu button stands beside the play buttons.
   */
  onMore?: (() => void) | undefined
}) => (
  <DetailPageHeaderSliver
    title={playlist?.name ?? ''}
    automationIdPrefix="playlist"
    titleFadeExtent={300}
    onContextMenuPressed={onMore}
    trailing={
      <AnimatedContentSwapper>
        {playlist && <DownloadStatusIndicator key={playlist.objectId} item={playlist} />}
      </AnimatedContentSwapper>
    }
  />
)

/**
 * Shared by the words and the dots between them, so the line has one look.
 */
const look = { textThemeId: textThemeIds.body('bodyText3'), colorId: colorIds.secondaryText }

/** "Playlist · TIDAL · 12 tracks · 50 minutes", as far as it is known and says anything. */
export function PlaylistLengthSummary({
  playlist,
  trackCount,
  durationSeconds,
}: Omit<ShownPlaylist, 'items'>) {
  const s = useS()
  const context = useViewContext()
  // An unknown source drops both the word for playlist and the source's label: with 12 tracks and
  // no length, only the track count remains.
  const source = playlist ? contentSourceOf(playlist) : 'unknown'
  const text = (words: string): StyleRunSpec => ({ ...look, text: words })
  // Each part is a list of runs, because the source needs two, its icon and its label. The dots
  // are put between parts, not between runs, so none falls between icon and label. With all four
  // parts known that makes 1 + 3 + 2 + 2 = 8 runs.
  const parts = [
    source !== 'unknown' && [text(s.playlist)],
    source !== 'unknown' && [
      {
        alignment: 'middle' as const,
        child: (
          <View style={{ marginStart: 1, marginEnd: 2 }}>
            <ContentSourceIcon source={source} size={12} colorId={colorIds.secondaryText} />
          </View>
        ),
      },
      text(contentSourceLabels[source]),
    ],
    trackCount > 0 && [text(s.xTracks(trackCount))],
    durationSeconds > 0 && [
      text(DurationDisplayFormatter.ofSeconds(durationSeconds).longSimpleDurationDisplayString(context)),
    ],
  ].filter(part => part !== false)
  // Tested apart from the parts, because a known source already fills two of them. Without this, a
  // playlist with no count and no length would show just its source.
  const isShown = hasSummary({ trackCount, durationSeconds })
  // The key joins source, count and length, so a change in one of them, such as from 3 to 2
  // tracks, mounts a new line for the swapper instead of altering the old one.
  return (
    <AnimatedContentSwapper style={{ flexShrink: 1 }}>
      {isShown && (
        <View key={[source, trackCount, durationSeconds].join()}>
          <MultiRunStyledText
            styleRunSpecs={parts.flatMap((part, index) => (index > 0 ? [text(' · '), ...part] : part))}
            maxTextLines={1}
            overflowType="ellipsis"
            automationId="playlist_summary"
          />
        </View>
      )}
    </AnimatedContentSwapper>
  )
}

/** Plays all of it, as long as there is something and the page could load. */
export function PlaylistPlayStateControls({
  playlist,
  trackCount,
  items,
}: Omit<ShownPlaylist, 'durationSeconds'>) {
  const s = useS()
  const context = useViewContext()
  const pageState = useInherited(pageStateKey)
  // A failed load has to render this again, since the buttons are disabled by loadFailed and not
  // by the props alone.
  useListenable(pageState)
  // Hands over the track ids and the items in the same order. The list may be empty although the
  // buttons are enabled, because they go by trackCount. The promise isn't awaited, so the tap
  // handler returns at once; without a playlist nothing happens.
  const play = (action: PlayAction) => {
    const trackIds = items.map(({ trackId }) => trackId)
    if (playlist) unawaited(playlist.playAll(action, trackIds, items), 'playing of a playlist')
  }
  // Spreading false adds no props, so an editorial playlist gets neither the automation ids nor
  // the menu on a long press.
  return (
    <View ref={context.ref}>
      <SectionPlayStateControls
        showShuffleButton
        playLabel={s.playNow}
        {...(playlist?.type !== 'tarnEditorial' && {
          playAutomationId: 'playlist_play',
          shuffleAutomationId: 'playlist_shuffle',
          onPlayLongPress: () => PlayMenu.show(context, playlist),
        })}
        isEnabled={trackCount > 0 && !pageState?.loadFailed}
        onPlay={() => play('playNow')}
        onShuffle={() => play('shuffle')}
      />
    </View>
  )
}

/** The tracks below that wait for their files show how its download stands. */
export function PlaylistDownloadScope({
  playlist,
  children,
}: {
  playlist: Playlist | undefined
  children: ReactNode
}) {
  // With no download the scope stays and passes down undefined. Taking it away instead would
  // change the tree and make React mount the children anew.
  const download = useAlbumDownloadStatus(playlist)
  return (
    <Inherited of={inheritedDownloadStatusKey} value={download?.status}>
      {children}
    </Inherited>
  )
}

// — On wide screens —

export const PlaylistTabletHero = ({
  cover,
  name,
  details,
  controls,
}: {
  /** Fills a square of 200. */
  cover: ReactNode
  name: string
  /**
   * Stands above the name, the controls below it.
   */
  details: ReactNode
  controls: ReactNode
}) => (
  <TabletHero image={cover} imageSize={200}>
    {details}
    <TabletHeroTitle headingType="heading2">{name}</TabletHeroTitle>
    {controls}
  </TabletHero>
)

export interface PlaylistTabletControlsProps {
  /** The buttons that play it. */
  children: ReactNode
  /** Without it the menu button is disabled. */
  onMore: ((context: ViewContext) => void) | undefined
}

/**
 * The menu button keeps its place even without onMore; it is disabled, not removed.
 */
export const PlaylistTabletControls = ({ children, onMore }: PlaylistTabletControlsProps) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
    {children}
    <PlaylistTabletMoreButton onMore={onMore} />
  </View>
)

/**
 * A component of its own, so that it has its own view context, tied to the view around the button.
 * onMore gets that context and can open a menu from there; a callback without parameters, like the
 * library page's, just ignores it.
 */
function PlaylistTabletMoreButton({ onMore }: Pick<PlaylistTabletControlsProps, 'onMore'>) {
  const s = useS()
  const context = useViewContext()
  return (
    <View ref={context.ref}>
      <PrimaryOutlinedIconButton
        sizeCategory="large"
        enabledState={onMore ? 'enabled' : 'disabled'}
        automationId="playlist_more"
        accessibilityLabel={s.more}
        onTap={() => onMore?.(context)}
      >
        <Icon name="more" />
      </PrimaryOutlinedIconButton>
    </View>
  )
}

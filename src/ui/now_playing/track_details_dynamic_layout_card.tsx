/*
 * Lays out the playing track as a column or as a row, and lets that one choice steer text sizes,
 * alignment and how a long title is handled. The choice comes from the caller's wishes and the
 * lyrics preference, and is passed back to the caller's artwork functions so that they match.
 * Track state, preference and queue are each listened to, since any of them can change while the
 * card stands.
 */
import type { ReactNode } from 'react'
import { di } from '#common/service_locator.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { PrimaryPopUpActionButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, HeadingText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { localizedDate } from '#src/library/display/localized_date.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { shownDate } from '#src/records/performance_date.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Marquee } from '#toolkit/views/marquee.ts'
import { MultiPartCompositionTrackSelectionDrawer } from './multi_part_composition_drawer.tsx'
import { nowPlayingArtistRuns } from './now_playing_artist_runs.ts'

export interface TrackDetailsDynamicLayoutCardProps {
  track: Track
  /** Its entry in the play queue. */
  item?: TransportItem | undefined
  /** Side by side only while lyrics are shown. */
  preferredAxis: 'vertical' | 'horizontal'
  /** There is no room for anything but side by side. */
  isLow?: boolean
  /**
   * Called during rendering with the layout actually chosen, which may differ from
   * `preferredAxis`.
   */
  artwork: (isVertical: boolean) => ReactNode
  /** Below the artwork. */
  artworkBottomSpace: (isVertical: boolean) => number
}

/** The playing track: its artwork, and below or beside that its title and artists. */
export function TrackDetailsDynamicLayoutCard({
  track,
  item,
  preferredAxis,
  isLow = false,
  artwork,
  artworkBottomSpace,
}: TrackDetailsDynamicLayoutCardProps) {
  const context = useViewContext()
  const { nowPlayingPanePreferences } = di.get(PreferencesManager)
  const { isWideScreen } = useAppUiConfiguration()
  // Without this the card would keep its old layout when lyrics are switched on or off, as reading
  // the preference alone doesn't redraw it.
  useListenable(nowPlayingPanePreferences)
  // `isLow` outweighs the rest and gives a row. Otherwise 'horizontal' holds only while lyrics are
  // enabled: with them off the card goes back to a column, and 'vertical' is a column either way.
  const isVertical =
    !isLow && (preferredAxis === 'vertical' || !nowPlayingPanePreferences.lyricsDisplayEnabled)
  const { title, ...state } = useStateOf(track)
  // Absent for albums without show data, in which case the date line is left out below.
  const date = state.album.showData?.performanceDate
  // The main text is smaller side by side, whereas the theme for overflow and fallback is the same
  // in both layouts.
  const runs = nowPlayingArtistRuns(
    context,
    { title, ...state },
    {
      textThemeId: textThemeIds.body(isVertical ? 'bodyText1' : 'bodyText2'),
      overflowAndFallbackTextThemeId: textThemeIds.body('bodyText1'),
    },
  )
  // The title is keyed by its text and the artists by the track's id. Going to another track of
  // the same name therefore leaves the title standing, while the artists still cross-fade. The
  // part selector needs both a column and a queue entry, so it never shows side by side.
  return (
    <View
      ref={context.ref}
      style={{
        flexDirection: isVertical ? 'column' : 'row',
        alignItems: 'center',
        justifyContent: 'center',
        flexGrow: isVertical ? 1 : 0,
      }}
    >
      <View
        style={[
          { alignItems: 'center', justifyContent: 'center', marginBottom: artworkBottomSpace(isVertical) },
          isVertical && { flexGrow: isWideScreen ? 1 : 0, flexShrink: 1, alignSelf: 'stretch' },
        ]}
      >
        {artwork(isVertical)}
      </View>
      <View style={isVertical ? { alignSelf: 'stretch', alignItems: 'center' } : { flex: 1 }}>
        {isVertical && item && <PartSelector item={item} />}
        {date && <BodyText bodyTextType="bodyText2">{localizedDate(shownDate(date), 'yMMMd')}</BodyText>}
        <View testID="nowplaying_title" style={isVertical ? { alignSelf: 'stretch' } : { paddingStart: 8 }}>
          <CrossFadeSwitcher rate="fast" alignment="centerStart" passesConstraintsThrough={isVertical}>
            <Title key={title} title={title} isVertical={isVertical} />
          </CrossFadeSwitcher>
        </View>
        <View testID="nowplaying_artist" style={{ paddingHorizontal: 8, paddingBottom: 7, maxWidth: '100%' }}>
          <CrossFadeSwitcher rate="slow" alignment={isVertical ? 'center' : 'centerStart'}>
            <MultiRunStyledText
              key={track.id}
              styleRunSpecs={runs}
              alignment={isVertical ? 'center' : undefined}
              maxTextLines={isVertical ? undefined : 2}
              overflowType="ellipsis"
            />
          </CrossFadeSwitcher>
        </View>
      </View>
    </View>
  )
}

/**
 * Mounted anew for another title because of its key, which also starts the marquee from the
 * beginning.
 */
function Title({ title, isVertical }: { title: string; isVertical: boolean }) {
  const text = (
    <HeadingText headingType={isVertical ? 'heading2' : 'heading4'} wrapText={false} overflowType="ellipsis">
      {title}
    </HeadingText>
  )
  // Beside the artwork a title that is too long is cut with an ellipsis; in a column it scrolls
  // instead.
  if (!isVertical) return text
  return (
    <Marquee speed={50} gap={40} delay={3000} rest={3000} fadeStart={16} fadeEnd={16}>
      {text}
    </Marquee>
  )
}

/** Of a work whose parts stand in the play queue as one entry: which of them plays, or will. */
function PartSelector({ item }: { item: TransportItem }) {
  const context = useViewContext()
  const s = useS()
  // The current part is read from `item` while rendering, and it can change although `item`
  // remains the same object. The props alone would thus not show that a redraw is due, so the
  // queue is listened to for another playing entry and for moves to the next.
  usePlayQueueListener({
    changeMask: ['currentlyPlaying'],
    onPlayQueueChange: () => true,
    onNext: () => true,
  })
  // The switcher stays mounted even for an entry with a single track, so the button can fade in
  // and out. Its key is constant, so going from part to part changes the label in place without a
  // fade. The index counts from 0: index 1 of 4 tracks reads as part 2 of 4.
  return (
    <View ref={context.ref}>
      <CrossFadeSwitcher rate="slow">
        {item.tracks.length > 1 && (
          <View key="parts" style={{ paddingStart: 8, paddingBottom: 7 }}>
            <PrimaryPopUpActionButton
              title={s.partXOfY(item.currentTrackIndex + 1, item.tracks.length)}
              onTap={() => MultiPartCompositionTrackSelectionDrawer.show(context, item)}
            />
          </View>
        )}
      </CrossFadeSwitcher>
    </View>
  )
}

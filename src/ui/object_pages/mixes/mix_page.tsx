/*
 * Shows a mix made by the server: a head with picture, title, length and play buttons, then its
 * tracks. Content follows the MixDetailPageState and passes its mix and track ids down, to a
 * centred head on phones or one laid over the picture on tablets. The two come separately, so a
 * view can have the mix without the ids. The views hold ids, not tracks: the length line and the
 * rows look them up to draw, and PlayControls reads them when tapped.
 */
import { Fragment, type ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryOutlinedIconButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { MixTabletHeaderShade } from '#src/design_system/controls/mix_tablet_header_shade.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  BodyTextPlaceholder,
  SerifHeadingTextPlaceholder,
} from '#src/design_system/controls/texts/text_placeholders.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import { mixFeaturing, mixTitle } from '#src/library/display/mix_texts.ts'
import { PlayableMix } from '#src/library/objects/playable_mix.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { useAppBackgroundColor } from '#src/ui/backgrounds/app_background_color.tsx'
import { SectionPlayStateControls } from '#src/ui/controls/section_play_state_controls.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { UpToStatusBar } from '#src/ui/layout/page_margin.tsx'
import { DailyMixMenu, PlayMenu } from '#src/ui/menus/object_menus.ts'
import type { MixDetailsAuxInfo } from '#src/ui/navigation/page_data.ts'
import { missingObjectError } from '#src/ui/object_pages/object_page.tsx'
import { CoreObjectsWidget } from '#src/ui/objects/core_object_widget.tsx'
import { MixTileImage } from '#src/ui/objects/discoveries/mix_views.tsx'
import { PlaylistTrackDetails } from '#src/ui/objects/playlists/playlist_track_details.tsx'
import { readAll } from '#src/ui/page_states/read_all.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { CentredPageTitle } from '#src/ui/pages/headers/centred_page_title.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { usePageScroller } from '#src/ui/pages/page_scroller.ts'
import { useAnswerOf, useListenable } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { OpensOutside } from '#toolkit/views/carried.tsx'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { fill } from '#toolkit/views/style.ts'
import { MixDetailPageState } from './mix_page_state.ts'

export interface MixDetailPageProps {
  mixId: string
  /** What whoever opens the page knows of it. */
  info: MixDetailsAuxInfo
}

/** A mix that the server has made for the listener. */
export const MixDetailPage = ({ mixId, info }: MixDetailPageProps) => (
  <BasePage pageLabel="Mix" createPageState={core => new MixDetailPageState(core, mixId)}>
    {state => <Content state={state} title={info.title} />}
  </BasePage>
)

interface MixProps {
  /** None until the page has loaded. */
  mix: Mix | undefined
  /**
   * In the order of the mix, and empty until they come. It may name tracks that can't be had, so
   * it can be longer than the list of rows.
   */
  trackIds: readonly string[]
}

function Content({ state, title }: { state: MixDetailPageState; title: string | undefined }) {
  // The mix and the ids are read from the state on each draw; this is what brings a new draw when
  // they change.
  useListenable(state)
  const { isWideScreen } = useAppUiConfiguration()
  const { mix, trackIds } = state
  // A Fragment adds nothing on phones. As the outermost component differs between the layouts,
  // going from one to the other mounts the content anew.
  const Frame = isWideScreen ? UpToStatusBar : Fragment
  return (
    <Frame>
      <StandardScrollViewPageBody
        loadingError={() => missingObjectError('mix', state)}
        header={
          isWideScreen ? (
            <TabletBar title={title} />
          ) : (
            <PhoneBar title={title} mix={mix} trackIds={trackIds} />
          )
        }
      >
        {isWideScreen ? (
          <TabletHead mix={mix} trackIds={trackIds} />
        ) : (
          <PhoneHead mix={mix} trackIds={trackIds} />
        )}
        <Tracks trackIds={trackIds} />
      </StandardScrollViewPageBody>
    </Frame>
  )
}

// — What both layouts have —

const titleOf = (s: S, title: string | undefined) => s.mixMixTitle(title ?? '')

/**
 * The buttons of both layouts. They are enabled once there is a mix with at least one id, which
 * doesn't promise that a track can be read: the player may be handed an empty list.
 */
function PlayControls({ mix, trackIds }: MixProps) {
  const context = useViewContext()
  const s = useS()
  const core = useCore()
  // Reads the tracks at the moment of use, so drawing the buttons doesn't have to wait for them.
  // use gets the mix as known, past the check for undefined, and the tracks that could be read.
  // Playing, shuffling and the menu of a long press go through here.
  const withTracks = (use: (known: Mix, tracks: readonly Track[]) => void) => {
    const act = async () => {
      if (mix) use(mix, await readAll(trackIds, id => core.objects.readObject('track', id)))
    }
    // The handlers return nothing to wait on, so a failed read would have nobody to catch it;
    // unawaited takes the promise along with words for what was being done.
    unawaited(act(), 'playing of a mix')
  }
  // The action is passed on as it is; the track list is the same for 'playNow' and 'shuffle'.
  const play = (action: PlayAction) =>
    withTracks((known, tracks) => new PlayableMix(core, known).play(action, tracks))
  return (
    <SectionPlayStateControls
      showShuffleButton
      playLabel={s.playNow}
      playAutomationId="mix_play"
      shuffleAutomationId="mix_shuffle"
      isEnabled={mix !== undefined && trackIds.length > 0}
      onPlay={() => play('playNow')}
      onPlayLongPress={() => withTracks((known, tracks) => PlayMenu.show(context, known, tracks))}
      onShuffle={() => play('shuffle')}
    />
  )
}

interface LengthLineProps extends Pick<MixProps, 'trackIds'> {
  /** Says nothing when none of the tracks is known. */
  needsTracks?: boolean
  /**
   * Stands in while the tracks are being looked up. The tablet head gives none, so nothing is
   * drawn there in the meantime.
   */
  loading?: ReactNode
}

/** "25 tracks | 1hr 32min": the tracks that are known count for how long it is. */
function LengthLine({ trackIds, needsTracks = false, loading }: LengthLineProps) {
  const s = useS()
  const context = useViewContext()
  // The builder gets the tracks without the missing ones, while trackIds keeps them. The count is
  // taken from the ids and the length from the tracks.
  return (
    <CoreObjectsWidget
      type="track"
      objectIds={trackIds}
      fetchOnDemand
      leavesOutMissing
      loadingBuilder={() => loading}
      builder={tracks => {
        // With ids but no known track the line would give a count and no true length. Phones ask
        // for it to be dropped; tablets leave needsTracks at false and keep the count.
        if (needsTracks && tracks.length === 0) return null
        // A track whose length isn't known adds 0. Two tracks of 240 seconds and one without a
        // length make 480.
        const seconds = tracks.reduce((sum, { state }) => sum + (state.lengthSeconds ?? 0), 0)
        const length = DurationDisplayFormatter.ofSeconds(seconds).shortDurationPhrase(context)
        // filter(Boolean) drops an empty phrase together with its bar: with no text for the
        // length, three ids give "3 tracks", not "3 tracks | ".
        return (
          <BodyText
            bodyTextType="bodyText3"
            maxTextLines={1}
            overflowType="ellipsis"
            automationId="mix_length"
          >
            {[s.xTracks(trackIds.length), length].filter(Boolean).join(' | ')}
          </BodyText>
        )
      }}
    />
  )
}

const Tracks = ({ trackIds }: Pick<MixProps, 'trackIds'>) => {
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  // With no ids there is no list at all. The hook above has run by then, so the hooks don't change
  // when the ids come.
  if (trackIds.length === 0) return null
  // On wide screens 36 of the page margin is left to the rows: a margin of 48 pads by 12. A margin
  // under 36 would come out negative, so it stops at 0.
  return (
    // The rows have margins of their own.
    <View style={isWideScreen && { paddingHorizontal: Math.max(0, pageMargin - 36) }}>
      <CoreObjectsWidget
        type="track"
        objectIds={trackIds}
        fetchOnDemand
        leavesOutMissing
        builder={tracks => (
          <LazyList
            count={tracks.length}
            estimatedRowExtent={88}
            render={index => {
              // The list asks for indexes below count, which is the length of this same array, so
              // there is a track at each of them.
              const track = tracks[index]!
              // itemsFromHere gives this row and those after it: at index 2 of 5 known tracks,
              // three items. It is a function, so the slice is made when asked for and not for
              // each row drawn. Since index counts the known tracks, a missing one can't shift
              // where playing starts.
              return (
                <PlaylistTrackDetails
                  key={track.id}
                  track={track}
                  layout="DailyMix"
                  highlightColorId={colorIds.transparent}
                  itemsFromHere={() =>
                    tracks.slice(index).map(({ id }) => ({ trackId: id, playlistItemId: undefined }))
                  }
                />
              )
            }}
          />
        )}
      />
    </View>
  )
}

/** Has no picture. */
const unknownMix: Mix = {
  mixId: '',
  descriptionType: '',
  artistMixDescription: undefined,
  genreMixDescription: undefined,
}

// — On phones —

function PhoneBar({ title, mix, trackIds }: MixProps & { title: string | undefined }) {
  const context = useViewContext()
  // The title comes from whoever opened the page, so the bar has it before the mix is loaded;
  // without one the phrase is made with an empty name. The menu button is there from the start,
  // but a tap does nothing until there is a mix.
  return (
    <DetailPageHeaderSliver
      title={titleOf(useS(), title)}
      automationIdPrefix="mix"
      titleFadeExtent={200}
      onContextMenuPressed={() => mix && DailyMixMenu.show(context, mix, { trackIds })}
    />
  )
}

/**
 * Shared by the placeholders of the phone head. Their length differs from one to the next and is
 * given where they are used.
 */
const bar = { colorId: colorIds.initialsFill, alignment: 'center' } as const

function PhoneHead({ mix, trackIds }: MixProps) {
  const s = useS()
  // The picture takes five sevenths of the width but at least 288. A width of 390 gives 279, so
  // 288 is used; 430 gives 307. With no window the width counts as 0 and the result is 288 again.
  // A low screen gets 180 whatever its width.
  const { width = 0 } = useWindow() ?? {}
  const { isLowScreen } = useAppUiConfiguration()
  // On a phone held sideways there would be nothing but the picture.
  const size = isLowScreen ? 180 : Math.round(Math.max((5 / 7) * width, 288))
  // Used as a key: when it goes from 'loading' to 'known' the swapper gets a new child to change
  // to. Later changes to a known mix keep the key, so the text is updated in place.
  const step = mix ? 'known' : 'loading'
  // The length line's key has the number of ids in it as well, because they can come after the
  // mix: 'known 0' becoming 'known 3' fades the line in. A new list of the same length keeps the
  // key and doesn't fade. A known mix without ids leaves the place empty, where an unknown one
  // shows the placeholder.
  return (
    <UiLogPoint sectionName="Header">
      <View style={{ alignItems: 'center', paddingHorizontal: 16, paddingBottom: 24, gap: 8 }}>
        <View style={{ borderRadius: 8, overflow: 'hidden', marginBottom: 8 }}>
          <MixTileImage mix={mix ?? unknownMix} size={size} />
        </View>
        <AnimatedContentSwapper alignment="fill" style={{ width: '100%' }}>
          <View key={step}>
            {mix ? (
              <CentredPageTitle maxTextLines={2} automationId="mix_heading">
                {titleOf(s, mixTitle(mix))}
              </CentredPageTitle>
            ) : (
              <InitialPlaceholderReveal>
                <SerifHeadingTextPlaceholder {...bar} headingType="heading3" length={200} />
              </InitialPlaceholderReveal>
            )}
          </View>
        </AnimatedContentSwapper>
        <AnimatedContentSwapper alignment="fill" style={{ width: '100%' }}>
          <View key={step}>
            {mix ? (
              <BodyText
                bodyTextType="bodyText2"
                alignment="center"
                maxTextLines={3}
                overflowType="ellipsis"
                automationId="mix_featuring"
              >
                {mixFeaturing(mix, s)}
              </BodyText>
            ) : (
              <InitialPlaceholderReveal>
                <BodyTextPlaceholder {...bar} bodyTextType="bodyText2" length={240} />
              </InitialPlaceholderReveal>
            )}
          </View>
        </AnimatedContentSwapper>
        <CrossFadeSwitcher rate="slow">
          <View key={`${step} ${trackIds.length}`}>
            {mix
              ? trackIds.length > 0 && (
                  <LengthLine trackIds={trackIds} needsTracks loading={lengthPlaceholder} />
                )
              : lengthPlaceholder}
          </View>
        </CrossFadeSwitcher>
        <View style={{ marginTop: 16 }}>
          <PlayControls mix={mix} trackIds={trackIds} />
        </View>
      </View>
    </UiLogPoint>
  )
}

/**
 * Spreads bar while the module loads, so bar has to stand above it. PhoneHead can stand above
 * this, as it reads the constant when it draws. It is shown both before the mix is known and while
 * its tracks are looked up.
 */
const lengthPlaceholder = (
  <InitialPlaceholderReveal>
    <BodyTextPlaceholder {...bar} bodyTextType="bodyText3" length={120} />
  </InitialPlaceholderReveal>
)

// — On tablets: over the picture, which goes up to the top of the page —

const barHeight = 64

/**
 * Shared by the bar and the head, which must agree on the height, or the bar would change its look
 * too early or too late.
 */
const useHeadHeight = (): number => {
  const { width = 0, height = 0 } = useWindow() ?? {}
  // A window wider than it is high gets the lower head. A square one, or none at all, gets 440.
  return width > height ? 400 : 440
}

/** Nothing is seen of the bar's ground as long as the picture is behind it. */
function TabletBar({ title }: { title: string | undefined }) {
  // How far the page scrolls until the lower edge of the picture meets that of the bar: 400 - 64 =
  // 336 in a wide window, 440 - 64 = 376 in a high one.
  const wayOfPicture = useHeadHeight() - barHeight
  // Reaching the distance exactly counts as gone. Without a scroller or a position the offset is
  // taken as 0, so the bar starts out clear.
  const isPictureGone = useAnswerOf(
    usePageScroller(),
    scroller => (scroller?.position?.offset ?? 0) >= wayOfPicture,
  )
  // Both heights are the same, so the bar doesn't shrink on scrolling, and wayOfPicture holds.
  // Over the picture the ground is fully transparent and the back icon white; once the picture is
  // gone, undefined leaves both colours to the header's own choice.
  return (
    <DetailPageHeaderSliver
      title={titleOf(useS(), title)}
      automationIdPrefix="mix"
      titleFadeExtent={wayOfPicture}
      expandedHeight={barHeight}
      collapsedHeight={barHeight}
      showSeparator={isPictureGone}
      backgroundColor={isPictureGone ? undefined : '#00000000'}
      backIconColorId={isPictureGone ? undefined : colorIds.white}
    />
  )
}

/**
 * Unlike the phone head it puts the words over the picture, with the text on who is featured below
 * it. Title and buttons keep their places while the mix loads: a placeholder stands for the title
 * and the menu button is disabled.
 */
function TabletHead({ mix, trackIds }: MixProps) {
  const s = useS()
  const context = useViewContext()
  const { pageMargin } = useAppUiConfiguration()
  const { color } = useAppBackgroundColor()
  const height = useHeadHeight()
  // Undefined until the mix is known, and then the text under the picture is left out, with its
  // margins.
  const featuring = mix && mixFeaturing(mix, s)
  const showMenu = () => {
    // The menu gets undefined instead of an empty list when there are no ids.
    const known = trackIds.length > 0 ? trackIds : undefined
    if (mix) DailyMixMenu.show(context, mix, { trackIds: known, canBePlayed: false })
  }
  // The negative margin pulls the head up by the height of the bar, so the picture begins at the
  // top of the page and lies behind the bar. TabletBar reckons with this: without it the picture
  // would end 64 lower than wayOfPicture says. The picture fills the box and is measured for its
  // width; the words sit at the bottom, in the dark theme whatever the app's own is, as they stand
  // on the picture and its shade.
  return (
    <>
      <UiLogPoint sectionName="Header">
        <View style={{ height, marginTop: -barHeight, justifyContent: 'flex-end' }}>
          <View testID="mix_image" style={[fill, { overflow: 'hidden' }]}>
            <Measured>{({ width }) => <HeadPicture mix={mix} width={width} height={height} />}</Measured>
          </View>
          <MixTabletHeaderShade background={color} />
          <OpensOutside>
            <TarnTheme type="dark">
              <View
                style={{
                  paddingHorizontal: pageMargin,
                  paddingBottom: 24,
                  gap: 12,
                  alignItems: 'flex-start',
                }}
              >
                {trackIds.length > 0 && <LengthLine trackIds={trackIds} />}
                {mix ? (
                  <SerifHeadingText
                    headingType="heading1"
                    colorId={colorIds.white}
                    maxTextLines={3}
                    overflowType="ellipsis"
                    alignment="start"
                    automationId="mix_title"
                  >
                    {titleOf(s, mixTitle(mix))}
                  </SerifHeadingText>
                ) : (
                  <InitialPlaceholderReveal>
                    <SerifHeadingTextPlaceholder
                      colorId={colorIds.initialsFill}
                      headingType="heading1"
                      length={320}
                    />
                  </InitialPlaceholderReveal>
                )}
                <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }}>
                  <PlayControls mix={mix} trackIds={trackIds} />
                  <PrimaryOutlinedIconButton
                    sizeCategory="large"
                    enabledState={mix ? 'enabled' : 'disabled'}
                    automationId="mix_more"
                    accessibilityLabel={s.more}
                    onTap={showMenu}
                  >
                    <Icon name="more" />
                  </PrimaryOutlinedIconButton>
                </View>
              </View>
            </TarnTheme>
          </OpensOutside>
        </View>
      </UiLogPoint>
      {featuring && (
        <BodyText
          bodyTextType="bodyText1"
          automationId="mix_featuring"
          style={{ marginHorizontal: pageMargin, marginBottom: 24 }}
        >
          {featuring}
        </BodyText>
      )}
    </>
  )
}

/**
 * Width to height: a picture 400 wide is 290 high.
 */
const pictureRatio = 40 / 29

/** Covers the box; what is near the top of the picture stays in sight. */
function HeadPicture({ mix, width, height }: Pick<MixProps, 'mix'> & { width: number; height: number }) {
  // The smallest width that covers the box both ways. A box of 1024 by 400 needs 552 for its
  // height, so the width of 1024 decides. One of 500 by 440 needs 607 for its height, which is
  // more than 500, so the height decides.
  const size = Math.max(width, height * pictureRatio)
  // What the box has left over after the picture's height: 0 or less, as the picture is at least
  // as high. At 1024 by 400 the picture is 742 high and the rest is -342.
  const rest = height - size / pictureRatio
  // Of the height that doesn't fit, 12 percent is cut at the top and the remainder at the bottom:
  // with a rest of -342 the picture moves up by 41 and loses 301 below. Spare width is shared
  // evenly: 607 in a box of 500 starts at about -53. The box around it hides what sticks out.
  return (
    <View style={{ position: 'absolute', top: 0.12 * rest, start: (width - size) / 2 }}>
      <MixTileImage mix={mix ?? unknownMix} size={size} />
    </View>
  )
}

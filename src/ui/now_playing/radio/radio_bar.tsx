/*
 * Draws the bar from the live state of the radio and the play queue. `TarnRadioBar` does the
 * listening and hands the radio object itself to the status, the control and the next track, which
 * read its properties while they are drawn and don't follow it themselves. Whether a session is
 * active decides in all three what is seen: what plays, a button that ends it and the coming
 * track, or else when the radio would start and the switch for that.
 */
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper, CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { PrimarySwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, SerifHeadingText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { TarnRadioDescription } from '#src/preferences/radio_session_records.ts'
import type { TarnRadio } from '#src/transport/radio/tarn_radio.ts'
import { LargePillSwitch } from '#src/ui/controls/setting_switches.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedSlideContentSwapper, AnimatedVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { ModelessDialogStore } from '#src/ui/overlays/modeless_dialog_manager.tsx'
import { FootBar } from '#src/ui/overlays/overlays.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { TarnRadioTrackRow } from './radio_track_row.tsx'

/**
 * The phone gives the heading no text style of its own. Both switches must take the same
 * properties, since `Control` draws either with one set of them.
 */
const sizes = {
  phone: { heading: undefined, Switch: PrimarySwitchButton },
  tablet: { heading: { fontSize: 28, lineHeight: 32 }, Switch: LargePillSwitch },
}
/**
 * Taken from the keys above, so a size added there is accepted here without another change.
 */
export type TarnRadioBarSize = keyof typeof sizes

/** Below the play queue: whether and how the radio goes on when that ends, and what it plays next. */
export function TarnRadioBar({ size }: { size: TarnRadioBarSize }) {
  const { playQueue, tarnRadio } = useCore().transport
  useListenable(tarnRadio)
  // The loop mode is read straight from the queue below, so its changes have to be among those
  // listened for.
  usePlayQueueListener({
    changeMask: ['state', 'currentlyPlaying', 'loopMode'],
    onPlayQueueChange: () => true,
  })
  // Every mode but 'off' counts as looping: the queue then has no end after which the radio could
  // start.
  const isLooping = playQueue.loopMode !== 'off'
  return (
    <UiLogPoint sectionName="Tarn Radio Bar">
      {/* Why a track was skipped is asked only as long as this is seen. */}
      <ModelessDialogStore>
        <FootBar>
          <View testID="radio_bar" style={{ padding: 16 }}>
            <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16 }}>
              <Status radio={tarnRadio} isLooping={isLooping} size={size} />
              <Control radio={tarnRadio} isLooping={isLooping} size={size} />
            </View>
            <NextTrack radio={tarnRadio} />
          </View>
        </FootBar>
      </ModelessDialogStore>
    </UiLogPoint>
  )
}

/**
 * `isLooping` is worked out once by the bar, so that the status and the control agree within one
 * drawing.
 */
interface PartProps {
  radio: TarnRadio
  isLooping: boolean
  size: TarnRadioBarSize
}

function Status({ radio, isLooping, size }: PartProps) {
  const s = useS()
  // Serves as the text and as part of the key below. When looping is turned on or off, the key
  // changes with it, and the switcher sees a new child to fade to instead of the same one with
  // another text.
  const waiting = isLooping ? s.pausedWhenLoopIsOn : s.startsAfterTheMusicEnds
  return (
    <View style={{ flex: 1 }}>
      <SerifHeadingText headingType="heading4" textStyle={sizes[size].heading}>
        {s.tarnRadio}
      </SerifHeadingText>
      <CrossFadeSwitcher rate="slow" alignment="centerStart">
        {radio.sessionActive ? (
          <View key="active" testID="radio_status">
            <Playing description={radio.sessionDescription} />
          </View>
        ) : (
          <View key={`inactive-${waiting}`} testID="radio_status">
            <SmallText>{waiting}</SmallText>
          </View>
        )}
      </CrossFadeSwitcher>
      <AnimatedContentSwapper alignment="fill">
        {radio.limitToLibrary && <SmallText>{s.limitingTarnRadioToLibrary}</SmallText>}
      </AnimatedContentSwapper>
    </View>
  )
}

const SmallText = ({ children }: { children: string }) => (
  <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
    {children}
  </BodyText>
)

/**
 * Has three outcomes: nothing without a description, a general text for a kind that
 * `describeRadio` doesn't know, and otherwise the lead-in followed by the name.
 */
function Playing({ description }: { description: TarnRadioDescription | undefined }) {
  const s = useS()
  if (!description) return null
  const said = describeRadio(s, description)
  if (!said) return <SmallText>{s.playingDots}</SmallText>
  // Two runs of one text rather than two texts, so that they wrap together and share the limit of
  // two lines. The space between them belongs to the first run.
  const runs = [
    {
      text: `${said.leadIn} `,
      textThemeId: textThemeIds.body('bodyText3', true),
      colorId: colorIds.primaryText,
    },
    { text: said.name, textThemeId: textThemeIds.body('bodyText3'), colorId: colorIds.secondaryText },
  ]
  return <MultiRunStyledText styleRunSpecs={runs} maxTextLines={2} overflowType="ellipsis" />
}

/** None for a kind of radio that isn't known here. */
function describeRadio(
  s: Pick<S, 'playing' | 'playingMusicSimilarTo'>,
  { type, artist, album, track, genre }: TarnRadioDescription,
): { leadIn: string; name: string } | undefined {
  // A known kind whose object is missing still gives an answer, with an empty name. The result is
  // undefined just for an unknown kind, which is what `Playing` tests for.
  switch (type) {
    // Both kinds for artists say that the artist is playing; the other three say that the music is
    // similar to something.
    case 'playArtist':
    case 'artistRadio':
      return { leadIn: s.playing, name: artist?.name ?? '' }
    case 'albumRadio':
      return { leadIn: s.playingMusicSimilarTo, name: album?.title ?? '' }
    case 'trackRadio':
      return { leadIn: s.playingMusicSimilarTo, name: track?.title ?? '' }
    case 'genreRadio':
      // The localized name goes first. Without one, a genre named 'Jazz' is shown as 'Jazz';
      // without either, the name is empty.
      return { leadIn: s.playingMusicSimilarTo, name: genre?.localizedName ?? genre?.name ?? '' }
    default:
      return undefined
  }
}

/**
 * Hidden in one case: no session is active and the queue loops. An active session keeps its end
 * button even while looping, as the user could not stop it here otherwise.
 */
function Control({ radio, isLooping, size }: PartProps) {
  const s = useS()
  // JSX takes a name for a component when it begins with a capital, hence the name of this
  // variable.
  const { Switch } = sizes[size]
  return (
    <UiLogPoint itemDescription="Radio Toggle">
      <AnimatedVisibility visible={radio.sessionActive || !isLooping}>
        <CrossFadeSwitcher rate="slow" alignment="centerEnd">
          {radio.sessionActive ? (
            <SecondaryButton
              key="end"
              sizeCategory="small"
              automationId="radio_end"
              onTap={() => radio.endSession({ byUser: true })}
            >
              {inCapitals(s.end)}
            </SecondaryButton>
          ) : (
            <Switch
              key="switch"
              automationId="radio_auto"
              accessibilityLabel={s.tarnRadio}
              value={radio.autoRadio}
              valueChangeHandler={value => {
                // The radio holds the setting. Nothing is kept here, and `value` reads it back at
                // the next drawing.
                radio.autoRadio = value
              }}
            />
          )}
        </CrossFadeSwitcher>
      </AnimatedVisibility>
    </UiLogPoint>
  )
}

/**
 * Shows a row with a track, a row that still waits for one, or nothing. The key of the row is the
 * track's id, so another track slides in as a new child; while there is none, a fixed key keeps
 * the waiting row the same.
 */
function NextTrack({ radio }: { radio: TarnRadio }) {
  // Outside an active session an item that the radio may still have is not shown.
  const item = radio.sessionActive ? radio.nextRadioItem : undefined
  // A session that starts, or one that has more to come, keeps the waiting row in place. Once
  // there are no more tracks, an item already found is still shown, but no waiting row follows it.
  const isAwaited = radio.sessionStarting || (radio.sessionActive && !radio.noMoreTracks)
  return (
    <AnimatedSlideContentSwapper>
      {(item || isAwaited) && (
        <View key={item?.currentTrack?.trackId ?? 'TrackSection'} style={{ paddingVertical: 16 }}>
          <TarnRadioTrackRow item={item} />
        </View>
      )}
    </AnimatedSlideContentSwapper>
  )
}

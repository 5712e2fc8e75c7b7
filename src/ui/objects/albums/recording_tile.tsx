/*
 * Draws one recording as a tile: a header with title, total length and menu button, and below it
 * the cover beside a list of labelled facts. The tracks are sorted once, and that one order feeds
 * the texts, the cover, playback and the menu alike. The same content doubles as its own
 * placeholder: with no tracks it gets an empty list, and undefined texts are drawn as bars. A wide
 * screen changes two things, the card around the content and the flow of the facts into columns.
 */
import type { ReactNode } from 'react'
import { di } from '#common/service_locator.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { BodyTextPlaceholder } from '#src/design_system/controls/texts/text_placeholders.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import { type RecordingFact, recordingFacts, recordingTitle } from '#src/library/display/recording_texts.ts'
import { PlayBehavior } from '#src/library/objects/play_behavior.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { TracksMenu } from '#src/ui/menus/object_menus.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { AlbumImage } from './album_image.tsx'

/**
 * The tracks may come in any order, since the tile sorts them itself. An empty array is a valid
 * value and selects the loading look.
 */
export interface RecordingTileProps {
  /** None while they are being loaded. */
  tracks: readonly Track[]
  /** The composition on whose page it stands. */
  compositionId?: string | undefined
}

/** One performance of a piece of music, which may be several tracks. A tap plays it. */
export function RecordingTile({ tracks, compositionId }: RecordingTileProps) {
  // Called before the early return for an empty list, so that the order of hooks stays the same
  // when the tracks arrive.
  const core = useCore()
  // Everything below takes this array and not the prop. The cover comes from its first track, so
  // it belongs to the track that leads the list given to playback.
  const ordered = sortedBy(tracks, ({ looseOrderingKey }) => looseOrderingKey)
  // Without tracks there is nothing to play or to open a menu for, so the placeholder is built
  // without the scaler, the highlighter and the automation ids.
  if (ordered.length === 0) {
    return (
      <InitialPlaceholderReveal>
        <WideCard>
          <Content tracks={[]} />
        </WideCard>
      </InitialPlaceholderReveal>
    )
  }
  // Long press and the menu button share this, so both open the same menu. The context is a
  // parameter because it exists only inside the builder below.
  const showMenu = (context: ViewContext) =>
    TracksMenu.show(context, ordered, { fromCompositionId: compositionId })
  // The builder hands out the view context that playing and the menu both need, which is why the
  // handlers are made inside it.
  return (
    <UiLogPointBuilder
      builder={context => (
        <InteractionScaler
          automationId="recording_tile"
          onTap={() => PlayBehavior.fromTracks(core, ordered).play(context, 'playNow')}
          onLongPress={() => showMenu(context)}
          style={{ alignItems: 'stretch' }}
        >
          <WideCard>
            <InteractionHighlighter>
              <Content tracks={ordered} automationId="recording_tile" onMenuTap={() => showMenu(context)} />
            </InteractionHighlighter>
          </WideCard>
        </InteractionScaler>
      )}
    />
  )
}

/** On a wide screen each recording lies on a card of its own. */
function WideCard({ children }: { children: ReactNode }) {
  // All three hooks run before the return for narrow screens, though only the card uses the
  // colours. Below that return, a change of width across the limit would change the order of
  // hooks, which React forbids.
  const { isWideScreen } = useAppUiConfiguration()
  const { brightness } = useColorTheme()
  const backgroundColor = useThemeColor(colorIds.card)
  // A narrow screen gets the children as they are, without margin, border or background.
  if (!isWideScreen) return children
  return (
    <View
      style={{
        marginHorizontal: 16,
        marginVertical: 6,
        borderRadius: 14,
        overflow: 'hidden',
        backgroundColor,
        borderWidth: 1,
        borderColor: brightness === 'light' ? '#e5eaf3' : '#313131',
      }}
    >
      {children}
    </View>
  )
}

/**
 * The placeholder gives only `tracks`. Its menu button is still drawn, so the header keeps its
 * shape, but tapping it does nothing.
 */
interface ContentProps {
  tracks: readonly Track[]
  automationId?: string
  onMenuTap?: () => void
}

function Content({ tracks, automationId, onMenuTap = () => {} }: ContentProps) {
  const s = useS()
  const records = tracks.map(({ state }) => state)
  const part = (name: string) => derivedAutomationId(automationId, name)
  const title = recordingTitle(records)
  // A track of undefined length counts as 0, so the total covers only what is known: lengths of
  // 200, undefined and 100 give 300. With no tracks the sum is 0.
  const seconds = tracks.reduce((sum, { lengthSeconds = 0 }) => sum + lengthSeconds, 0)
  const { orderAlbumsByDate } = di.get(PreferencesManager).recordingsBrowserSortPreferences
  return (
    <View style={{ paddingVertical: 16 }}>
      <View style={{ flexDirection: 'row', alignItems: 'center', paddingStart: 16, marginBottom: 8 }}>
        <View style={{ flex: 1, minWidth: 0 }}>
          {title === undefined ? (
            <BodyTextPlaceholder bodyTextType="bodyText2" length={150} colorId={colorIds.initialsFill} />
          ) : (
            <BodyText bodyTextType="bodyText2" highlightValue automationId={part('title')}>
              {title}
            </BodyText>
          )}
        </View>
        <BodyText bodyTextType="bodyText3" automationId={part('duration')} style={{ marginHorizontal: 16 }}>
          {DurationDisplayFormatter.ofSeconds(seconds).numericDurationString()}
        </BodyText>
        <ContextMenuButton onTap={onMenuTap} automationId={part('more')} />
      </View>
      <View style={{ flexDirection: 'row', gap: 16, paddingHorizontal: 16 }}>
        <AlbumImage album={records[0]?.album} size={40} dropShadow />
        <Details facts={recordingFacts(s, records, orderAlbumsByDate)} automationId={automationId} />
      </View>
    </View>
  )
}

/**
 * Each fact is a label above its value. A fact whose value is undefined keeps its label and gets a
 * bar in the value's place.
 */
function Details({
  facts,
  automationId,
}: {
  /**
   * The `name` of a fact is both its React key and a part of its automation id, so it must be
   * unique within the list.
   */
  facts: readonly RecordingFact[]
  automationId: string | undefined
}) {
  // On a wide screen a fact is 240 wide with 32 between columns, so two stand side by side from
  // 512 of width (240 + 32 + 240) and three from 784; the rest wrap. On a narrow screen they are
  // stacked, 16 apart.
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <View
      style={[
        { flex: 1, minWidth: 0, rowGap: 16 },
        isWideScreen && { flexDirection: 'row', flexWrap: 'wrap', columnGap: 32 },
      ]}
    >
      {facts.map(({ name, label, value }) => (
        <View key={name} style={[{ gap: 4 }, isWideScreen && { width: 240 }]}>
          <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
            {inCapitals(label)}
          </BodyText>
          {value === undefined ? (
            <BodyTextPlaceholder bodyTextType="bodyText3" length={70} colorId={colorIds.initialsFill} />
          ) : (
            <BodyText bodyTextType="bodyText3" automationId={derivedAutomationId(automationId, name)}>
              {value}
            </BodyText>
          )}
        </View>
      ))}
    </View>
  )
}

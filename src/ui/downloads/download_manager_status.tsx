/*
 * Shows one block about the downloads as a whole, or nothing when there is nothing to tell. The
 * state, a running move of the media and the session are followed from the download manager, and a
 * fixed order of checks picks the block: the move first, then trouble with storage, then another
 * obstacle, then plain progress. Beside that, a hook looks for another card with room, which
 * decides whether trouble with storage gets a block with a button or a mere line. After a change
 * of location the block has the hook look again.
 */
import { useCallback, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { DownloadManagerState } from '#src/downloads/download_manager_state.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { downloadLocationName } from '#src/library/display/download_location_name.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useValueHandler } from '#src/ui/layout/following.ts'
import { MediaMoveProgress } from '#src/ui/objects/media_move_progress.tsx'
import { changeDownloadLocation } from '#src/ui/prompts/download_location_prompt.tsx'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { MediaDownloadProgressBar, statusPadding } from './media_download_progress_bar.tsx'

interface OtherCard {
  path: string
  name: string
}

/**
 * The keys decide which states count as obstacles, and the values name the string that explains
 * them. A state added here gets its line with no change to the component, and `satisfies` turns
 * down a key that is no DownloadManagerState.
 */
const obstacleTexts = {
  outOfStorage: 'yourDeviceIsOutOfStorage',
  noConnectivity: 'noConnectivity',
  noWifiConnectivity: 'noWifiConnectivity',
  overheating: 'phoneIsTooHot',
} as const satisfies { [State in DownloadManagerState]?: string }
type Obstacle = keyof typeof obstacleTexts

/**
 * Narrows the type as well, so that ObstacleLine can look up its text without a fallback.
 */
const isObstacle = (state: DownloadManagerState): state is Obstacle => state in obstacleTexts

/** The first that the downloads could go on with, read anew whenever the user may have changed something about it. */
function useOtherCard(): [card: OtherCard | undefined, read: () => void] {
  const s = useS()
  const { downloadManager } = useCore()
  const [card, setCard] = useState<OtherCard>()
  // Starts the search and returns at once with nothing, so it can serve as an effect as it stands;
  // the result arrives later through setCard.
  const read = useCallback(() => {
    const { storage, storageBufferSizeBytes } = downloadManager
    const find = async () => {
      const cards = await storage.sdCards()
      const other = storage.otherCardWithSpace(cards, storage.target, storageBufferSizeBytes)
      // The name takes the card's index and the number of cards along with the card itself, so it
      // has to be worked out here, where the whole list is at hand.
      const name =
        other && downloadLocationName(s, { ...other.card, index: other.index, cardCount: cards.length })
      // A name exists whenever `other` does, which the compiler can't tell, hence the assertion.
      // Finding no card sets undefined, which takes back a card offered earlier.
      setCard(other && { path: other.card.path, name: name! })
    }
    unawaited(find(), 'looking for another card')
  }, [downloadManager, s])
  // Runs on mounting, and again when the manager or the strings change, as the stored name is in
  // the language of those strings.
  useEffect(read, [read])
  // A card can be put in or taken out while the app is in the background, so coming back calls for
  // another look.
  useValueHandler(phone.lifecycle.state, state => state === 'resumed' && read())
  useValueHandler(downloadManager.stateNotifier, state => state === 'outOfStorage' && read())
  return [card, read]
}

/** What the downloads as a whole are doing, and what keeps them from going on. */
export function DownloadManagerStatus() {
  const { downloadManager } = useCore()
  const { progressNotifier, storage } = downloadManager
  const state = useValue(downloadManager.stateNotifier)
  const move = useValue(downloadManager.mediaMove)
  // The session is a plain property of the notifier, not a followed value, so without this line
  // its changes would not bring a render.
  useListenable(progressNotifier)
  const [card, readCard] = useOtherCard()
  const content = () => {
    // Comes before the check of the state, so a move shows even when the manager is operational or
    // has no session.
    if (move)
      return (
        <View key="move" style={statusPadding}>
          <MediaMoveProgress move={move} />
        </View>
      )
    if (state === 'operational' || !progressNotifier.session) return undefined
    // Out of storage with no other card, while the present location is available, falls through to
    // ObstacleLine, as there is no choice to offer.
    if (state === 'outOfStorage' && (card || !storage.isAvailable))
      return <StorageBlock key="storage" card={card} onLocationChanged={readCard} />
    // With the state as key, going from noConnectivity to overheating, say, counts as new content
    // and not as an update of the same line.
    return isObstacle(state) ? (
      <ObstacleLine key={state} state={state} />
    ) : (
      <MediaDownloadProgressBar key="progress" />
    )
  }
  return <AnimatedContentSwapper alignment="fill">{content()}</AnimatedContentSwapper>
}

function ObstacleLine({ state }: { state: Obstacle }) {
  const s = useS()
  const color = useThemeColor(colorIds.title)
  return (
    <View
      testID="downloads_obstacle"
      accessibilityRole="alert"
      style={[statusPadding, { flexDirection: 'row', alignItems: 'center', gap: 8 }]}
    >
      <Icon name="alert" size={35} style={{ color }} />
      <HeadingText
        headingType="heading5"
        colorId={colorIds.title}
        wrapText={false}
        style={{ flexGrow: 1, flexShrink: 0 }}
      >
        {s.downloadsPaused}
      </HeadingText>
      <BodyText bodyTextType="bodyText3" colorId={colorIds.title} alignment="end" style={{ flexShrink: 1 }}>
        {s[obstacleTexts[state]]}
      </BodyText>
    </View>
  )
}

interface StorageBlockProps {
  card: OtherCard | undefined
  onLocationChanged: () => void
}

/** The downloads have no room where they are, or their card is out. */
function StorageBlock({ card, onLocationChanged }: StorageBlockProps) {
  const s = useS()
  const context = useViewContext()
  const { storage, locationSwitchPending } = useCore().downloadManager
  const isSwitching = useValue(locationSwitchPending)
  // A location that isn't available outranks a full one: it picks the warning text and hides the
  // button, even if another card was found.
  const isMissing = !storage.isAvailable
  // Renamed because the hooks lint rules take a call to a bare `useLocation` for a hook, and this
  // one is called inside a condition.
  const { useLocation: buttonText } = s
  const { downloadLocationName: name } = di.get(PreferencesManager).downloadsPreferences
  const currentName = downloadLocationName(s, { path: storage.target, name })
  // Does nothing without a card. onLocationChanged is the search of useOtherCard, so the offer is
  // worked out afresh once the location has changed.
  const moveToCard = () =>
    card &&
    unawaited(
      changeDownloadLocation(context, currentName, card, onLocationChanged),
      'a change of the download location',
    )
  return (
    <View ref={context.ref} testID="downloads_storage" style={[statusPadding, { gap: 8 }]}>
      <HeadingText headingType="heading5" colorId={colorIds.title}>
        {s.downloadsPaused}
      </HeadingText>
      <BodyText bodyTextType="bodyText2" colorId={isMissing ? colorIds.warning : colorIds.title}>
        {isMissing ? s.cardNotInsertedStream(currentName) : s.yourDeviceIsOutOfStorage}
      </BodyText>
      {card && !isMissing && (
        <PrimaryButton
          automationId="downloads_use_other_card"
          enabledState={isSwitching ? 'disabled' : 'enabled'}
          onTap={moveToCard}
          style={{ alignSelf: 'flex-start', marginTop: 8 }}
        >
          {buttonText(card.name)}
        </PrimaryButton>
      )}
    </View>
  )
}

/*
 * Turns preferences, the state of the download manager and the last facts about the storage into
 * the list of download settings. `useStorageFacts` asks for the facts, and `downloadsSection`
 * takes them as an input, works out the places with `downloadPlaces` and hands these on to
 * `locationRows`. Signals go the other way through `refresh`: it is passed to the change of
 * location and to the deletion of downloads, and raises the round for which the facts are asked.
 */
import { type ReactNode, useReducer } from 'react'
import { unawaited } from '#common/failures.ts'
import { FileSize } from '#common/file_size.ts'
import { phone } from '#platform/phone.ts'
import type { Core } from '#src/core/core.ts'
import { PrimaryButton, TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { SecondaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { SdCard } from '#src/downloads/storage/media_storage.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { downloadLocationName } from '#src/library/display/download_location_name.ts'
import type { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePromised, useValueHandler } from '#src/ui/layout/following.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { CommonPrompts } from '#src/ui/objects/downloading/download_prompts.tsx'
import { MediaMoveProgress } from '#src/ui/objects/media_move_progress.tsx'
import { changeDownloadLocation, type DownloadPlace } from '#src/ui/prompts/download_location_prompt.tsx'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { NavigatorKey } from '#toolkit/views/navigator.tsx'
import { qualityChoices } from './playback_section.tsx'
import { switchFor } from './preference_rows.ts'
import type { SettingsItem } from './settings_item.ts'
import { BetaLabel } from './settings_row.tsx'
import { StorageDiagram } from './storage_diagram.tsx'

/** What the phone was asked about its storage. */
export interface StorageFacts {
  /**
   * Empty until the first answer, so by this alone "not known yet" can't be told from "no cards".
   */
  readonly cards: readonly SdCard[]
  /** Where the downloads are; none before it is known. */
  readonly freeBytes: number | undefined
  /** Asks again. */
  readonly refresh: () => void
  /** How often it has been asked again. */
  readonly round: number
}

/** Asked at first, and whenever the user comes back: a card may have been put in or taken out meanwhile. */
export function useStorageFacts({ downloadManager }: Core): StorageFacts {
  // The counter is what `usePromised` below is keyed by: each refresh adds one, and a new round
  // asks anew. React keeps `refresh` the same function across renders, so it can be handed on to
  // callbacks that live longer than one render.
  const [round, refresh] = useReducer((round: number) => round + 1, 0)
  useValueHandler(phone.lifecycle.state, state => state === 'resumed' && refresh())
  const facts = usePromised(async () => {
    const { storage } = downloadManager
    // The cards are asked for first, and the free bytes once they are there. Both answers come as
    // one result: if either question fails, neither is returned.
    const [cards, freeBytes] = [await storage.sdCards(), await storage.freeBytes()]
    // Not waited for: the cards and free bytes are returned while the name may still be on its
    // way, and its failure doesn't spoil them.
    unawaited(downloadManager.refreshLocationName(), 'keeping the name of the card with the downloads')
    return { cards, freeBytes }
  }, round)
  // Before there is an answer, spreading nothing leaves the defaults: no cards and unknown free
  // bytes, for which `offersHigherLimit` says no. An answer overrides both.
  return { cards: [], freeBytes: undefined, ...facts, refresh, round }
}

interface Places {
  all: readonly DownloadPlace[]
  /**
   * It is one of `all`: the place whose path is the target, or else the phone's own storage.
   */
  current: DownloadPlace
  /** The card with the downloads has been taken out. */
  isCardMissing: boolean
}

/** Where downloads can be: in the phone, on its cards, and on the card that they are on, though it isn't there. */
export function downloadPlaces(
  s: Pick<S, 'internalStorage' | 'sdCard' | 'sdCardNumber' | 'sdCardNotInserted'>,
  { target, isAvailable }: { target: string | undefined; isAvailable: boolean },
  cards: readonly Pick<SdCard, 'path' | 'name'>[],
  keptName: string,
): Places {
  const paths = cards.map(({ path }) => path)
  // The paths keep the order of the cards, so an index below `cards.length` still points to its
  // card. A target that isn't among them goes last: with the card '/a' and the target '/gone',
  // '/gone' gets index 1, where `cards[1]` is undefined and `keptName` steps in.
  if (target !== undefined && !paths.includes(target)) paths.push(target)
  const places = paths.map((path, index) => {
    // A card's own name wins over the kept one: 'Quay' is shown though 'Ferry' was kept. With
    // `||`, an empty name gives way too. `cardCount` counts the cards that are in, without an
    // appended target, so with one card in and one gone it is 1.
    const name = downloadLocationName(s, {
      path,
      name: cards[index]?.name || (path === target ? keptName : undefined),
      cardCount: cards.length,
      index,
    })
    // It is the storage's `isAvailable` that marks the name, not the absence of the path from
    // `cards`. 'Ferry' becomes 'Ferry (not inserted)'; the other cards keep their plain names.
    return { path, name: path === target && !isAvailable ? s.sdCardNotInserted(name) : name }
  })
  const internal = { path: undefined, name: downloadLocationName(s, { path: undefined }) }
  // The places from cards have a path, so an undefined target matches none of them and falls back
  // to `internal`.
  const current = places.find(({ path }) => path === target) ?? internal
  return { all: [internal, ...places], current, isCardMissing: !isAvailable }
}

/** There is room on the card for more than twice of what smart downloads may fill. */
export const offersHigherLimit = (limit: number, freeBytes: number | undefined): freeBytes is number =>
  freeBytes !== undefined && freeBytes / 2 > limit

/**
 * `downloadsSection` calls no hooks, so whatever it needs from the tree, such as the context, the
 * texts and the facts, has to be fetched by its caller and passed in here.
 */
export interface DownloadsSectionInputs {
  context: ViewContext
  s: S
  core: Core
  preferences: PreferencesManager
  storageFacts: StorageFacts
  /** Leads to where pages open beside the settings, while there is such a place. */
  column: NavigatorKey
}

/**
 * Which rows there are is decided at this call, from what the managers say at that moment. A row
 * that should come or go later, such as the hint or the diagram, needs another call; `RunningMove`
 * and `DeleteAllDownloadsButton` follow the manager by themselves.
 */
export function downloadsSection(inputs: DownloadsSectionInputs): SettingsItem[] {
  const { context, s, core, preferences, storageFacts, column } = inputs
  const { downloadsPreferences: downloads, smartDownloadPreferences: smart } = preferences
  const { downloadManager } = core
  const { storage } = downloadManager
  const places = downloadPlaces(s, storage, storageFacts.cards, downloads.downloadLocationName)
  const { freeBytes } = storageFacts
  // `column.current` is read at the tap and not while the rows are built, so the navigator used is
  // the one that is there by then.
  const openSmartDownloads = () => Navigate.smartDownloadSettings(context, { navigator: column.current })
  // The hint tells of the room on the current card, so the downloads must be on a card and that
  // card must be in. It is also held back while smart downloads are off or a switch of location is
  // pending.
  const mayHint =
    storage.target !== undefined &&
    !places.isCardMissing &&
    smart.enabled &&
    !downloadManager.locationSwitchPending.value
  // With internal storage alone there is nothing to choose, and the location rows are left out. A
  // card that was taken out still counts as a second place, so its note and the way back to the
  // phone stay. The diagram is keyed by the target, so React builds a new one when the location
  // changes, while a new round reaches the existing one as a prop.
  return [
    { type: 'header', section: 'downloads' },
    switchFor(downloads, 'wifiOnly', { id: 'wifi_only', title: s.downloadOnWifiOnly }),
    {
      type: 'dropdown',
      id: 'download_quality',
      title: s.downloadQuality,
      options: qualityChoices(s).map(([key, title]) => ({ key, title })),
      currentKey: () => downloads.downloadQuality,
      // The keys of the options come from `qualityChoices`, which is what the cast relies on. The
      // choice goes through the download manager instead of being written to the preference here.
      onSelected: level => downloadManager.changeQuality(level as DownloadQualityLevel),
      listenable: downloads,
      paddingBottom: 10,
    },
    ...(places.all.length > 1 ? locationRows(inputs, places) : []),
    {
      type: 'custom',
      id: 'smart_downloads',
      title: s.smartDownloads,
      view: (
        <UiLogPoint itemDescription="Smart downloads">
          <SecondaryTextLink
            text={s.configure}
            onTap={openSmartDownloads}
            automationId="settings_row_value"
            accessibilityLabel={`${s.smartDownloads}: ${s.configure}`}
          />
        </UiLogPoint>
      ),
      paddingBottom: 8,
    },
    ...(mayHint && offersHigherLimit(smart.maxTotalContentSize, freeBytes)
      ? [
          custom(
            'smart_downloads_limit_hint',
            <SmartDownloadsLimitHint
              limit={smart.maxTotalContentSize}
              locationName={places.current.name}
              freeBytes={freeBytes}
              onTap={openSmartDownloads}
            />,
            8,
          ),
        ]
      : []),
    ...(places.isCardMissing
      ? []
      : [
          custom(
            'storage',
            // It has its room before anything has been measured.
            <View style={{ minHeight: 70 }}>
              <StorageDiagram key={storage.target ?? ''} round={storageFacts.round} />
            </View>,
          ),
        ]),
    custom('delete_all_downloads', <DeleteAllDownloadsButton onDeleted={storageFacts.refresh} />),
  ]
}

/**
 * Without a padding the key is left out altogether instead of being set to undefined, since
 * spreading `false` adds nothing.
 */
const custom = (id: string, view: ReactNode, paddingBottom?: number): SettingsItem => ({
  type: 'custom',
  id,
  view,
  ...(paddingBottom !== undefined && { paddingBottom }),
})

function locationRows(
  { context, s, core: { downloadManager }, storageFacts }: DownloadsSectionInputs,
  { all, current, isCardMissing }: Places,
): SettingsItem[] {
  // The phone's own storage has no path but needs a key as well, which the default provides. The
  // options, the current key and the search in `choose` must all go through this function, or they
  // wouldn't match.
  const keyOf = ({ path = '' }: Pick<DownloadPlace, 'path'>) => path
  const { storage } = downloadManager
  // The list of places is from when the rows were built, but the pending switch and the target are
  // read at the moment of choice. So a switch begun in the meantime blocks a second one, and
  // choosing the present place again does nothing.
  const choose = (key: string) => {
    const place = all.find(place => keyOf(place) === key)
    if (!place || downloadManager.locationSwitchPending.value || place.path === storage.target) return
    const change = changeDownloadLocation(context, current.name, place, storageFacts.refresh)
    unawaited(change, 'changing where downloads are kept')
  }
  return [
    {
      type: 'dropdown',
      id: 'download_location',
      title: s.downloadLocation,
      titleAccessory: <BetaLabel />,
      options: all.map(place => ({ key: keyOf(place), title: place.name })),
      // What is chosen takes its time.
      currentKey: () => keyOf({ path: storage.target }),
      onSelected: choose,
    },
    ...(isCardMissing ? [custom('download_location_unavailable', <NotInsertedNote />, 12)] : []),
    custom('download_location_move', <RunningMove />),
    { type: 'divider' },
  ]
}

/**
 * A component of its own, because `useS` is a hook and `locationRows`, which places the note,
 * isn't called as a component.
 */
const NotInsertedNote = () => (
  <BodyText bodyTextType="bodyText3" colorId={colorIds.warning}>
    {useS().cardNotInsertedPaused}
  </BodyText>
)

/**
 * It follows the move itself, so progress redraws this row without the section being built again.
 * While nothing is being moved, it draws nothing, though its row stays in the list.
 */
function RunningMove() {
  const move = useValue(useCore().downloadManager.mediaMove)
  return (
    move && (
      <View style={{ paddingBottom: 12 }}>
        <MediaMoveProgress move={move} showKeepOpenNote />
      </View>
    )
  )
}

interface SmartDownloadsLimitHintProps {
  limit: number
  locationName: string
  /**
   * A plain number: `offersHigherLimit` is a type guard, and its yes rules out undefined before
   * the hint is built.
   */
  freeBytes: number
  onTap: () => void
}

function SmartDownloadsLimitHint({ limit, locationName, freeBytes, onTap }: SmartDownloadsLimitHintProps) {
  const s = useS()
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 12 }}>
      <BodyText bodyTextType="bodyText3" style={{ flex: 1 }}>
        {s.smartDownloadsLimitHint(
          FileSize.getReadableSize(limit),
          locationName,
          FileSize.getReadableSize(freeBytes),
        )}
      </BodyText>
      <PrimaryButton automationId="settings_raise_smart_downloads_limit" onTap={onTap}>
        {s.raiseLimit}
      </PrimaryButton>
    </View>
  )
}

function DeleteAllDownloadsButton({ onDeleted }: { onDeleted: () => void }) {
  const context = useViewContext()
  const s = useS()
  const { downloadManager } = useCore()
  // Called for the renders it causes: `hasDownloads` is read from the manager right after it, so
  // the button's state and the colour of its text change together as downloads come and go.
  useListenable(downloadManager)
  const { hasDownloads } = downloadManager
  return (
    <UiLogPoint itemDescription="Delete all downloads">
      <View ref={context.ref} style={{ alignItems: 'center' }}>
        <TransparentButton
          sizeCategory="standard"
          enabledState={hasDownloads ? 'enabled' : 'disabled'}
          onTap={() => CommonPrompts.deleteAllDownloads(context, onDeleted)}
        >
          <View
            style={{ position: 'relative', start: -10, flexDirection: 'row', alignItems: 'center', gap: 8 }}
          >
            <TarnImage
              image="deleteIcon"
              style={{ width: 12, height: 15, color: useThemeColor(colorIds.title) }}
            />
            <BodyText
              bodyTextType="bodyText2"
              highlightValue
              colorId={hasDownloads ? colorIds.title : colorIds.tertiaryText}
            >
              {s.removeAllDownloadsFromDevice}
            </BodyText>
          </View>
        </TransparentButton>
      </View>
    </UiLogPoint>
  )
}

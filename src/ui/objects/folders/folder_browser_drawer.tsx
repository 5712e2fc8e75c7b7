/*
 * Opens a drawer for going through playlist folders, and settles a promise with what was taken
 * there. Content makes one browser state that lasts as long as the drawer's content and hands it
 * to the header, the browser and the controls at the bottom, which follow it instead of telling
 * each other. A chosen playlist and the confirm button close the drawer with the state's choice;
 * cancel and the action items close it with nothing. Action items then run on their own with the
 * folder that was open.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { ButtonLabel, PrimaryButton, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { drawerFadeHeight, PrimaryDrawer } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { ObjectId } from '#src/records/object_id.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Route } from '#toolkit/views/navigator.tsx'
import { useInsets } from '#toolkit/views/safe_area.tsx'
import { EmbeddableFolderBrowser } from './folder_browser.tsx'
import {
  type EmbeddableFolderBrowserTabInfo,
  type FolderBrowserPaneOptions,
  FolderBrowserState,
} from './folder_browser_state.ts'

export interface FolderBrowserDrawerActionItemSpec {
  /**
   * Also the key of its button, so the titles in one drawer have to differ.
   */
  title: string
  icon: ReactNode
  /** Told the folder that one is in, after the drawer has closed. */
  onActivated: (folderId: string | undefined) => Promise<unknown>
}

/**
 * Its own pane options describe the single list. With tabs they are set aside, and each tab brings
 * its own.
 */
export interface FolderBrowserDrawerOptions extends FolderBrowserPaneOptions {
  title: string
  titleIcon?: ReactNode
  /** Of the button that takes the folder that one is in. */
  confirmationLabel?: string
  /** Whether this folder may be taken. */
  isConfirmationEnabled?: (folderId: string) => boolean
  /** Makes a new folder in the one that one is in; without it there is no button for that. */
  onCreateFolder?: (context: ViewContext, folderId: string) => void
  /** In place of a single list. */
  tabs?: readonly EmbeddableFolderBrowserTabInfo[]
  /** Float above the list, in place of the buttons below it. */
  actionItems?: readonly FolderBrowserDrawerActionItemSpec[]
}

/** Has the user choose a folder for playlists, or a playlist. */
export class FolderBrowserDrawer {
  readonly #options: FolderBrowserDrawerOptions

  constructor(options: FolderBrowserDrawerOptions) {
    this.#options = options
  }

  /** Settles with the choice, or none when the drawer was left or an action was chosen. */
  show(context: ViewContext): Promise<ObjectId | undefined> {
    // An empty array counts as no items, just as in Content, and the two tests have to agree: with
    // floating items the list reaches down to the edge of the screen, and Content adds the lower
    // inset itself.
    const hasButtonsBelow = !this.#options.actionItems?.length
    return new PrimaryDrawer<ObjectId>(drawer => <Content options={this.#options} drawer={drawer} />, {
      isDismissibleWhileAnimating: false,
      useSafeArea: hasButtonsBelow,
      useFadeRegion: hasButtonsBelow,
    }).show(context)
  }
}

interface ContentProps {
  options: FolderBrowserDrawerOptions
  /**
   * What it is closed with becomes the result of show.
   */
  drawer: Route<ObjectId>
}

function Content({ options, drawer }: ContentProps) {
  const core = useCore()
  const { tabs = [], actionItems = [] } = options
  const hasTabs = tabs.length > 0
  // Made once, at the first rendering, so options or tabs that change later don't reach it.
  // Without tabs the drawer's options themselves serve as the one pane's.
  const [state] = useState(() => new FolderBrowserState(core, hasTabs ? tabs : [options]))
  // Runs when the content is unmounted, so nothing may read the state after the drawer has gone.
  useEffect(() => () => state.dispose(), [state])
  // Used with floating items. An inset of 34 puts them 34 + 16 = 50 above the edge and leaves 34 +
  // 48 = 82 free below the last row, so that it can be scrolled up from behind them.
  const { bottom } = useInsets()
  return (
    <View style={{ flexGrow: 1, flexShrink: 1, flexBasis: 0, minHeight: 0 }}>
      <Header options={options} state={state} />
      {!hasTabs && <StandardSeparator type="light" style={{ marginBottom: 9 }} />}
      <EmbeddableFolderBrowser
        state={state}
        tabTitles={tabs.map(({ title }) => title)}
        itemVerticalPadding={hasTabs ? 8 : 0}
        bottomPadding={actionItems.length > 0 ? bottom + 48 : 0}
        onPlaylistChosen={() => drawer.close(state.choice)}
      />
      {actionItems.length > 0 ? (
        <Actions items={actionItems} state={state} drawer={drawer} bottom={bottom + 16} />
      ) : (
        <Buttons options={options} state={state} drawer={drawer} />
      )}
    </View>
  )
}

interface PartProps {
  options: FolderBrowserDrawerOptions
  state: FolderBrowserState
}

const row = { flexDirection: 'row', alignItems: 'center' } as const

const Header = ({ options, state }: PartProps) => {
  // Set on the view around the title icon, so that an icon without a colour of its own can take it
  // over.
  const color = useThemeColor(colorIds.objectIcon)
  return (
    <View style={[row, { height: 50, paddingStart: 16, paddingEnd: 56, justifyContent: 'space-between' }]}>
      <View style={[row, { gap: 12, flexShrink: 1 }]}>
        <View style={{ color }}>{options.titleIcon}</View>
        <BodyText bodyTextType="bodyText1" highlightValue wrapText={false} style={{ flexShrink: 1 }}>
          {options.title}
        </BodyText>
      </View>
      {options.onCreateFolder && <CreateFolderButton state={state} onCreateFolder={options.onCreateFolder} />}
    </View>
  )
}

interface CreateFolderButtonProps {
  state: FolderBrowserState
  onCreateFolder: (context: ViewContext, folderId: string) => void
}

/** Where the folder takes others. */
function CreateFolderButton({ state, onCreateFolder }: CreateFolderButtonProps) {
  // Tied to the icon's view through its ref, so that whatever onCreateFolder opens knows where it
  // was called from.
  const context = useViewContext()
  const s = useS()
  const { playlistManager } = useCore()
  const color = useThemeColor(colorIds.objectIcon)
  // Needed as the folder changes while the header stays: the button has to come and go with the
  // folder that one is in.
  useListenable(state)
  const { chosenFolderId } = state
  const folder = chosenFolderId === undefined ? undefined : playlistManager.getPlaylistFolder(chosenFolderId)
  // Covers three cases: no folder chosen, an id that the manager doesn't know, and a folder that
  // takes no others. It stands after the hooks, since leaving before one of them would break their
  // order.
  if (!folder?.data.allowSubFolders) return null
  return (
    <InteractionScaler
      automationId="drawer_new_folder"
      accessibilityLabel={s.createFolder}
      onTap={() => onCreateFolder(context, folder.objectId)}
      style={{ padding: 8, marginEnd: -8 }}
    >
      <View ref={context.ref}>
        <TarnImage image="createFolderIcon" style={{ width: 20, height: 20, color }} />
      </View>
    </InteractionScaler>
  )
}

function Buttons({ options, state, drawer }: PartProps & { drawer: Route<ObjectId> }) {
  const s = useS()
  useListenable(state)
  // Both are read at each rendering that the state brings about, so the confirm button closes with
  // the choice as it was last drawn.
  const { chosenFolderId, choice } = state
  // The check is asked about a folder and so is skipped when none is chosen. In that case, or
  // without a check, the button is enabled.
  const isEnabled = chosenFolderId === undefined || (options.isConfirmationEnabled?.(chosenFolderId) ?? true)
  return (
    <>
      <StandardSeparator type="light" style={{ marginBottom: 16 }} />
      <View
        style={[
          row,
          { justifyContent: 'flex-end', gap: 16, paddingHorizontal: 16, paddingBottom: drawerFadeHeight },
        ]}
      >
        <SecondaryButton automationId="drawer_cancel" onTap={() => drawer.close()}>
          {s.cancel}
        </SecondaryButton>
        <PrimaryButton
          automationId="drawer_confirm"
          enabledState={isEnabled ? 'enabled' : 'disabled'}
          onTap={() => drawer.close(choice)}
        >
          {options.confirmationLabel ?? s.ok}
        </PrimaryButton>
      </View>
    </>
  )
}

interface ActionsProps {
  items: readonly FolderBrowserDrawerActionItemSpec[]
  state: FolderBrowserState
  drawer: Route<ObjectId>
  /** How far they stay above the lower edge. */
  bottom: number
}

/**
 * The layer spans the width above the list. With 'box-none' it takes no touches itself, so the
 * list can be scrolled between the buttons, which still take theirs.
 */
const Actions = ({ items, state, drawer, bottom }: ActionsProps) => (
  <View
    pointerEvents="box-none"
    style={[
      row,
      {
        position: 'absolute',
        bottom,
        start: 16,
        end: 16,
        flexWrap: 'wrap',
        gap: 8,
        justifyContent: 'center',
      },
    ]}
  >
    {items.map(({ title, icon, onActivated }) => (
      <PrimaryButton
        key={title}
        automationId="drawer_action"
        onTap={() => {
          // Read before closing, because closing takes the content away and with it disposes of
          // the state.
          const { chosenFolderId } = state
          drawer.close()
          // Not waited for: show settles with nothing while the action may still be running, and
          // its promise is left to unawaited under this label.
          unawaited(onActivated(chosenFolderId), 'an action of the folder browser')
        }}
      >
        <View style={[row, { gap: 8 }]}>
          {icon}
          <ButtonLabel>{title}</ButtonLabel>
        </View>
      </PrimaryButton>
    ))}
  </View>
)

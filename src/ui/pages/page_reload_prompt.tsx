/*
 * Offers a way on when a page has nothing to show and can't load. Prompter watches the page state,
 * the navigators and the offline mode, and opens a modeless dialog while the page is seen and
 * empty, closing it when that ends. The dialog's content, ConnectivityReloadPrompt, follows the
 * connectivity facts and the page state by itself, so its words change while it stays open. Its
 * text is measured beforehand to decide whether the button fits beside it.
 */
import { type ReactNode, useEffect, useId } from 'react'
import {
  connectivityStatusOf,
  offlineModeOn,
  screenAnswer,
} from '#src/connectivity/network/answers/screen_answer.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import {
  MultiRunStyledText,
  type StyleRunSpec,
} from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, computeTextSize, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { appUiConfigurationOf } from '#src/ui/layout/app_ui_configuration.ts'
import { useSideInsets } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { ModelessDialog } from '#src/ui/overlays/modeless_dialog.tsx'
import { modelessDialogManagerKey } from '#src/ui/overlays/modeless_dialog_manager.tsx'
import type { PageState } from '#src/ui/page_states/page_state.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { routeKey, useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { useSeen } from '#toolkit/views/seen.tsx'

/** Around a page's content: says at its foot that the page can't be loaded, and what can be done about it. */
export const PageReloadPromptHost = ({
  state,
  children,
}: {
  /**
   * Without a state there is no prompter, but its slot among the siblings remains, so React keeps
   * the children mounted when a state comes or goes.
   */
  state: PageState | undefined
  children?: ReactNode
}) => (
  <>
    {state && <Prompter state={state} />}
    {children}
  </>
)

/** Opens and closes the prompt; it is a view of its own so that a page isn't built again for that. */
function Prompter({ state }: { state: PageState }) {
  const core = useCore()
  const context = useViewContext()
  const dialogs = useInherited(modelessDialogManagerKey)
  const route = useInherited(routeKey)
  const sides = useSideInsets()
  // useId makes this differ for each mounted prompter, so one page never closes the prompt of
  // another.
  const dialogId = `LoadErrorPageReloadModelessPrompt${useId()}`
  useListenable(state)
  const navigator = route?.navigator
  const outermost = navigator?.root
  // Both navigators are followed, because isCurrent and canPop below are read while rendering and
  // change without this view being told otherwise.
  useListenable(navigator)
  useListenable(outermost)
  const isOffline = useConnectivity(offlineModeOn)
  // The player, menus and drawers open on the outermost navigator, over the whole application.
  const isBeneath = outermost !== navigator && outermost?.canPop
  // A page outside of any route counts as the current one.
  const isSeen = useSeen() && (route?.isCurrent ?? true) && !isBeneath
  // isOffline means the mode that the user has chosen, not a lost connection: with the connection
  // lost the prompt still opens.
  const opens = isSeen && !isOffline && state.hasNothingToShow

  // biome-ignore lint/correctness/useExhaustiveDependencies: an open prompt follows the rest by itself
  useEffect(() => {
    // Leaving here also leaves no cleanup behind, so only the run that showed the dialog closes
    // it.
    if (!opens || core.isShuttingDown || dialogs?.isActive(dialogId)) return
    // Read at the moment of opening, from the context, so that this view needn't follow the
    // layout.
    const { isWideScreen, pageMargin, nowPlayingBarTotalHeight } = appUiConfigurationOf(context)
    const dialog = new ModelessDialog({
      showCloseButton: false,
      backgroundColorId: colorIds.secondaryFill,
      // On phones it stands on the bars that are there.
      useRootOverlay: !isWideScreen,
      ...(isWideScreen && {
        positionOffsets: { bottom: nowPlayingBarTotalHeight },
        insetsInOverlay: { start: pageMargin + sides.start, end: pageMargin + sides.end },
      }),
      build: () => (
        <ConnectivityReloadPrompt
          state={state}
          showDownloads={
            core.downloadManager.hasDownloads ? () => Navigate.downloadBrowser(context) : undefined
          }
        />
      ),
    })
    dialogs?.show(context, dialog, dialogId)
    // Runs when opens turns false or the view goes away; in the second case the context is no
    // longer mounted, and the dialog closes immediately.
    return () => dialogs?.close(dialogId, { immediately: !context.mounted })
  }, [opens])
  return null
}

export type ReloadPromptKind = 'offline' | 'server' | 'retry'

/** What keeps pages from loading; none when the user wants it so. */
function reloadPromptKindOf(facts: Facts): ReloadPromptKind | undefined {
  // The order matters: the chosen offline mode silences everything, then a lost connection
  // outranks what is known of the server. What remains is 'retry', which also stands for an
  // unreachable cloud, even when the status says that the server is unavailable.
  const { connection } = facts
  if (connection.offlineMode) return undefined
  if (!connection.online) return 'offline'
  const answer = screenAnswer(facts)
  const isServer = answer === 'serverUnreachable' || connectivityStatusOf(facts) === 'serverUnavailable'
  return isServer && answer !== 'cloudUnreachable' ? 'server' : 'retry'
}

/** In less, the title or what follows it would be cut: the button then stands below them. */
function leastTextWidth(title: string, subtitle: string, context: ViewContext): number {
  // Grows in steps of 4 until neither text is cut: if both first fit at 101, the result is 104. It
  // stops at 320 even if something is still cut.
  let width = 60
  // Reads width anew at each call, so the loop below tests the width it has just reached.
  const isCut = (children: string, textThemeId: string, scaleFactor?: number) => {
    const look = { children, textThemeId, maxTextLines: 2, wordsMustFit: true, scaleFactor }
    return computeTextSize(look, width, context).exceeded
  }
  // Only the second follows the text size that the user has set.
  const isTooNarrow = () =>
    isCut(title, textThemeIds.body('bodyText1', true)) || isCut(subtitle, styleIds.text.body3, 1)
  // No phone is narrower than 320.
  while (width < 320 && isTooNarrow()) width += 4
  return width
}

function ConnectivityReloadPrompt({
  state,
  showDownloads,
}: {
  state: PageState
  showDownloads: (() => void) | undefined
}) {
  const s = useS()
  const context = useViewContext()
  const { connectivity } = useCore()
  const kind = useConnectivity(reloadPromptKindOf)
  useListenable(state)
  // Empties the prompt as soon as content comes or offline mode is turned on, without waiting for
  // Prompter to close the dialog.
  if (!kind || !state.hasNothingToShow) return null
  // Each pair is the title and the line below it.
  const texts = {
    offline: [s.offline, s.reconnectAndTryAgain],
    server: [s.cantConnectToYourTarnServer, s.checkYourTarnServerAndTryAgain],
    retry: [s.somethingWentWrong, s.tryAgain],
  } as const
  const [title, subtitle] = texts[kind]
  const plain = (text: string): StyleRunSpec => ({
    text,
    textThemeId: styleIds.text.body3,
    colorId: colorIds.secondaryText,
  })
  // Undefined when there are no downloads; the subtitle then stands alone.
  const downloads = showDownloads && [
    plain(s.orListenToYour),
    {
      text: s.downloadsTryAgain,
      textThemeId: styleIds.text.body3,
      linkThemeId: styleIds.textLink.primary,
      onTap: showDownloads,
    },
  ]
  // The same words as in the runs above, as one string for measuring. The two must stay alike, or
  // the width would be worked out for a text other than the one shown.
  const wayToDownloads = showDownloads ? s.orListenToYour + s.downloadsTryAgain : ''
  // Loads the page again and also has the connection probed, so that the facts which choose the
  // prompt's words can be renewed too.
  const retry = () => {
    state.reload('interactive')
    connectivity.probeForUser()
  }
  // The measured width is the flex basis of the text, and the row may wrap. With a basis of 104, a
  // gap of 16 and a button 90 wide, a row of 210 or more holds both; in a narrower one the button
  // goes below. Only 'retry' has a button: the other kinds tell the user what to put right first.
  return (
    <View
      testID="page_reload_prompt"
      accessibilityRole="alert"
      style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 16 }}
    >
      <View style={{ flex: 1, flexBasis: leastTextWidth(title, subtitle + wayToDownloads, context), gap: 4 }}>
        <BodyText bodyTextType="bodyText1" highlightValue maxTextLines={2}>
          {title}
        </BodyText>
        <MultiRunStyledText maxTextLines={2} styleRunSpecs={[plain(subtitle), ...(downloads ?? [])]} />
      </View>
      {kind === 'retry' && (
        <PrimaryButton automationId="page_reload_retry" onTap={retry}>
          {s.retry}
        </PrimaryButton>
      )}
    </View>
  )
}

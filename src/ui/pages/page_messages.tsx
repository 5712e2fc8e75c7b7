import type { ReactNode } from 'react'
import {
  connectivityStatusOf,
  offlineModeOn,
  type ScreenAnswer,
  screenAnswer,
} from '#src/connectivity/network/answers/screen_answer.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText, type BodyTextType } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme, useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { type PageState, pageStateKey } from '#src/ui/page_states/page_state.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

const centred = { alignItems: 'center', alignSelf: 'center', maxWidth: '100%' } as const
/** In a scroller it takes what is left of the window. */
const filling = { flexGrow: 1, justifyContent: 'center', padding: 16 } as const

export interface NoContentIndicatorProps {
  icon?: ReactNode
  message: string
  messageTextType?: BodyTextType
  messageAutomationId?: string
  /** What a person can do about it. */
  actionLabel?: string
  action?: () => void
  actionAutomationId?: string
}

/** In the place of a list that is empty. */
export function NoContentIndicator({
  icon,
  message,
  messageTextType = 'bodyText1',
  messageAutomationId,
  actionLabel,
  action,
  actionAutomationId,
}: NoContentIndicatorProps) {
  const isLight = useTheme()?.brightnessBias === 'light'
  return (
    <View style={[centred, filling]}>
      <View style={{ color: isLight ? '#2c2c2e80' : '#ffffff80' }}>{icon}</View>
      <BodyText
        bodyTextType={messageTextType}
        color={isLight ? '#2c2c2c99' : '#ffffff99'}
        alignment="center"
        automationId={messageAutomationId}
      >
        {message}
      </BodyText>
      {actionLabel && (
        <PrimaryButton automationId={actionAutomationId} onTap={action} style={{ marginTop: 24 }}>
          {actionLabel}
        </PrimaryButton>
      )}
    </View>
  )
}

export interface GenericLoadErrorIndicatorProps {
  icon: ReactNode
  title: string
  message: string
}

/** In the place of a page whose object isn't there. */
export const GenericLoadErrorIndicator = ({ icon, title, message }: GenericLoadErrorIndicatorProps) => (
  <View
    testID="page_load_error"
    style={[
      centred,
      { width: 245, paddingVertical: 48, gap: 8, color: useThemeColor(colorIds.secondaryText) },
    ]}
  >
    {icon}
    <BodyText bodyTextType="bodyText2" highlightValue alignment="center" colorId={colorIds.secondaryText}>
      {title}
    </BodyText>
    <BodyText bodyTextType="bodyText2" alignment="center" colorId={colorIds.secondaryText}>
      {message}
    </BodyText>
  </View>
)

// — Searches and lists without results —

export type ResultsErrorType = 'noResultsFound' | 'poorConnection' | 'offline' | 'coreNotAvailable'

const withoutServer: readonly ScreenAnswer[] = ['serverUnreachable', 'cloudUnreachable']

/** What keeps results from coming. */
export function connectionErrorTypeOf(facts: Facts): ResultsErrorType {
  const status = connectivityStatusOf(facts)
  if (withoutServer.includes(screenAnswer(facts)) || status === 'serverUnavailable') return 'coreNotAvailable'
  return status === 'available' ? 'poorConnection' : 'offline'
}

const icons: Record<ResultsErrorType, { name: IconName; size: number }> = {
  noResultsFound: { name: 'noResults', size: 39 },
  poorConnection: { name: 'offline', size: 45 },
  offline: { name: 'offline', size: 45 },
  coreNotAvailable: { name: 'offline', size: 45 },
}

export interface ResultsErrorIndicatorProps {
  /** Worked out unless it is given. */
  errorType?: ResultsErrorType
  /** That of the page around unless told otherwise. */
  pageState?: PageState
}

/** Says why there are no results: because there are none, or because the server can't be asked. */
export function ResultsErrorIndicator(props: ResultsErrorIndicatorProps) {
  const s = useS()
  const nearest = useInherited(pageStateKey)
  const { pageState = nearest } = props
  useListenable(pageState)
  const connectionError = useConnectivity(connectionErrorTypeOf)
  const { errorType = pageState?.loadFailed ? connectionError : 'noResultsFound' } = props
  const captions: Record<ResultsErrorType, string> = {
    noResultsFound: s.noResultsFound,
    poorConnection: s.poorConnection,
    offline: s.youreOffline,
    coreNotAvailable: s.cantConnectToYourTarnServer,
  }
  return (
    <View
      accessibilityRole="alert"
      style={[centred, filling, { color: useThemeColor(colorIds.emptyContent) }]}
    >
      <Icon {...icons[errorType]} style={{ marginBottom: 11 }} />
      <BodyText
        bodyTextType="bodyText2"
        colorId={colorIds.emptyContent}
        alignment="center"
        automationId="search_error_message"
      >
        {captions[errorType]}
      </BodyText>
      {errorType === 'poorConnection' && pageState && (
        <PrimaryButton automationId="search_retry" onTap={() => pageState.reload()} style={{ marginTop: 24 }}>
          {s.retry}
        </PrimaryButton>
      )}
    </View>
  )
}

/** For `loadingError`: says why a page that has nothing to show stays so until the phone is online again. */
export const missingServerError = ({ hasNothingToShow }: PageState): ReactNode =>
  hasNothingToShow && <MissingServer />

/** Unless the user wants to be offline, the page's frame says what is wrong, and offers to load it again. */
const MissingServer = () =>
  useConnectivity(offlineModeOn) && (
    <View style={{ paddingVertical: 48 }}>
      <ResultsErrorIndicator errorType="offline" />
    </View>
  )

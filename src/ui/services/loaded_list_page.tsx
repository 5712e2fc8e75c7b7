import type { ReactNode } from 'react'
import { apiResponseOf, isFailure } from '#src/connectivity/services/api_response.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { Loggers } from '#src/logging/logging_category.ts'
import { useConnectivity } from '#src/ui/connectivity_app_providers.tsx'
import { LoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import {
  BaseViewAllPage,
  type BaseViewAllPageProps,
  ViewAllRow,
} from '#src/ui/object_pages/view_all_page.tsx'
import { searched } from '#src/ui/object_pages/view_all_search.ts'
import {
  connectionErrorTypeOf,
  NoContentIndicator,
  ResultsErrorIndicator,
} from '#src/ui/pages/page_messages.tsx'

export interface LoadedListPageProps<T>
  extends Pick<BaseViewAllPageProps, 'title' | 'overline' | 'keepsOverlineCase'> {
  pageLabel: string
  tabId: string
  load: () => Promise<readonly T[]>
  /** For the log, which says nothing of it otherwise. */
  failureText?: string | undefined
  /** By which a search finds it. */
  textsOf: (item: T) => readonly string[]
  /** `fromHere`: it and those below it, as they are shown. */
  row: (item: T, fromHere: readonly T[]) => ReactNode
  /** In place of the rows of an empty list. */
  emptyMessage?: string
  /** Above the rows; there is no count before the list has come. */
  head?: (count: number | undefined) => ReactNode
}

/** A page with a list that is loaded once, when the page opens. */
export function LoadedListPage<T>({
  pageLabel,
  tabId,
  load,
  failureText,
  textsOf,
  row,
  emptyMessage,
  head,
  ...titles
}: LoadedListPageProps<T>) {
  const s = useS()
  const loadOnce = async () => {
    const answer = await apiResponseOf(load)
    if (isFailure(answer) && failureText) Loggers.system.warning(`${failureText}: ${answer.error}`)
    return answer
  }
  const answer = usePromised(loadOnce, undefined)
  const hasFailed = answer !== undefined && isFailure(answer)
  const items = answer && !isFailure(answer) ? answer.data : undefined
  const connectionError = useConnectivity(connectionErrorTypeOf)
  return (
    <BaseViewAllPage
      {...titles}
      pageLabel={pageLabel}
      viewAllTabs={searchText => {
        const shown = searched(items ?? [], searchText, textsOf)
        return [
          {
            id: tabId,
            title: '',
            leading: (
              <>
                {head?.(hasFailed ? 0 : items?.length)}
                {!answer && <LoadingIndicator indicatorType="shortInline" isVisible />}
                {hasFailed && <ResultsErrorIndicator errorType={connectionError} />}
                {items?.length === 0 && <NoContentIndicator message={emptyMessage ?? s.noItemsToDisplay} />}
              </>
            ),
            itemCount: shown.length,
            itemBuilder: index => <ViewAllRow>{row(shown[index]!, shown.slice(index))}</ViewAllRow>,
          },
        ]
      }}
    />
  )
}

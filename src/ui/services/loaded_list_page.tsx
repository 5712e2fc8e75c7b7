import { type ReactNode, useEffect, useState } from 'react'
import { useS } from '#src/l10n/localizations.tsx'
import { BaseViewAllPage, type BaseViewAllPageProps, ViewAllRow } from '#src/ui/details/view_all_page.tsx'
import { searched } from '#src/ui/details/view_all_search.ts'
import { NoContentIndicator, ResultsErrorIndicator } from '#src/ui/pages/page_messages.tsx'
import { LoadingIndicator } from '#src/ui/scaffold/loading_indicators.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { LoadedList, type LoadedListValue } from './loaded_list.ts'

export interface LoadedListPageProps<T>
  extends Pick<BaseViewAllPageProps, 'title' | 'overline' | 'keepsOverlineCase'> {
  pageLabel: string
  tabId: string
  load: () => Promise<readonly T[]>
  /** By which a search finds it. */
  textsOf: (item: T) => readonly string[]
  /** `fromHere`: it and those below it, as they are shown. */
  row: (item: T, fromHere: readonly T[]) => ReactNode
  /** In place of the rows of an empty list. */
  emptyMessage?: string
  /** Above the rows. */
  head?: (value: LoadedListValue<T>) => ReactNode
}

/** A page with a list that is loaded once, when the page opens. */
export function LoadedListPage<T>({
  pageLabel,
  tabId,
  load,
  textsOf,
  row,
  emptyMessage,
  head,
  ...titles
}: LoadedListPageProps<T>) {
  const [list] = useState(() => new LoadedList(pageLabel, load))
  useEffect(() => () => list.dispose(), [list])
  const value = useValue(list)
  const items = typeof value === 'string' ? [] : value
  return (
    <BaseViewAllPage
      {...titles}
      pageLabel={pageLabel}
      viewAllTabs={searchText => {
        const shown = searched(items, searchText, textsOf)
        return [
          {
            id: tabId,
            title: '',
            leading: (
              <>
                {head?.(value)}
                <ListNotice value={value} emptyMessage={emptyMessage} />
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

export interface ListNoticeProps {
  value: LoadedListValue<unknown>
  emptyMessage?: string | undefined
}

/** In place of the rows while there are none; a search that finds nothing leaves the list empty. */
export function ListNotice({ value, emptyMessage }: ListNoticeProps) {
  const s = useS()
  if (value === 'loading') return <LoadingIndicator indicatorType="shortInline" isVisible />
  if (value === 'failed') return <ResultsErrorIndicator errorType="noResultsFound" />
  return value.length === 0 && <NoContentIndicator message={emptyMessage ?? s.noItemsToDisplay} />
}

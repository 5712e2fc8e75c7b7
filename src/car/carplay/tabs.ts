import type { RootState, ScreenKind, SectionData } from '#platform/car/carplay_api.ts'
import { type PlainMessage, S } from '#src/l10n/s.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { CarConnection } from '../connection.ts'
import { connectionNotice } from '../connection_notice.ts'
import { nothing, opening, row } from './screens/rows.ts'

interface Tab {
  readonly tabId: string
  readonly title: PlainMessage
  /** The car has icons of its own. */
  readonly systemIconName: string
}

/** The screens that lead a tab, in the order of the tabs. */
const tabs: Readonly<Partial<Record<ScreenKind, Tab>>> = {
  home: { tabId: 'home', title: 'home', systemIconName: 'house' },
  search: { tabId: 'search', title: 'search', systemIconName: 'magnifyingglass' },
  libraryRoot: { tabId: 'myLibrary', title: 'myLibrary', systemIconName: 'music.note.list' },
  downloads: { tabId: 'downloads', title: 'downloads', systemIconName: 'arrow.down.circle' },
}

/** Fails for a car that shows none: it can't show the application. */
export function rootStateWith(mostTabs: number): RootState {
  const all = Object.entries(tabs) as [ScreenKind, Tab][]
  const shown = all.slice(0, mostTabs)
  if (shown.length < all.length) {
    const dropped = all.length - shown.length
    Loggers.carPlayV2.warning(
      `root exceeded the CarPlay tab cap: ${all.length} tabs → dropped ${dropped} (cap: ${mostTabs})`,
    )
  }
  if (shown.length === 0) throw new RangeError('tabs: ready state requires at least one tab')
  return {
    kind: 'ready',
    tabs: shown.map(([kind, tab]) => ({ ...tab, title: S.current[tab.title], screenRef: { kind } })),
  }
}

const words = { noCore: 'noProfileSelected', connecting: 'carPlayConnectingDownloadsAvailable' } as const

/** Why the library can't be had, on a screen that leads a tab, with the tab's title; none while it can. */
export function tabNotice(
  kind: ScreenKind,
  connection: CarConnection,
): { readonly tabTitle: string; readonly section: SectionData } | undefined {
  const tab = tabs[kind]
  const notice = tab && connectionNotice(connection, words, kind === 'downloads')
  if (!notice) return undefined
  const { title, subtitle, opensDownloads } = notice
  const action = opensDownloads ? opening('downloads', title) : nothing
  const looks = { subtitle, enabled: opensDownloads }
  return {
    tabTitle: S.current[tab.title],
    section: { rows: [row('structural-state', title, action, looks)] },
  }
}

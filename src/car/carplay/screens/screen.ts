import type { RowData, ScreenData, SectionData } from '#platform/car/carplay_api.ts'
import { S } from '#src/l10n/s.ts'
import type { CarConnection } from '../../connection.ts'
import type { CarPlaySources } from '../facades.ts'
import type { CarPlayLimits } from '../limits.ts'

/** What is on a screen. Which of the open ones it is, only the car knows. */
export interface Screen {
  readonly title: string
  readonly sections: readonly SectionData[]
  readonly emptySubtitle?: string | undefined
  /** Offers the car's own assistant. */
  readonly showAssistantCell?: boolean
}

export interface ScreenRequest {
  readonly sources: CarPlaySources
  readonly limits: CarPlayLimits
  readonly connection: CarConnection
  /** Of the thing that the screen is about, or of a part of a long list. */
  readonly id?: string | undefined
}

export type ScreenBuilder = (request: ScreenRequest) => Screen | Promise<Screen>
/** Builds the screen of one thing. */
export type DetailBuilder = (request: ScreenRequest & { readonly id: string }) => Promise<Screen>

/** One without rows says why. */
export function listScreen(
  title: string,
  rows: readonly RowData[],
  emptySubtitle = S.current.noItemsToDisplay,
): Screen {
  return rows.length > 0 ? { title, sections: [{ rows }] } : { title, sections: [], emptySubtitle }
}

/** Where a thing stands on a screen twice, the car can still tell the rows apart. */
function withOwnIds(sections: readonly SectionData[]): readonly SectionData[] {
  const counts = new Map<string, number>()
  const withOwnId = (row: RowData): RowData => {
    const count = (counts.get(row.rowId) ?? 0) + 1
    counts.set(row.rowId, count)
    return count > 1 ? { ...row, rowId: `${row.rowId}#${count}` } : row
  }
  return sections.map(section => ({ ...section, rows: section.rows.map(withOwnId) }))
}

export const screenData = (
  screenId: string,
  { sections, showAssistantCell = false, ...screen }: Screen,
): ScreenData => ({ screenId, ...screen, sections: withOwnIds(sections), showAssistantCell })

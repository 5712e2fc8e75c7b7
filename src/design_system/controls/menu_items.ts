import type { ReactNode } from 'react'
import type { Insets } from '../themes/theme_specs.ts'

interface Entry {
  /** What the menu tells when it is chosen. Several may share the empty one. */
  identifier: string
  /** Goes along to whoever handles the choice. */
  auxInfo?: unknown
  /** False: it looks unavailable, and can't be chosen. */
  selectable?: boolean
  /** False: it can't be chosen, though it looks like all others. */
  tappingEnabled?: boolean
  automationId?: string
}

/** An entry with a view of its own. */
export interface IdentifierMenuItemPair extends Entry {
  item: ReactNode
  /** What it reads, for the button that shows the choice and for the log. */
  title?: string
  /** Around the view in a drawer menu. */
  padding?: Insets
}

/** An entry that is a text. */
export interface IdentifierMenuTitlePair extends Entry {
  title: string
  item?: undefined
}

/** A line between entries. */
export type SeparatorMenuItemInfo = 'separator'

/** What drawer menus and pop-up menus are made of. */
export type BaseMenuItemInfo = IdentifierMenuItemPair | IdentifierMenuTitlePair | SeparatorMenuItemInfo

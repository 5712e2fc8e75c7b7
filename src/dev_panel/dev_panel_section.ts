import type { ComponentType } from 'react'
import type { Core } from '#src/core/core.ts'
import { inheritedKey } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** One line of the table in `sections.tsx`. What it has to say in passing goes to `messagesKey`, which the panel has around it. */
export interface DevPanelSection {
  /** Its heading, and the name by which it is pinned. */
  readonly title: string
  /** On the screen only while a person has the section open: what it follows, it leaves when it goes. */
  readonly Content: ComponentType<{ core: Core }>
  /** A control beside the heading. */
  readonly Action?: ComponentType
  /** Always shown unless told otherwise. Asked whenever the list is built. */
  readonly isShown?: () => boolean
}

/** Of the view that opened the panel, for what is to outlast it. */
export const openerKey = inheritedKey<ViewContext>('opener of the developer panel')

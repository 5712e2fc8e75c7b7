import { S } from '#src/l10n/s.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

export const playActionTitle = (action: PlayAction, context: Pick<ViewContext, 'read'>): string =>
  S.of(context)[action === 'queue' ? 'addToQueue' : action]

import { PlainPage } from '#src/ui/app_body/plain_page.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Route } from '#toolkit/views/route.ts'

/** The player, over everything else. It still only says its name. */
export const NowPlayingDrawer = {
  show(context: ViewContext, { openQueue = false } = {}): void {
    const name = openQueue ? 'Queue' : 'Now Playing'
    void context.navigator?.root.push(new Route({ build: () => <PlainPage name={name} /> }))
  },
}

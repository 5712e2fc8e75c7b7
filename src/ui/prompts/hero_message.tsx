import { useEffect, useRef } from 'react'
import { unawaited } from '#common/failures.ts'
import { MessageModal } from '#src/design_system/controls/drawers/message_modal.tsx'
import type { Template } from '#src/records/message_records.ts'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { Overlays } from '#src/ui/overlays/overlays.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'
import { useCore } from '../core_scope.tsx'

const side = { paddingStart: 16, paddingEnd: 16, paddingTop: 0 } as const

/** Whether the call to action is to be followed. */
async function showHeroMessage(context: ViewContext, template: Template): Promise<boolean> {
  const { title, body, ctaText = '' } = template
  const isAccepted = await showDialog<boolean>(context, route => (
    <View style={{ maxHeight: '100%', padding: 16 }}>
      <MessageModal
        title={title}
        message={body}
        buttonLabel={ctaText}
        onButtonPressed={() => route.close(true)}
        onClose={() => route.close(false)}
        titlePadding={{ ...side, paddingBottom: 11 }}
        messagePadding={{ ...side, paddingBottom: 24 }}
        buttonPadding={{ ...side, paddingBottom: 16 }}
      />
    </View>
  ))
  return isAccepted === true
}

/** Shows what the maker has to tell everybody: once, and however it is closed, it doesn't come back. */
export function useHeroMessages(context: ViewContext): void {
  const { messagingManager } = useCore()
  const isShowing = useRef(false)
  const show = async () => {
    if (isShowing.current) return
    isShowing.current = true
    try {
      const overlays = Overlays.of(context)
      for (;;) {
        await overlays?.untilFree()
        // Another one may have come in the meantime.
        const message = context.mounted ? messagingManager.getHeroMessage() : undefined
        if (!message) return
        const isAccepted = await showHeroMessage(context, message.template)
        // A lockout took it away, or the end of the application: maybe unread.
        if (!context.mounted || overlays?.isLocked) continue
        if (isAccepted) messagingManager.markMessageAsEngaged(message)
        messagingManager.deleteMessage(message)
        if (isAccepted && message.template.ctaUrl) openWebPage(message.template.ctaUrl)
      }
    } finally {
      isShowing.current = false
    }
  }
  const follow = () => unawaited(show(), 'showing a message of the maker')
  useBusEventHandler('messaging.updated_messages', follow)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, for one that came before the application was seen
  useEffect(follow, [])
}

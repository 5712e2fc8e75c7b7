/*
 * Shows the messages the messaging manager holds and passes what the user does with them back to
 * it. The page state copies the list from the manager at the start and at each of its
 * notifications, then notifies its own listeners, and the body draws one tile per message. Tiles
 * never change that list themselves: engaging or closing one only calls the manager, so the rows
 * change when the manager notifies again.
 */
import { useEffect } from 'react'
import type { Core } from '#src/core/core.ts'
import type { Message } from '#src/database/message.ts'
import { useS } from '#src/l10n/localizations.tsx'
import {
  BaseBrowserPage,
  BrowserBody,
  BrowserRows,
  useBrowserPlaceholder,
} from '#src/ui/browsers/browser_page.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { InboxMessageTile } from '#src/ui/objects/inbox.tsx'
import { NullPageState } from '#src/ui/page_states/page_state.ts'
import { usePageState } from '#src/ui/pages/base_page.tsx'

/** What the maker has written to the user, the newest first. */
class MessagePageState extends NullPageState {
  messages: readonly Message[] = []
  readonly #leave: () => void

  constructor({ messagingManager }: Pick<Core, 'messagingManager'>) {
    super('MessagePage')
    // One closure serves as first load and as listener, and `#leave` hands back this same
    // function, since removing a listener needs the very reference that was added.
    const load = () => {
      this.messages = messagingManager.getInboxMessages()
      this.notifyListeners()
    }
    messagingManager.addListener(load)
    this.#leave = () => messagingManager.removeListener(load)
    load()
  }

  override dispose(): void {
    // Unsubscribes before the base class is disposed, so that no later change in the manager calls
    // `notifyListeners` on a disposed state.
    this.#leave()
    super.dispose()
  }
}

/** The inbox. What was in it while it was open isn't new any more. */
export const MessagePage = () => (
  <BaseBrowserPage
    pageLabel="Message"
    createPageState={core => new MessagePageState(core)}
    isSupportingInteractiveRefresh={false}
    automationIdPrefix="messages"
  >
    <Messages />
  </BaseBrowserPage>
)

function Messages() {
  const s = useS()
  const { messagingManager } = useCore()
  const messages = usePageState(MessagePageState)?.messages ?? []
  const { end } = usePageMargins()
  // The effect does nothing on mounting and only returns its cleanup, so messages are marked as
  // seen when the view goes away. Marking them at the start would end their being new while the
  // user is still looking.
  useEffect(() => () => messagingManager.markMessagesAsSeen(), [messagingManager])
  const placeholder = useBrowserPlaceholder({
    isNotEmpty: messages.length > 0,
    noContent: { icon: 'inbox', description: s.youDontHaveAnyNotificationsInYourInbox },
  })
  return (
    <BrowserBody title={s.notifications} hasFilterField={false} placeholder={placeholder}>
      <BrowserRows
        itemCount={messages.length}
        renderRow={index => {
          // An index without a message gives undefined, and the row then stays empty.
          const message = messages[index]
          return (
            message && (
              <InboxMessageTile
                key={message.id}
                message={message}
                padding={{ paddingEnd: end }}
                onAction={() => messagingManager.markMessageAsEngaged(message)}
                onClosed={() => messagingManager.deleteMessage(message)}
              />
            )
          )
        }}
      />
    </BrowserBody>
  )
}

/*
 * Draws one inbox message as a tile that can be dismissed, and an icon that leads to the messages
 * while there are some. The tile keeps its own dismissed flag and reports to its owner through two
 * callbacks: `onAction` at the tap on the button, `onClosed` when the dismiss wrapper says that
 * the tile has gone. The icon holds no state: it follows the messaging manager and reads from it
 * whether there are messages and whether some are unread.
 */
import { useState } from 'react'
import type { Message } from '#src/database/message.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { SurfaceContainer } from '#src/design_system/controls/surfaces.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { AnimatedTileDismiss } from '#src/design_system/controls/timed_displays.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { isNew } from '#src/messaging/messaging_manager.ts'
import { IndicatorCircle } from '#src/ui/controls/indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { GenericNotificationBadge } from '#src/ui/prompts/notification_badge.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

export interface InboxMessageTileProps {
  message: Message
  /** It was dismissed, and has gone. */
  onClosed: () => void
  /** Its call to action is followed. */
  onAction: () => void
  /**
   * Lies around the card but inside the dismiss wrapper, so the gap belongs to what is dismissed.
   */
  padding?: Partial<Insets>
}

/** What the maker has to say. */
export function InboxMessageTile({ message, onClosed, onAction, padding }: InboxMessageTileProps) {
  const s = useS()
  // Closing takes two steps. The tap on the close icon only sets this flag, which puts the wrapper
  // into 'dismissed' and takes pointer events from the content, so a tile on its way out can't be
  // closed twice or followed. The owner hears of it later, from the wrapper. Nothing sets the flag
  // back, so an instance that was dismissed can't be reused for another message.
  const [isDismissed, setDismissed] = useState(false)
  const { title, body, ctaText, ctaUrl } = message.template
  const act = () => {
    // The owner hears of the tap before the page opens; if this throws, the page isn't opened.
    onAction()
    // The assertion holds because `act` is handed only to the button, which is drawn only when
    // both `ctaText` and `ctaUrl` are filled. Another caller would need the same check.
    openWebPage(ctaUrl!)
  }
  return (
    <AnimatedTileDismiss dismissState={isDismissed ? 'dismissed' : 'normal'} onDismissed={onClosed}>
      <View pointerEvents={isDismissed ? 'none' : undefined} style={padding}>
        <SurfaceContainer surfaceStyle="standard" style={{ padding: 16 }}>
          <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end' }}>
            {isNew(message) && (
              <View style={{ flex: 1, flexDirection: 'row', alignItems: 'center', gap: 6 }}>
                <IndicatorCircle diameter={9} colorId={colorIds.action} />
                <BodyText bodyTextType="bodyText3" colorId={colorIds.action}>
                  {s.newIndicator}
                </BodyText>
              </View>
            )}
            <InteractiveIcon
              icon="close"
              accessibilityLabel={s.close}
              automationId="inbox_message_close"
              onTap={() => setDismissed(true)}
            />
          </View>
          <SerifHeadingText headingType="heading5" style={{ marginTop: 9 }}>
            {title}
          </SerifHeadingText>
          <BodyText bodyTextType="bodyText2" style={{ marginTop: 12 }}>
            {body}
          </BodyText>
          {ctaText && ctaUrl && (
            <PrimaryButton
              automationId="inbox_message_action"
              onTap={act}
              style={{ alignSelf: 'flex-end', marginTop: 24, marginEnd: 8 }}
            >
              {ctaText}
            </PrimaryButton>
          )}
        </SurfaceContainer>
      </View>
    </AnimatedTileDismiss>
  )
}

/** Leads to the messages, and marks that some haven't been read. It is there while there are any. */
export function InboxStatusIcon() {
  const context = useViewContext()
  const s = useS()
  const { messagingManager } = useCore()
  // Both flags are read from the manager while rendering, so the icon and its badge need this to
  // change along with it.
  useListenable(messagingManager)
  const open = () => {
    // Asked again at the tap, since the messages may have gone after the last render; the tap then
    // does nothing.
    if (messagingManager.hasInboxMessages) Navigate.messages(context)
  }
  return (
    <UiLogPoint subItemDescription="Go To Inbox">
      <AnimatedContentSwapper>
        {messagingManager.hasInboxMessages && (
          <View key="inbox">
            <InteractiveIcon
              size={29}
              hitAreaPadding={{ paddingHorizontal: 16 }}
              defaultColorId={colorIds.secondaryText}
              automationId="home_inbox"
              accessibilityLabel={s.notifications}
              iconWidget={
                <GenericNotificationBadge visible={messagingManager.hasUnreadMessages} start={12} top={19}>
                  <Icon name="inbox" size={29} />
                </GenericNotificationBadge>
              }
              onTap={open}
            />
          </View>
        )}
      </AnimatedContentSwapper>
    </UiLogPoint>
  )
}

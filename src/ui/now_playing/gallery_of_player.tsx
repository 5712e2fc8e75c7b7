/*
 * Shows the full player, the bar and the tablet footer together in the gallery. One set of actions
 * serves the three, so the button, the bar and the footer open the same drawer. They run on the
 * core that the gallery of the queue also uses, so what is changed in one is met again in the
 * other.
 */
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { ModelessDialogToastManagerProvider } from '#src/ui/toasts/toasts.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { playingCore } from './gallery_of_queue.tsx'
import { NowPlayingBar } from './now_playing_bar.tsx'
import { NowPlayingDrawer } from './now_playing_drawer.tsx'
import { TabletFooter } from './tablet_footer.tsx'

function Player() {
  const context = useViewContext()
  // Opening the queue is opening the player with openQueue set. Nothing on this page depends on
  // whether the bar is visible, so that callback does nothing.
  const actions = {
    showNowPlaying: () => NowPlayingDrawer.show(context),
    showQueue: () => NowPlayingDrawer.show(context, { openQueue: true }),
    onVisibilityChange: () => {},
  }
  return (
    <View ref={context.ref}>
      <Section title="The player: a drawer on phones, a page on tablets">
        <View style={wrapped}>
          <PrimaryButton automationId="open_player" onTap={actions.showNowPlaying}>
            Player
          </PrimaryButton>
        </View>
      </Section>
      <Section title="NowPlayingBar">
        <View style={{ height: 86, justifyContent: 'flex-end' }}>
          <NowPlayingBar {...actions} />
        </View>
      </Section>
      <Section title="TabletFooter">
        <TabletFooter {...actions} automationId="tablet_footer" />
      </Section>
    </View>
  )
}

/**
 * The core is asked for within the function, so loading this module alone doesn't start the
 * samples. The scopes lie around the player because its views and the drawers opened from its
 * context look upwards for them.
 */
export const playerPages: GalleryPage[] = routedPages('player', () => (
  <SampleCoreScope core={playingCore()}>
    <TabletLayoutsScope>
      <ModelessDialogToastManagerProvider>
        <Player />
      </ModelessDialogToastManagerProvider>
    </TabletLayoutsScope>
  </SampleCoreScope>
))

/*
 * Shows the queue's drawer, its radio bar and the lyrics in the gallery, and owns the playing core
 * that the player's pages share.
 */
import { unawaited } from '#common/failures.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { ModelessDialogToastManagerProvider } from '#src/ui/toasts/toasts.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { LyricsDisplayContainer } from './lyrics/lyrics_display.tsx'
import { NowPlayingQueueDrawer } from './queue/queue_drawer.tsx'
import { TarnRadioBar } from './radio/radio_bar.tsx'
import { PlayingCore } from './testing/playing_core.ts'

/**
 * Kept for as long as the module is loaded, so going from page to page neither restarts the music
 * nor makes a second queue.
 */
let core: PlayingCore | undefined

/** Plays as soon as somebody looks. */
export function playingCore(): PlayingCore {
  // The core is stored before it plays, so a second call during the start gets the same one. It is
  // called while rendering and can't wait: the caller may get a core whose queue is still empty.
  if (!core) {
    core = new PlayingCore()
    unawaited(core.play(12, 4), 'playing samples')
  }
  return core
}

function Queue() {
  const context = useViewContext()
  return (
    <View ref={context.ref}>
      <Section title="The queue and its radio">
        <View style={wrapped}>
          <PrimaryButton automationId="open_queue" onTap={() => NowPlayingQueueDrawer.show(context)}>
            Queue
          </PrimaryButton>
        </View>
        <TarnRadioBar size="tablet" />
      </Section>
      <Section title="Lyrics">
        <View style={{ height: 400 }}>
          <LyricsDisplayContainer isEnabled />
        </View>
      </Section>
    </View>
  )
}

/**
 * Asks for the core within the function too; whichever gallery page is rendered first creates it.
 */
export const queuePages: GalleryPage[] = routedPages('play queue', () => (
  <SampleCoreScope core={playingCore()}>
    <ModelessDialogToastManagerProvider>
      <Queue />
    </ModelessDialogToastManagerProvider>
  </SampleCoreScope>
))

/*
 * Sets up gallery pages for trying the download questions and some floating dialogs without real
 * downloads. A faked core is given to the prompts through the scope around them, and a button
 * opens each one. The fakes answer with fixed values, so the numbers set here show up in the
 * questions. They are cast to the real types, so the compiler won't tell when a prompt starts to
 * need a member that they lack.
 */
import type { Core } from '#src/core/core.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { StandardTextField } from '#src/design_system/controls/inputs/text_fields.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import type { Album } from '#src/library/objects/album.ts'
import { TestCore, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { showGenericKeyEntry } from '#src/ui/drawers/generic_key_entry.tsx'
import { objectMenusKey } from '#src/ui/menus/object_menus.ts'
import { allObjectMenus } from '#src/ui/object_menus/all_object_menus.tsx'
import { CommonPrompts } from '#src/ui/objects/downloading/download_prompts.tsx'
import { ModelessDialog } from '#src/ui/overlays/modeless_dialog.tsx'
import { ModelessDialogToastManagerProvider } from '#src/ui/toasts/toasts.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { changeDownloadLocation } from './download_location_prompt.tsx'

/**
 * In bytes, 1,073,741,824; the sizes below are multiples of it.
 */
const GB = 2 ** 30
/** A phone on mobile data, and nearly full. */
const core = Object.assign(new TestCore(), {
  connectivity: { networkType: 'mobile' },
  downloadManager: {
    state: 'operational',
    availableDownloadStorageSpace: 8 * GB,
    yellowZoneThreshold: async () => 10 * GB,
    initializeDownload: () => true,
    // Settles after two seconds, which leaves time to see what is shown while the removal runs.
    removeAllDownloadedItems: () => new Promise(resolve => setTimeout(resolve, 2000)),
    downloadedTrackCount: async () => 1204,
    hasDownloadsWithTypeSync: () => true,
    totalDownloadsSize: async () => 3.4 * GB,
    removeAllDownloadsWithType: async () => {},
    locationChange: {
      // There is no `how` here, so `changeDownloadLocation` asks; without 'leaveBehind' among the
      // choices it offers move and delete. The texts get 30 + 5 = 35 tracks and 2 GB, and the note
      // about queued downloads appears.
      plan: async () => ({
        smartTrackCount: 30,
        manualTrackCount: 5,
        movableBytes: 2 * GB,
        pendingManualDownloads: true,
        choices: ['move', 'delete'],
      }),
      // Succeeds whatever is chosen, so the toasts for a failed or stopped move don't come up from
      // this page; after a move the text gets the name of the card.
      run: async () => 'success',
    },
  },
})

/**
 * Only the first track, at index 0, is marked as supporting downloads.
 */
const tracks = ['River', 'The Long Way Down to the Water, As Told by Those Who Stayed', 'Tidewater'].map(
  (title, index) => new Track(core, trackMetadata(title, { title, isDownloadSupported: index === 0 })),
)
const album = {
  objectId: 'album',
  getEstimatedDownloadSize: async () => 3 * GB,
  download: async () => {},
  cancelDownload: async () => false,
} as unknown as Album

function Questions() {
  const context = useViewContext()
  // `name` is both the label and the automation id. `void` drops the result, so prompts that
  // return a promise and those that don't can share this.
  const show = (name: string, ask: () => unknown) => (
    <PrimaryButton automationId={name} onTap={() => void ask()}>
      {name}
    </PrimaryButton>
  )
  const card = { path: '/card', name: 'SD card' }
  return (
    <View ref={context.ref} style={{ alignItems: 'flex-start', gap: 16 }}>
      {show('download', () => CommonPrompts.downloadItem(context, album, tracks))}
      {show('delete all', () => CommonPrompts.deleteAllDownloads(context, () => {}))}
      {show('without smart downloads', () =>
        CommonPrompts.setSmartDownloadsEnabledStateWithWarning(context, false, () => {}),
      )}
      {show('another place', () => changeDownloadLocation(context, 'this phone', card, () => {}))}
      {show('type a value', () =>
        showGenericKeyEntry(context, { label: 'Gain', value: -3.5, format: String, parse: Number }),
      )}
    </View>
  )
}

/** Each with a field, to see where it goes when the phone's keyboard opens. */
function FloatingDialogs() {
  const context = useViewContext()
  return (
    <View ref={context.ref} style={{ alignItems: 'flex-start', gap: 16 }}>
      {(['top', 'center', 'bottom'] as const).map(dialogPosition => {
        const build = () => <StandardTextField hintText={dialogPosition} />
        // Made anew at each render, one for each position; a button shows the dialog from its own
        // render.
        const dialog = new ModelessDialog({ dialogPosition, build, observeViewInsets: true })
        return (
          <PrimaryButton
            key={dialogPosition}
            automationId={dialogPosition}
            onTap={() => dialog.show(context)}
          >
            {dialogPosition}
          </PrimaryButton>
        )
      })}
    </View>
  )
}

/**
 * The core has to enclose the questions, because `changeDownloadLocation` reads its download
 * manager from the context; the floating dialogs are given none.
 */
export const promptPages: GalleryPage[] = [
  // What is asked before something happens.
  ...routedPages('questions about downloads', () => (
    <CoreScope core={core as unknown as Core}>
      <Inherited of={objectMenusKey} value={allObjectMenus}>
        <ModelessDialogToastManagerProvider>
          <Questions />
        </ModelessDialogToastManagerProvider>
      </Inherited>
    </CoreScope>
  )),
  ...routedPages('floating dialogs', () => <FloatingDialogs />),
]

/*
 * Builds the gallery pages for small views about things in the library. It has two pages of its
 * own, one with notices and facts and one with buttons that open questions, and joins them with
 * the pages of the neighbouring gallery modules into one list. Both own pages put the ref of their
 * view context on their outermost View and pass that context to whatever they open. Each is
 * wrapped in the provider for its overlays, the dialog store for the menu and the toast manager
 * for the questions.
 */
import { useState } from 'react'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import { S } from '#src/l10n/s.ts'
import { analyseDuplicateTracks } from '#src/library/playlists/duplicate_tracks.ts'
import { MatchingWait, showModalWaitIndication } from '#src/ui/drawers/modal_wait_indication.tsx'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { ModelessDialogStore } from '#src/ui/overlays/modeless_dialog_manager.tsx'
import { BaseModelessMenuBoxOverlay } from '#src/ui/overlays/modeless_menu_box.tsx'
import { resolveDuplicateTracks } from '#src/ui/prompts/duplicate_track_warning.tsx'
import { CommonHeadphoneBehaviors } from '#src/ui/sound/headphones/custom_headphone_repository.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import { ModelessDialogToastManagerProvider } from '#src/ui/toasts/toasts.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { TwoColumns } from '#toolkit/views/boxes.ts'
import { ArtistImageLink } from './artists/art_director_helper.tsx'
import { artistPages } from './gallery/artists.tsx'
import { collectionPages } from './gallery/collections.tsx'
import { compositionPages } from './gallery/compositions.tsx'
import { discoveryPages } from './gallery/discoveries.tsx'
import { folderPages } from './gallery/folders.tsx'
import { listingPages } from './gallery/listings.tsx'
import { rowPages } from './gallery/rows.tsx'
import { textPages } from './gallery/texts.tsx'
import { MediaMoveProgress } from './media_move_progress.tsx'
import { InformationRow } from './texts/information_table.tsx'

/**
 * A menu with two steps. It starts with the reasons; choosing "It doesn’t fit" keeps it open and
 * moves it on to the details, and another choice closes it.
 */
class SampleMenu extends BaseModelessMenuBoxOverlay {
  protected readonly dialogId = 'sample'
  readonly title = <BodyText bodyTextType="bodyText2">Why was it skipped?</BodyText>
  /**
   * The step that the menu is at, 'reasons' or 'details'. Nothing sets it back, but each tap on
   * the button makes a new SampleMenu, which starts at the reasons again.
   */
  contentKey = 'reasons'
  /**
   * A getter, so that the entries follow contentKey at each reading. The title doubles as the
   * identifier, which is why titles within one step must differ and why the methods below compare
   * titles.
   */
  get menuItems() {
    const titles = this.contentKey === 'reasons' ? ['It doesn’t fit', 'Not now'] : ['Too loud', 'Too slow']
    return titles.map(title => ({ identifier: title, title }))
  }
  /**
   * The text must match the entry in menuItems to the letter, curly apostrophe included; otherwise
   * the first choice would close the menu and the details would never be seen.
   */
  shouldCloseMenuOnSelection(title: string) {
    return title !== 'It doesn’t fit'
  }
  /**
   * Asks the same rule as the closing does, so the step changes exactly for the choice that leaves
   * the menu open.
   */
  onItemSelected(title: string) {
    if (!this.shouldCloseMenuOnSelection(title)) this.contentKey = 'details'
  }
}

function Pieces() {
  const context = useViewContext()
  // Counted in units of 1024 ** 2 bytes: 400 of them are 419430400 bytes, a little under a fifth
  // of the total of 2048.
  const [done, setDone] = useState(400)
  // Stopping merely sets the amount back to 0, so the notice stays on the page and shows an empty
  // progress.
  const move = { name: 'SD card', done: done * 1024 ** 2, total: 2048 * 1024 ** 2, stop: () => setDone(0) }
  // The facts include an empty value and one too long for a line, to show how the table treats
  // both.
  return (
    <View ref={context.ref}>
      <Section title="Downloads that move">
        <MediaMoveProgress move={move} showKeepOpenNote />
      </Section>
      <Section title="Facts">
        <TwoColumns>
          <InformationRow label="Born">1926</InformationRow>
          <InformationRow label="Active">{''}</InformationRow>
          <InformationRow label="From">
            A harbour town with a very long name, which has to go on in another line
          </InformationRow>
        </TwoColumns>
        <ArtistImageLink artistId="sample" />
      </Section>
      <Section title="A menu that leaves the screen usable">
        <PrimaryButton automationId="menu_box" onTap={() => new SampleMenu().show(context)}>
          Choose
        </PrimaryButton>
      </Section>
    </View>
  )
}

/**
 * One button for each question or notice. What the user answers is dropped, since only the look
 * and the flow matter here.
 */
function Questions() {
  const context = useViewContext()
  const s = S.of(context)
  // The name is key, automation id and label at once, so each call needs a different one.
  const show = (name: string, ask: () => void) => (
    <PrimaryButton key={name} automationId={name} onTap={ask}>
      {name}
    </PrimaryButton>
  )
  // Of the two tracks to be added, 'a' is already in the playlist and 'b' is not, so the question
  // has one duplicate and one new track to deal with.
  const duplicates = analyseDuplicateTracks(
    { name: 'Evenings', items: [{ trackId: 'a', playlistItemId: '1' }] },
    ['a', 'b'],
  )
  return (
    <View ref={context.ref} style={{ alignItems: 'flex-start', gap: 16 }}>
      {show('name', () => {
        const options = { hintText: s.newPlaylistNameHint, confirmationString: s.create }
        void new StringInputModal(s.createPlaylist, { ...options, layout: 'widerOnWideScreen' }).show(context)
      })}
      {show('repository', () => void CommonHeadphoneBehaviors.getCustomHeadphoneRepoUrl(context))}
      {show('duplicates', () => void resolveDuplicateTracks(context, duplicates))}
      {show('matching', () => {
        // Cancelling does nothing by itself here; the callback is there because the view takes
        // one.
        const content = () => <MatchingWait folder={undefined} trackCount={2} cancel={() => {}} />
        // This promise never settles, so the wait doesn't end through its work being done and can
        // be looked at for as long as one likes.
        void showModalWaitIndication(context, new Promise(() => {}), content)
      })}
      {show('toasts', () => CommonToasts.downloadsRemovalInProgress(context))}
    </View>
  )
}

/** Small views about things in the library. */
export const objectPages: GalleryPage[] = [
  ...routedPages('facts and notices', () => (
    <ModelessDialogStore>
      <Pieces />
    </ModelessDialogStore>
  )),
  ...routedPages('questions about playlists', () => (
    <ModelessDialogToastManagerProvider>
      <Questions />
    </ModelessDialogToastManagerProvider>
  )),
  ...collectionPages,
  ...listingPages,
  ...compositionPages,
  ...folderPages,
  ...textPages,
  ...rowPages,
  ...artistPages,
  ...discoveryPages,
]

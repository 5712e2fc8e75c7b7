/*
 * Builds the two parts of a live show's page that wide screens lay out in their own way: the hero
 * at its head and the column of facts beside the tracks. The hero starts from an album id and
 * draws what is known so far, so its pieces take a show that may still be undefined; the buttons
 * that act on the album join the play controls once it is there. The aside is handed a loaded
 * album instead. Its notes can be seen twice, as an excerpt in place and in full in a drawer.
 */
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { albumFormatString } from '#src/library/display/album_texts.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { ShowInfoData } from '#src/server_answers/sections/show_sections.ts'
import type { PlayStateAccessory } from '#src/ui/controls/section_play_state_controls.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { WithAlbum } from '#src/ui/object_pages/albums/album_header.tsx'
import { FactText, LengthFact } from '#src/ui/object_pages/albums/album_info.tsx'
import { showDetailsDrawer } from '#src/ui/object_pages/details_drawer.tsx'
import { toggleListenLater } from '#src/ui/objects/listen_later/listen_later_icon.tsx'
import { MarkdownRenderer } from '#src/ui/objects/texts/markdown_renderer.tsx'
import { TabletAsideRow, TabletHero, TabletTextExcerpt } from '#src/ui/sections/tablet_pieces.tsx'
import { useAnswerOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import {
  notesOf,
  ShowArt,
  ShowArtists,
  ShowDate,
  ShowLocation,
  ShowPlayControls,
  ShowVenue,
} from './show_header.tsx'
import type { LiveShowTracksCubit } from './show_page_state.ts'

export interface LiveShowTabletHeroProps {
  albumId: string
  info: ShowInfoData | undefined
  tracks: LiveShowTracksCubit
  /** Opens the show's menu. */
  onMore: (show: Album) => void
}

/**
 * Both the hero's image slot and the cover in it are given this size, so that the two agree.
 */
const artSize = 320

/** What a show is, at the head of its page on wide screens. */
export function LiveShowTabletHero({ albumId, info, ...controls }: LiveShowTabletHeroProps) {
  // The spread comes first, so the 16 above and 24 below win over any vertical padding that the
  // page's own may bring.
  const padding = usePagePadding()
  // Hooks can't be called in one branch alone, so what needs a loaded album sits in Controls, a
  // component that is mounted only when the show is there. Until then the same play controls are
  // drawn without the extra buttons.
  return (
    <UiLogPoint sectionName="LiveShowHeader">
      <View style={{ ...padding, paddingTop: 16, paddingBottom: 24 }}>
        <WithAlbum albumId={albumId}>
          {show => (
            <TabletHero imageSize={artSize} image={<ShowArt show={show} size={artSize} />}>
              <ShowDate show={show} bodyTextType="bodyText1" />
              <ShowVenue show={show} isLarge />
              <View style={{ gap: 4 }}>
                <ShowLocation show={show} bodyTextType="bodyText1" />
                <ShowArtists show={show} info={info} />
              </View>
              {show ? (
                <Controls {...controls} show={show} />
              ) : (
                <ShowPlayControls show={show} tracks={controls.tracks} />
              )}
            </TabletHero>
          )}
        </WithAlbum>
      </View>
    </UiLogPoint>
  )
}

function Controls({
  show,
  tracks,
  onMore,
}: Pick<LiveShowTabletHeroProps, 'tracks' | 'onMore'> & { show: Album }) {
  const s = useS()
  const context = useViewContext()
  // Any other status counts as not listed. Label, icon and active state all come from this one
  // answer, so they change together.
  const isListed = useAnswerOf(show, () => show.getStatus() === 'listenLater')
  const accessories: PlayStateAccessory[] = [
    {
      automationId: 'live_show_listen_later',
      accessibilityLabel: isListed ? s.removeFromListenLater : s.listenLater,
      content: <Icon name={isListed ? 'inListenLater' : 'listenLater'} size={24} />,
      isActive: isListed,
      onPressed: () => toggleListenLater(context, show),
    },
    {
      automationId: 'live_show_more',
      accessibilityLabel: s.more,
      content: <Icon name="more" size={24} />,
      isActive: false,
      onPressed: () => onMore(show),
    },
  ]
  return (
    <View ref={context.ref}>
      <ShowPlayControls show={show} tracks={tracks} accessories={accessories} />
    </View>
  )
}

/** Facts and notes, beside the tracks. */
export function LiveShowTabletAside({ show, info }: { show: Album; info: ShowInfoData | undefined }) {
  const s = useS()
  const context = useViewContext()
  const { albumFormat } = show.state
  const notes = notesOf(show)
  // Nothing waits for the drawer, hence the void. The markdown has no maxLines there, while the
  // excerpt below passes on the limit it is given.
  const showNotes = () =>
    void showDetailsDrawer(context, {
      drawerName: 'Live show notes',
      title: show.title,
      children: (
        <ScrollView style={{ flex: 1 }}>
          <View style={{ padding: 16 }}>
            <MarkdownRenderer markdown={notes} />
          </View>
        </ScrollView>
      ),
    })
  // The length row depends on info being there, not on the seconds in it: a length of 0 still gets
  // its row. Format and notes are left out when there are none, while the source row stays.
  return (
    <View ref={context.ref} testID="live_show_info_aside" style={{ gap: 24 }}>
      <View style={{ gap: 8 }}>
        {info && (
          <TabletAsideRow label={s.length}>
            <LengthFact seconds={info.lengthSeconds} />
          </TabletAsideRow>
        )}
        <TabletAsideRow label={s.source}>
          <FactText>nugs.net</FactText>
        </TabletAsideRow>
        {albumFormat && (
          <TabletAsideRow label={s.format}>
            <FactText>{albumFormatString(albumFormat)}</FactText>
          </TabletAsideRow>
        )}
      </View>
      {notes && (
        <TabletTextExcerpt
          textBuilder={maxLines => <MarkdownRenderer markdown={notes} maxLines={maxLines} />}
          onShowMore={showNotes}
          showMoreAutomationId="live_show_notes_read_more"
        />
      )}
    </View>
  )
}

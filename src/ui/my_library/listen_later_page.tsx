/*
 * Shows the list of things to hear later: first what is unplayed, then a divider with a count,
 * then what has been played. The component owns one page state, follows it and hands the same one
 * to the general page, so a change of the list or of the search text builds the rows anew. Rows
 * and counts come from the searched list, while the hint about being up to date is decided on the
 * whole list.
 */
import { useState } from 'react'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { TitledSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { artistSummaryString } from '#src/library/display/track_texts.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { ListenLaterMenu } from '#src/ui/object_menus/listen_later_menu.tsx'
import { BaseViewAllPage, InPageMargins } from '#src/ui/object_pages/view_all_page.tsx'
import { searched } from '#src/ui/object_pages/view_all_search.ts'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import {
  ListenLaterBackgroundContainer,
  ListenLaterCollage,
  type ListenLaterItem,
  ListenLaterRow,
} from '#src/ui/objects/listen_later/listen_later_row.tsx'
import { ListenLaterHintTextBlock } from '#src/ui/objects/listen_later/listen_later_section.tsx'
import { searchedTextsOf } from '#src/ui/objects/object_kinds.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ListenLaterPageState } from './listen_later_page_state.ts'

/** Here a track isn't found by its album. */
const textsOf = (item: ListenLaterItem) =>
  item.objectType === 'track'
    ? [item.state.title, artistSummaryString(item.state)]
    : searchedTextsOf(item.objectType, item)

/**
 * Any status other than 'played' counts as unplayed, so each item falls into exactly one of the
 * two groups.
 */
const isUnplayed = (item: ListenLaterItem) => item.getStatus() !== 'played'

/** What is to be heard later, and then what has been heard of it. */
export function ViewAllListenLaterItemsPage() {
  const core = useCore()
  // Created in the initializer so that it happens once: the constructor adds a listener and starts
  // a read, and doing that at each render would pile them up.
  const [state] = useState(() => new ListenLaterPageState(core))
  useListenable(state)
  return (
    <BadgeScope of="listenLater">
      <BaseViewAllPage
        pageLabel="View All - Listen Later"
        createPageState={() => state}
        viewAllTabs={searchText => {
          // Until the feature has been used the list stays empty, whatever the state holds, and
          // the head shows the introduction.
          const shown = state.hasBeenUsed ? searched(state.items, searchText, textsOf) : []
          const unplayed = shown.filter(isUnplayed)
          const played = shown.filter(item => !isUnplayed(item))
          // The divider is a row like the others, marked by a string. Two unplayed items and one
          // played give four rows, with the divider at index 2; without played items there is
          // none.
          const rows = [...unplayed, ...(played.length > 0 ? ['played' as const] : []), ...played]
          return [
            {
              id: 'view_all_listen_later_tab',
              title: '',
              leading: (
                <Head
                  hasBeenUsed={state.hasBeenUsed}
                  unplayedCount={unplayed.length}
                  // Whatever a search has left.
                  isUpToDate={!state.items.some(isUnplayed)}
                />
              ),
              itemCount: rows.length,
              itemBuilder: index => {
                // The index stays below `itemCount`, which is the length of this same array, so
                // there is a row for it.
                const row = rows[index]!
                return row === 'played' ? (
                  <PlayedDivider key="played" count={played.length} />
                ) : (
                  <Row key={row.objectId} item={row} />
                )
              },
            },
          ]
        }}
      />
    </BadgeScope>
  )
}

function Row({ item }: { item: ListenLaterItem }) {
  const { start } = usePageMargins()
  return (
    <View style={{ paddingStart: start, paddingBottom: 16 }}>
      <ListenLaterRow item={item} useContextMenu isManaged />
    </View>
  )
}

/**
 * The inner view is keyed by the count, so a new count makes a new child and gives the swapper
 * something to swap. Without the key the text would just change in place.
 */
function PlayedDivider({ count }: { count: number }) {
  const s = useS()
  const { start } = usePageMargins()
  return (
    <View style={{ paddingStart: start, paddingTop: 8, paddingEnd: 8, paddingBottom: 24 }}>
      <AnimatedContentSwapper alignment="fill">
        <View key={count}>
          <TitledSeparator title={s.xPlayedItems(count)} />
        </View>
      </AnimatedContentSwapper>
    </View>
  )
}

interface HeadProps {
  hasBeenUsed: boolean
  /**
   * Counted after the search, so it shrinks as the search narrows.
   */
  unplayedCount: number
  /**
   * True for an empty list as well, since nothing unplayed is found in it.
   */
  isUpToDate: boolean
}

/**
 * Before the first use there is no count and no menu, only the introduction. Afterwards both
 * appear, and a hint follows only when nothing is left to hear: with one unplayed item there is
 * none, with all played it says 'upToDate'.
 */
function Head({ hasBeenUsed, unplayedCount, isUpToDate }: HeadProps) {
  const s = useS()
  // Its ref is attached to the outermost view, which ties the context that the menu opens from to
  // this head.
  const context = useViewContext()
  const { start } = usePageMargins()
  return (
    <View ref={context.ref}>
      <ListenLaterBackgroundContainer>
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16 }}>
          <ListenLaterCollage />
          <SerifHeadingText headingType="heading3" style={{ flex: 1 }}>
            {s.listenLater}
          </SerifHeadingText>
        </View>
      </ListenLaterBackgroundContainer>
      {hasBeenUsed && (
        <View
          style={{
            flexDirection: 'row',
            alignItems: 'center',
            justifyContent: 'space-between',
            paddingStart: start,
          }}
        >
          <BodyText bodyTextType="bodyText2" highlightValue automationId="listen_later_count">
            {s.xItems(unplayedCount)}
          </BodyText>
          <ContextMenuButton automationId="listen_later_more" onTap={() => ListenLaterMenu.show(context)} />
        </View>
      )}
      {(!hasBeenUsed || isUpToDate) && (
        <InPageMargins>
          <ListenLaterHintTextBlock blockType={hasBeenUsed ? 'upToDate' : 'introduction'} />
        </InPageMargins>
      )}
    </View>
  )
}

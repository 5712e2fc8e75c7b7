/*
 * Lists recent searches and lets each be repeated or removed. The section filters and cuts what
 * its data holds, then draws a row for each recent that has one: a text leads back to a search
 * through onSearch, while a named object gets the row of its own kind. Collapsed and expanded
 * differ only in visibility, for all the chosen recents are handed over as children either way.
 */
import type { ReactNode } from 'react'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Recent } from '#src/server_answers/recent.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { GenericDetailItemRow } from '#src/ui/objects/generic_detail_item_row.tsx'
import { namedBy, rowOfNamed } from '#src/ui/objects/named_objects.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { RecentSearchesData } from './search_page_state.ts'

/** Runs a search for everything that there is for a text. */
export type OnSearch = (searchString: string) => void

/**
 * An upper limit even when expanded; what lies beyond it isn't drawn at all.
 */
const mostRows = 10
/**
 * Rows past this number are hidden, not left out, so that expanding can animate them. Of five
 * recents, those at index 0 to 2 show while collapsed, and 3 and 4 join them when expanded.
 */
const fewRows = 3

export interface RecentSearchesSectionProps {
  data: RecentSearchesData
  onSearch: OnSearch
  /** Shows all of them instead of the latest few. */
  isExpanded: boolean
}

/** What was searched for of late, to search for it again; nothing when nothing was. */
export function RecentSearchesSection({ data, onSearch, isExpanded }: RecentSearchesSectionProps) {
  const s = useS()
  const padding = usePagePadding()
  // The data object stays the same while its list changes; listening to it is what brings a new or
  // removed recent onto the screen.
  useListenable(data)
  // Tagged recents go before the cut, so they don't use up places: of 14 with 2 tagged, 10 rows
  // are left, while cutting first could leave only 8.
  const recents = data.recents.filter(({ tag }) => !tag).slice(0, mostRows)
  // No recents means no heading either. The hooks above have run by now, as they must on every
  // render.
  if (recents.length === 0) return null
  return (
    <UiLogPoint sectionName="Recent Searches">
      <Section
        superTitle={s.recent}
        superTitleAutomationId="search_recent_heading"
        headerPadding={{ ...padding, paddingBottom: 12 }}
        childPadding={padding}
      >
        {recents.map((recent, index) => (
          <AnimatedVisibility key={keyOf(recent)} visible={isExpanded || index < fewRows}>
            <RecentSearchRow recent={recent} onSearch={onSearch} isFirst={index === 0} />
          </AnimatedVisibility>
        ))}
      </Section>
    </UiLogPoint>
  )
}

/** Texts that the server hasn't heard of yet share one id. */
const keyOf = ({ recentId, text = '' }: Recent) => `${recentId} ${text}`

/**
 * Frames whatever row suits the recent with a button that removes it. The first row has no margin
 * above, because the section's header already keeps its distance.
 */
function RecentSearchRow({
  recent,
  onSearch,
  isFirst,
}: {
  recent: Recent
  onSearch: OnSearch
  isFirst: boolean
}) {
  const s = useS()
  const { recentManager } = useCore()
  const row = useRowOf(recent, onSearch)
  // A recent without a row gets no frame, or else a remove button would stand there with nothing
  // beside it.
  if (!row) return null
  return (
    <View
      testID="search_recent_row"
      style={{ flexDirection: 'row', alignItems: 'center', marginTop: isFirst ? 0 : 24, marginEnd: -7 }}
    >
      <View style={{ flex: 1, minWidth: 0 }}>{row}</View>
      <InteractiveIcon
        icon="close"
        hitAreaPadding={{ paddingHorizontal: 16, paddingVertical: 10 }}
        defaultColorId={colorIds.secondaryText}
        automationId="search_recent_row_remove"
        accessibilityLabel={recent.text === undefined ? s.remove : `${s.remove}, ${recent.text}`}
        onTap={() => recentManager.deleteRecent(recent)}
      />
    </View>
  )
}

/**
 * Shared by rows of texts and of objects, so the title can be found under one id in both.
 */
const titleKey = 'search_recent_row_text'

/**
 * Chooses the row in three steps: a recent that names no object shows its text if it has one, a
 * track or a station gives nothing, and any other object gets its usual row. Every outcome without
 * a row is falsy, which the caller relies on. It uses a hook and so must be called
 * unconditionally.
 */
function useRowOf(recent: Recent, onSearch: OnSearch): ReactNode {
  const core = useCore()
  const named = namedBy(recent)
  // Compares with undefined and not for truth, so an empty text would still get a row.
  if (!named)
    return recent.text !== undefined && <TextSearchRow searchString={recent.text} onSearch={onSearch} />
  const { objectType } = named
  if (objectType === 'track' || objectType === 'station') return null
  // The context menu is off here as it is for rows of texts, and only playlists show the download
  // icon.
  const options = { useContextMenu: false, titleKey, showDownloadIcon: objectType === 'playlist' }
  return rowOfNamed(core, { ...named, record: recent }, options, { fetchOnDemand: true })
}

/** A text that was searched for. */
function TextSearchRow({ searchString, onSearch }: { searchString: string; onSearch: OnSearch }) {
  const backgroundColor = useThemeColor(colorIds.trackCountFill)
  const color = useThemeColor(colorIds.objectIcon)
  return (
    <GenericDetailItemRow
      useContextMenu={false}
      itemDescription={`Text search row (search string: ${searchString})`}
      image={
        <View
          style={{
            flex: 1,
            alignItems: 'center',
            justifyContent: 'center',
            borderRadius: '50%',
            backgroundColor,
          }}
        >
          <Icon name="search" size={40} style={{ color }} />
        </View>
      }
      onTap={() => onSearch(searchString)}
    >
      <HighlightedBrowserBodyText
        bodyTextType="bodyText1"
        highlightValue
        text={searchString}
        automationId={titleKey}
        overflowType="ellipsis"
      />
    </GenericDetailItemRow>
  )
}

import { di } from '#common/service_locator.ts'
import { type ApiResponse, answered } from '#src/connectivity/services/api_response.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ContentSource } from '#src/records/content_source.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { API } from '#src/server_api/api.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { ViewAllStreamingData } from '#src/ui/navigation/page_data.ts'
import type { PlaylistTileStyle } from '#src/ui/objects/playlists/playlist_tile.tsx'
import { type FragmentOptions, OnFragment, PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { Section, SectionMoreButton } from '#src/ui/sections/section.tsx'
import { TabletSection } from '#src/ui/sections/tablet_sections.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { landingIds, moreButtonName } from './landing_ids.ts'
import { type ListEntries, type ListKind, type ListLook, listViews } from './landing_lists.tsx'

export type Text = (s: S) => string

export interface StreamingService extends ListLook, FragmentOptions {
  /** What the names of all parts of its page begin with. */
  readonly page: string
  readonly source: ContentSource
  readonly brandName: Text
  /** In place of the usual `landingIds`. */
  readonly automationIds?: (kind: ListKind) => Partial<ReturnType<typeof landingIds>>
  /** Told of each list as it comes, and what was read of it. */
  readonly onReceived?: (sectionKey: string, data: unknown, entries: readonly object[]) => void
}

const idsOf = (service: StreamingService, kind: ListKind, sectionKey: string) =>
  service.automationIds?.(kind) ?? landingIds(service.source, sectionKey)

/** For a section that later ones wait for; on these pages most don't. */
export const awaited: FragmentOptions = { holdsLaterSections: true }

/** What is listed, and how. */
export interface ListSection<Kind extends ListKind> extends FragmentOptions {
  readonly kind: Kind
  /** What it comes as; its key, where that isn't said. */
  readonly part?: string
  readonly title: Text
  /** Stands in its place when it is empty. */
  readonly emptyMessage?: Text | undefined
  /** Asks for the full list, narrowed to the same genres as the section. */
  readonly all?: (
    api: API,
    settings: BrowseSettings,
    genreIds: string[],
  ) => Promise<ApiResponse<ListEntries[Kind][]>>
  /** For a section that has all there is: shows that as a list. */
  readonly showAll?: (
    context: ViewContext,
    entries: readonly ListEntries[Kind][],
    titles: { title: string; overline: string },
  ) => void
  /** Of the full list, where the section's own isn't enough. */
  readonly fullTitle?: Text
  /** Above the title. */
  readonly superTitle?: Text
  readonly playlistCaptionStyle?: PlaylistTileStyle | undefined
}

/** Lists of other kinds have all there is. */
const fullLists: {
  readonly [Kind in ListKind]?: (
    context: ViewContext,
    data: ViewAllStreamingData<ListEntries[Kind]> & { contentSource: ContentSource },
  ) => boolean
} = {
  albums: Navigate.viewAllStreamingAlbums,
  artists: Navigate.viewAllStreamingArtists,
  mixes: Navigate.viewAllMixes,
  playlists: Navigate.viewAllStreamingPlaylists,
  tracks: Navigate.viewAllStreamingTracks,
}

interface ListViewProps<Kind extends ListKind> {
  service: StreamingService
  sectionKey: string
  section: ListSection<Kind>
  entries: readonly ListEntries[Kind][]
}

function ListView<Kind extends ListKind>(props: ListViewProps<Kind>) {
  const { service, sectionKey, section, entries } = props
  const s = useS()
  const core = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  const { kind, emptyMessage, playlistCaptionStyle = service.playlistCaptionStyle } = section
  const title = section.title(s)
  if (entries.length === 0)
    return emptyMessage && <CollectionEmptySection title={title} emptyStateMessage={emptyMessage(s)} />
  const { [kind]: view } = listViews
  const show = isWideScreen ? view.wide : view.phone
  return show(entries, {
    title,
    superTitle: section.superTitle?.(s),
    moreButton: <MoreButton {...props} />,
    ids: idsOf(service, kind, sectionKey),
    look: { ...service, playlistCaptionStyle },
    s,
    core,
  })
}

/** Leads to the full list. */
function MoreButton<Kind extends ListKind>({ service, sectionKey, section, entries }: ListViewProps<Kind>) {
  const context = useViewContext()
  const s = useS()
  const { kind, title, fullTitle = title, all, showAll } = section
  // Those of the section as it is seen, whatever is chosen until the list is loaded.
  const { filterGenreIds = [] } = di.get(PreferencesManager).qobuzLandingPagePreferences
  const open = () => {
    const titles = { title: fullTitle(s), overline: service.brandName(s) }
    if (!all) return showAll?.(context, entries, titles)
    const loader = () => answered(all(di.get(API), di.get(PreferencesManager).browseSettings, filterGenreIds))
    const { title, overline: serviceName } = titles
    fullLists[kind]?.(context, { loader, title, serviceName, contentSource: service.source })
  }
  return (
    <SectionMoreButton
      logName={moreButtonName(service.source, kind, title(s))}
      automationId={idsOf(service, kind, sectionKey).more}
      onTap={open}
    />
  )
}

/** Says that somebody has nothing of a kind at the service. */
export function CollectionEmptySection({
  title,
  emptyStateMessage,
}: {
  title: string
  emptyStateMessage: string
}) {
  const { isWideScreen } = useAppUiConfiguration()
  const padding = usePagePadding()
  const message = <BodyText bodyTextType="bodyText1">{emptyStateMessage}</BodyText>
  if (isWideScreen) return <TabletSection title={title}>{message}</TabletSection>
  return (
    <Section title={title} childPadding={padding}>
      {message}
    </Section>
  )
}

/** Services also name albums that they don't have, by no id. */
const isKnown = (entry: object) => !('albumId' in entry) || entry.albumId !== ''

/** Declares a section with one list of what a service has. */
export function listSection<Kind extends ListKind>(
  service: StreamingService,
  key: string,
  section: ListSection<Kind>,
): OnFragment {
  const { kind, part = key } = section
  const { [kind]: list } = listViews
  const build = ({ jsonData }: ResponseFragment) => {
    const listed = list.read(jsonData)
    service.onReceived?.(key, jsonData, listed)
    const entries = listed.filter(isKnown)
    const isShown = entries.length > 0 || listed.length === 0
    const view = () =>
      isShown && <ListView service={service} sectionKey={key} section={section} entries={entries} />
    return new PageFragment(key, listed, view)
  }
  return new OnFragment(`${service.page}.${part}`, build, {
    holdsLaterSections: false,
    ...service,
    ...section,
  })
}

/** Declares sections with lists of one kind, which the service knows by categories. */
export const listSections =
  <Kind extends ListKind, Category>(
    service: StreamingService,
    kind: Kind,
    all: (category: Category) => ListSection<Kind>['all'],
  ) =>
  (key: string, title: Text, category: Category, options?: Partial<ListSection<Kind>>): OnFragment =>
    listSection(service, key, { kind, title, all: all(category), ...options })

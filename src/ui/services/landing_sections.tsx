import { di } from '#common/service_locator.ts'
import { type ApiResponse, answered } from '#src/connectivity/services/api_response.ts'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { BrowseSettings } from '#src/preferences/browse_settings.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { ContentSource } from '#src/records/content_source.ts'
import { API } from '#src/server_api/api.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import type { ViewAllStreamingData } from '#src/ui/navigation/page_data.ts'
import type { PlaylistTileStyle } from '#src/ui/objects/playlists/playlist_tile.tsx'
import type { BuildFromFragment } from '#src/ui/pages/page_sections.tsx'
import { Section, SectionMoreButton } from '#src/ui/sections/section.tsx'
import { TabletSection } from '#src/ui/sections/tablet_sections.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { landingIds } from './landing_ids.ts'
import { type ListEntries, type ListKind, type ListLook, listViews } from './landing_lists.tsx'

export type Text = (s: S) => string

export interface StreamingService extends ListLook {
  readonly source: ContentSource
  readonly brandName: Text
  /** In place of the usual `landingIds`. */
  readonly automationIds?: (kind: ListKind) => Partial<ReturnType<typeof landingIds>>
}

const idsOf = (service: StreamingService, kind: ListKind, sectionKey: string) =>
  service.automationIds?.(kind) ?? landingIds(service.source, sectionKey)

interface SectionOf<Kind extends ListKind> {
  readonly kind: Kind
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
export type LandingSection = { [Kind in ListKind]: SectionOf<Kind> }[ListKind]
export type LandingSections = Readonly<Record<string, LandingSection>>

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

interface ListSectionProps<Kind extends ListKind> {
  service: StreamingService
  sectionKey: string
  section: SectionOf<Kind>
  entries: readonly ListEntries[Kind][]
}

function ListSection<Kind extends ListKind>(props: ListSectionProps<Kind>) {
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
function MoreButton<Kind extends ListKind>({
  service,
  sectionKey,
  section,
  entries,
}: ListSectionProps<Kind>) {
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
      logName={`More button (${title(s)})`}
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

/** Shows the sections of a service's page: a list each. */
export const landingSectionBuilder =
  (service: StreamingService, sections: LandingSections): BuildFromFragment =>
  ({ key, payload }) => {
    const section = sections[key] as SectionOf<ListKind> | undefined
    if (!section) return undefined
    const [listed = []] = Object.values(payload as Record<string, ListEntries[ListKind][]>)
    const entries = listed.filter(isKnown)
    if (entries.length === 0 && listed.length > 0) return undefined
    return <ListSection service={service} sectionKey={key} section={section} entries={entries} />
  }

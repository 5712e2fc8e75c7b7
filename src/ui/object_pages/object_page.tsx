import { type ReactNode, useRef } from 'react'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { CoreObjects } from '#src/library/objects/core_objects_manager.ts'
import type { MetadataType } from '#src/records/metadata.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useBusEventHandler } from '#src/ui/layout/following.ts'
import { usePageMargins } from '#src/ui/layout/page_margin.tsx'
import {
  CoreObjectsWidget,
  type CoreObjectsWidgetProps,
  CoreObjectWidget,
} from '#src/ui/objects/core_object_widget.tsx'
import type { ListedPageState } from '#src/ui/page_states/listed_page_state.ts'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { pageStateKey } from '#src/ui/page_states/page_state.ts'
import {
  type FragmentFilterResult,
  mergeFragmentsWithProvisionalSet,
} from '#src/ui/page_states/section_lists.ts'
import { FixedTabbedSection, type FixedTabbedSectionProps } from '#src/ui/pages/fixed_tabbed_section.tsx'
import {
  DetailPageHeaderSliver,
  type DetailPageHeaderSliverProps,
} from '#src/ui/pages/headers/page_headers.tsx'
import { TabTarnContentLoadingNotification } from '#src/ui/pages/page_loading_indicators.tsx'
import { GenericLoadErrorIndicator, missingServerError } from '#src/ui/pages/page_messages.tsx'
import { PageSections, type PageSectionsProps } from '#src/ui/pages/page_sections.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { ObjectPageState } from './object_page_state.ts'
import { titleOf } from './object_texts.tsx'

// — Objects that aren't there —

const missing = {
  album: { icon: 'album', title: s => s.couldntFindThisAlbum },
  show: { icon: 'album', title: s => s.couldntFindThisShow },
  artist: { icon: 'artist', title: s => s.couldntFindThisArtist },
  composition: { icon: 'track', title: s => s.couldntFindThisComposition },
  genre: { icon: 'track', title: s => s.couldntFindThisGenre },
  mix: { icon: 'album', title: s => s.couldNotLoadThisPage },
  playlist: { icon: 'album', title: s => s.couldNotLoadThisPage },
  station: { icon: 'radio', title: s => s.couldNotLoadThisPage },
} as const satisfies Record<string, { icon: IconName; title: (s: S) => string }>

export type ObjectKind = keyof typeof missing

/** For `loadingError`: says that there is no such object, but only after a load that has gone well. */
export const missingObjectError = (
  kind: ObjectKind,
  { isMissing, loadFailed }: Pick<ListedPageState<string>, 'isMissing' | 'loadFailed'>,
): ReactNode => isMissing && !loadFailed && <MissingObject kind={kind} />

function MissingObject({ kind }: { kind: ObjectKind }) {
  const s = useS()
  const { icon, title } = missing[kind]
  return (
    <GenericLoadErrorIndicator
      icon={<Icon name={icon} size={50} />}
      title={title(s)}
      message={s.itMayHaveBeenDeletedOrRemovedFromStreamingService}
    />
  )
}

// — Sections —

/** Of lists themselves, on each side. */
const listMargin = 16

/** Gives a list the margins of the page. */
export function InListMargins({ children }: { children: ReactNode }) {
  const { start, end } = usePageMargins()
  return <View style={{ paddingStart: start - listMargin, paddingEnd: end - listMargin }}>{children}</View>
}

/**
 * What a section shows, once all of it is there. What the phone still doesn't know when the page has loaded may never
 * come, and is left out.
 */
export function SectionObjects<T extends MetadataType>({
  type,
  objectIds,
  builder,
}: Pick<CoreObjectsWidgetProps<T>, 'type' | 'objectIds' | 'builder'>) {
  const { objects } = useCore()
  const page = useInherited(pageStateKey)
  useListenable(page)
  const hasLoaded = useRef(false)
  hasLoaded.current ||= !page?.isLoading
  const known = () => objectIds.flatMap(id => objects.cached(type, id) ?? [])
  return (
    <CoreObjectsWidget
      type={type}
      objectIds={objectIds}
      builder={builder}
      loadingBuilder={() => hasLoaded.current && builder(known())}
    />
  )
}

const textsInLanguages = ['review', 'biography']

/** Texts in several languages, such as "review.wikipedia:en", stand next to each other; the first of them shows all. */
export const firstOfLocalizedTexts = ({ key }: PageFragment<never>): FragmentFilterResult =>
  textsInLanguages.includes(key.split('.', 1)[0]!) ? 'allowFirstMatch' : 'allow'

export interface ListedSectionsProps<List extends string, Facts>
  extends Omit<PageSectionsProps<Facts>, 'fragments'> {
  state: ObjectPageState<List, object, Facts>
  list: List
  /** Keep the place of sections that are still to come. */
  provisional?: readonly PageFragment<Facts>[] | undefined
}

/** The sections of one list, as they come. */
export function ListedSections<List extends string, Facts>({
  state,
  list,
  provisional,
  ...sections
}: ListedSectionsProps<List, Facts>) {
  useListenable(state)
  const { [list]: arrived } = state.lists
  const fragments = provisional ? mergeFragmentsWithProvisionalSet(arrived, provisional) : arrived
  return <PageSections {...sections} fragments={fragments} />
}

// — A page with tabs —

type HeaderKind = 'album' | 'artist' | 'composition'

export interface ObjectPageHeaderProps<Kind extends HeaderKind>
  extends Pick<DetailPageHeaderSliverProps, 'titleFadeExtent'> {
  kind: Kind
  /** That of the page, where it isn't named after the object. */
  automationIdPrefix?: string
  objectId: string
  /** Nothing can be done with what the server has no more: of that, only the title stays. */
  isGone: boolean
  /** Above the title, in capitals. */
  superTitleOf?: (object: CoreObjects[Kind]) => string
  accessoriesOf?: (object: CoreObjects[Kind]) => ReactNode
  /** Opens the object's menu; without it there is no button for that. */
  showMenu?: ((context: ViewContext, object: CoreObjects[Kind]) => void) | undefined
}

/** Has all but the way back as soon as the phone has the object. */
export function ObjectPageHeader<Kind extends HeaderKind>({
  kind,
  automationIdPrefix = kind,
  objectId,
  isGone,
  titleFadeExtent = 250,
  superTitleOf,
  accessoriesOf,
  showMenu,
}: ObjectPageHeaderProps<Kind>) {
  const context = useViewContext()
  const headerOf = (object?: CoreObjects[Kind]) => (
    <DetailPageHeaderSliver
      title={object ? titleOf(object) : ''}
      titleFadeExtent={titleFadeExtent}
      superTitle={object && superTitleOf?.(object)}
      uppercasesSuperTitle
      automationIdPrefix={automationIdPrefix}
      showBackButton
      onContextMenuPressed={object && showMenu && !isGone ? () => showMenu(context, object) : undefined}
      trailing={object && !isGone && accessoriesOf?.(object)}
    />
  )
  return (
    <CoreObjectWidget
      type={kind}
      objectId={objectId}
      loadingBuilder={() => headerOf()}
      builder={object => headerOf(object)}
    />
  )
}

export interface ObjectPageTab<List extends string> {
  list: List
  title: string
  automationId: string
  /** In place of the list's sections below each other. */
  content?: ReactNode
  /** Below the tabs. */
  topInset?: number
}

export interface ObjectPageTabsProps<List extends string, Facts>
  extends Omit<FixedTabbedSectionProps, 'tabs' | 'children' | 'onTabSelected' | 'loadingError'>,
    Pick<ListedSectionsProps<List, Facts>, 'state' | 'buildFromFragment' | 'filter' | 'provisional'> {
  kind: ObjectKind
  /** The list above the tabs, which may have `provisional` sections. */
  above: List
  tabs: readonly ObjectPageTab<List>[]
}

/** The scroller of an object's page: what the object is, and below that a tab for each list of sections. */
export function ObjectPageTabs<List extends string, Facts>({
  kind,
  state,
  above,
  tabs,
  buildFromFragment,
  filter,
  provisional,
  showTabSelectionArea = true,
  ...body
}: ObjectPageTabsProps<List, Facts>) {
  const context = useViewContext()
  useBusEventHandler('tag.event', () => state.reload())
  const sections = { state, buildFromFragment, filter }
  return (
    <FixedTabbedSection
      {...body}
      showTabSelectionArea={showTabSelectionArea && !state.isMissing}
      keepsChosenTab
      loadingError={() => missingObjectError(kind, state) || missingServerError(state)}
      tabs={tabs.map(({ list, title, automationId, content, topInset = 16 }) => ({
        title: inCapitals(title),
        storageId: automationId,
        topInset,
        content: content ?? <ListedSections {...sections} list={list} />,
      }))}
      onTabSelected={index => {
        const list = tabs[index]?.list
        const isLoading = () => list !== undefined && !state.hasPrimarySections(list)
        context.notify(new TabTarnContentLoadingNotification(isLoading))
      }}
    >
      <ListedSections {...sections} list={above} provisional={provisional} />
    </FixedTabbedSection>
  )
}

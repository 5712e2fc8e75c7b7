/*
 * Builds the tabbed page that the streaming services share from a list of tabs and a function that
 * makes the page's state. `BasePage` gets the state, `Tabs` lays out the header and the tabs, and
 * each tab's content listens to the state by itself and shows the list named by its `list`. A
 * collection tab differs from the others: it waits until loading is over and may put a closable
 * hint above its sections.
 */
import { type ReactNode, useState } from 'react'
import type { Core } from '#src/core/core.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { SurfaceContainer } from '#src/design_system/controls/surfaces.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import type { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { FixedTabbedSection } from '#src/ui/pages/fixed_tabbed_section.tsx'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { buildAlone, PageSections } from '#src/ui/pages/page_sections.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import type { LandingPageState } from './landing_page_state.ts'
import type { Text } from './landing_sections.tsx'

/**
 * `State` defaults to the common base, so `LandingTabSections` fits the tabs of each service,
 * while a tab's own `Content` can ask for a more specific state.
 */
export interface LandingTabProps<
  List extends string,
  State extends LandingPageState<List> = LandingPageState<List>,
> {
  state: State
  list: List
}

/**
 * `isCollection` goes before `Content`: where both are set, `Content` isn't used.
 */
export interface LandingTab<List extends string, State extends LandingPageState<List>> {
  readonly list: List
  readonly title: Text
  readonly automationId: string
  /** In place of the list's sections below each other. */
  readonly Content?: (props: LandingTabProps<List, State>) => ReactNode
  /** Shows what the user has at the service, and how there comes to be more of it. */
  readonly isCollection?: boolean
}

export interface StreamingServiceLandingPageProps<List extends string, State extends LandingPageState<List>> {
  pageLabel: string
  brandName: Text
  /** In place of the name in the header. */
  brandLogo?: TarnImageName
  /** Of the header and of the hint above the collection. */
  automationIdPrefix?: string
  /**
   * Making the state already sends the request, so each call loads the page once more.
   */
  createPageState: (core: Core) => State
  tabs: readonly LandingTab<List, State>[]
}

/** The page of a streaming service: what it has to offer, in tabs of sections, each as it comes. */
export const StreamingServiceLandingPage = <List extends string, State extends LandingPageState<List>>({
  pageLabel,
  createPageState,
  ...content
}: StreamingServiceLandingPageProps<List, State>) => (
  <BasePage pageLabel={pageLabel} createPageState={createPageState}>
    {state => <Tabs {...content} state={state} />}
  </BasePage>
)

/**
 * Doesn't listen to the state. The contents of the tabs do, so parts that arrive render those
 * again and leave the header alone.
 */
function Tabs<List extends string, State extends LandingPageState<List>>({
  state,
  brandName,
  brandLogo,
  automationIdPrefix,
  tabs,
}: Omit<StreamingServiceLandingPageProps<List, State>, 'pageLabel' | 'createPageState'> & { state: State }) {
  const s = useS()
  // Kept only while the page is mounted; a page opened anew shows the hint again.
  const [isHintClosed, setHintClosed] = useState(false)
  const brand = brandName(s)
  // Becomes `false` once closed, which renders as nothing, so `Collection` needn't know whether
  // the hint was closed.
  const hint = !isHintClosed && (
    <CollectionBannerSliver
      message={s.favoritesAddedInAppShowUpInTarn(brand)}
      automationId={derivedAutomationId(automationIdPrefix, 'collection_banner')}
      onClose={() => setHintClosed(true)}
    />
  )
  return (
    <FixedTabbedSection
      showFixedSectionSeparator
      fixedSectionSeparatorVisibilityExtent={150}
      header={
        <StandardAppBarHeaderSliver
          title={brandLogo ? <BrandLogo image={brandLogo} name={brand} /> : brand}
          expandedHeight={88}
          collapsedHeight={56}
          showSeparator={false}
          automationIdPrefix={automationIdPrefix}
        />
      }
      tabs={tabs.map(({ list, title, automationId, isCollection, Content = LandingTabSections }) => {
        // The tab's own `Content` falls back to `LandingTabSections` in the parameters above, so
        // an ordinary tab needs only a list, a title and an id.
        const tab = { state, list }
        return {
          title: inCapitals(title(s)),
          storageId: automationId,
          topInset: 16,
          content: isCollection ? <Collection {...tab} hint={hint} /> : <Content {...tab} />,
        }
      })}
    />
  )
}

/**
 * The height in the open header. In the collapsed one it is 0.66 of this: 36 becomes 23.76.
 */
const logoHeight = 36

/** Becomes smaller with the header, as a title does. */
const BrandLogo = ({ image, name }: { image: TarnImageName; name: string }) => (
  <View accessibilityLabel={name} style={{ height: { from: logoHeight, to: 0.66 * logoHeight } }}>
    <TarnImage image={image} style={{ width: 'auto', height: '100%', alignSelf: 'flex-start' }} />
  </View>
)

/**
 * Shows a list's sections below each other. The list is read from the state at each notice, so
 * sections appear as their parts arrive.
 */
export function LandingTabSections<List extends string>({ state, list }: LandingTabProps<List>) {
  useListenable(state)
  return <PageSections fragments={state.lists[list]} buildFromFragment={buildAlone} />
}

/** Whether a section lists anything. */
export const hasItems = ({ payload }: PageFragment): boolean => Array.isArray(payload) && payload.length > 0

/** All at once when the page has loaded: only then is it known what is missing. */
function Collection<List extends string>({ hint, ...tab }: LandingTabProps<List> & { hint: ReactNode }) {
  // The hint shows when at least one section lists nothing: payloads of 0, 2 and 1000 entries
  // bring it, 1, 2 and 1000 don't. It goes by the payload, which also counts albums without an id
  // that get no tile. With no sections at all, `every` is true and there is no hint.
  const { state, list } = tab
  // Comes before the early return, as hooks have to run in the same order at each render. It also
  // brings the notice after which `isLoading` is read again; without it the tab would stay empty.
  useListenable(state)
  if (state.isLoading) return null
  return (
    <>
      {!state.lists[list].every(hasItems) && hint}
      <LandingTabSections {...tab} />
    </>
  )
}

/**
 * The id is optional; the close button's id is derived from it.
 */
export interface CollectionBannerSliverProps {
  message: string
  automationId?: string | undefined
  onClose: () => void
}

/** Tells how the user's collection at a service is filled. */
export function CollectionBannerSliver({ message, automationId, onClose }: CollectionBannerSliverProps) {
  const s = useS()
  // The page's margins, spread first in the style below so that the bottom padding of 24 wins over
  // a `paddingBottom` among them.
  const padding = usePagePadding()
  return (
    <View testID={automationId} style={{ ...padding, paddingBottom: 24 }}>
      <SurfaceContainer
        surfaceStyle="standard"
        style={{ paddingVertical: 8, paddingStart: 16, paddingEnd: 8 }}
      >
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
          <BodyText bodyTextType="bodyText2" maxTextLines={2} style={{ flex: 1 }}>
            {message}
          </BodyText>
          <InteractiveIcon
            icon="close"
            accessibilityLabel={s.close}
            automationId={derivedAutomationId(automationId, 'button')}
            onTap={onClose}
          />
        </View>
      </SurfaceContainer>
    </View>
  )
}

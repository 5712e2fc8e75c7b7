/*
 * Opens the page of one composition. BasePage makes a CompositionPageState for the id, and the
 * body listens to that state and lays its sections out as a header with tabs. As parts of the
 * server's answer arrive the body renders again, so the id, the tab selector and the provisional
 * head follow the state.
 */
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { CompositionMenu } from '#src/ui/menus/object_menus.ts'
import { ObjectPageHeader, ObjectPageTabs } from '#src/ui/object_pages/object_page.tsx'
import { accentOf } from '#src/ui/object_pages/object_page_accents.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { useSectionBuilder } from '#src/ui/pages/page_sections.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { provisionalCompositionSections } from './composition_page_sections.tsx'
import { CompositionPageState, type CompositionPageTab } from './composition_page_state.ts'

/** A composition: what it is, who plays it, and its recordings. */
export const CompositionPage = ({ compositionId }: { compositionId: string }) => (
  <BasePage
    pageLabel="Composition"
    createPageState={core => new CompositionPageState(core, compositionId)}
    createAccent={accentOf.composition}
    isClassical={state => state.isClassical || undefined}
  >
    {state => <CompositionPageBody state={state} requestedId={compositionId} />}
  </BasePage>
)

function CompositionPageBody({ state, requestedId }: { state: CompositionPageState; requestedId: string }) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // The getters read below are plain reads of the state; without this subscription newly arrived
  // parts would not render the body again.
  useListenable(state)
  // The requested id serves only until the server has named the composition: asked for 'a' and
  // answered with 'b', the header, menu and sections all turn to 'b'.
  const { compositionId = requestedId, hasInfo, isMissing } = state
  const buildFromFragment = useSectionBuilder({ state, compositionId, isWideScreen })
  // Wide screens have all the rest above the overview.
  const tabs: CompositionPageTab[] = isWideScreen ? ['overview'] : ['overview', 'info']
  // A phone has 'info' among its tabs from the start, but the selector that leads there appears
  // only once hasInfo is true.
  return (
    <ObjectPageTabs
      kind="composition"
      state={state}
      header={
        <ObjectPageHeader
          kind="composition"
          objectId={compositionId}
          isGone={state.isGone}
          showMenu={(context, composition) => CompositionMenu.show(context, composition)}
        />
      }
      above="header"
      provisional={isMissing ? undefined : provisionalCompositionSections}
      tabs={tabs.map(list => ({
        list,
        title: s[list],
        automationId: `composition_tab_${list}`,
        topInset: 32,
      }))}
      showTabSelectionArea={!isWideScreen && hasInfo}
      buildFromFragment={buildFromFragment}
    />
  )
}

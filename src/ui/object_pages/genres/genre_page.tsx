/*
 * Puts the page of a genre together from its state and its list of sections. BasePage makes a
 * GenrePageState from the genre's name, and GenrePageBody follows that state and draws the
 * sections it lists. The genre that was passed in gives the title and the first head; the fuller
 * one from the server takes over in the sections and the menu once it is loaded.
 */
import { useCallback } from 'react'
import type { Genre } from '#src/records/genre_records.ts'
import { ClassicalBackgroundAccentContentGenerator } from '#src/ui/backgrounds/background_accent.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { GenreMenu } from '#src/ui/menus/object_menus.ts'
import { ListedSections, missingObjectError } from '#src/ui/object_pages/object_page.tsx'
import { genreName } from '#src/ui/objects/discoveries/genre_tile.tsx'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { missingServerError } from '#src/ui/pages/page_messages.tsx'
import { useSectionBuilder } from '#src/ui/pages/page_sections.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { provisionalGenreSections } from './genre_page_sections.tsx'
import { GenrePageState } from './genre_page_state.ts'

/** A genre: what the library has of it, and where to go on from there. */
export const GenrePage = ({ genre }: { genre: Genre }) => (
  <BasePage
    pageLabel="Genre"
    createPageState={core => new GenrePageState(core, genre.name)}
    createAccent={() => new ClassicalBackgroundAccentContentGenerator()}
    isClassical={state => state.isClassical || undefined}
  >
    {state => <GenrePageBody state={state} genre={genre} />}
  </BasePage>
)

function GenrePageBody({ state, genre }: { state: GenrePageState; genre: Genre }) {
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // Draws the body again when the state changes; without it isMissing would keep its first value.
  useListenable(state)
  const { isMissing } = state
  // Reads state.genre at the time of the tap, so the callback stays the same while the page loads.
  // Before the genre is there a tap does nothing.
  const showMenu = useCallback(() => {
    if (state.genre) GenreMenu.show(context, state.genre)
  }, [context, state])
  const buildFromFragment = useSectionBuilder({ state, genre, isWideScreen, showMenu })
  // The bar has the menu on phones alone, since the tablet hero has a button for it. A missing
  // genre gets neither menu nor provisional head, which would otherwise stand beside the error.
  // missingServerError is asked when missingObjectError has nothing to say.
  return (
    <StandardScrollViewPageBody
      header={
        <DetailPageHeaderSliver
          title={genreName(genre)}
          titleFadeExtent={250}
          automationIdPrefix="genre"
          onContextMenuPressed={isWideScreen || isMissing ? undefined : showMenu}
        />
      }
      loadingError={() => missingObjectError('genre', state) || missingServerError(state)}
    >
      <ListedSections
        state={state}
        list="sections"
        buildFromFragment={buildFromFragment}
        provisional={isMissing ? undefined : provisionalGenreSections}
      />
    </StandardScrollViewPageBody>
  )
}

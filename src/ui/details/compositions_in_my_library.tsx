/*
 * Shows up to three of an artist's compositions, and hands the complete list on when the header is
 * tapped.
 */
import { useS } from '#src/l10n/localizations.tsx'
import type { LibraryCompositionsData } from '#src/server_answers/sections/artist_sections.ts'
import { Navigate } from '#src/ui/app_body/navigate.ts'
import { CompositionListSection } from '#src/ui/objects/composition_sections.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'

export interface CompositionsInMyLibraryProps {
  data: LibraryCompositionsData
  isClassical: boolean
}

/** On the page of an artist: the first of the works that the library has. */
export function CompositionsInMyLibrary({ data: { items }, isClassical }: CompositionsInMyLibraryProps) {
  const context = useViewContext()
  const s = useS()
  const title = s.compositionsInMyLibrary
  // With seven items three are shown and the tap passes on all seven, under the same title. Fewer
  // than three are shown as they are. Pages of classical artists go without images.
  return (
    <CompositionListSection
      title={title}
      headerButtonText={s.more}
      onHeaderTap={() => void Navigate.viewAllCompositions(context, { compositions: items, title })}
      compositions={items.slice(0, 3)}
      showImage={!isClassical}
    />
  )
}

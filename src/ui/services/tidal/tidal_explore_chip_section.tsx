/*
 * Shows genres or moods as chips that open their pages: a grid of tiles on a wide screen, a
 * carousel of text chips otherwise. `kind` picks the title, the ids and the page to open, so that
 * both forms serve either of them.
 */
import { useS } from '#src/l10n/localizations.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { TabletGenreTileSection } from '#src/ui/objects/discoveries/genre_tile_grid.tsx'
import { SimpleTextChip, TextChipCarousel } from '#src/ui/search/text_chips.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { landingIds } from '#src/ui/services/landing_ids.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import type { TidalLandingChip } from './tidal_landing_chips.ts'

/**
 * A key here must also be the name of a localized text, because the section reads its title by it:
 * the kind `moods` takes the text `moods`.
 */
const kinds = {
  genres: { open: Navigate.tidalGenrePage, chipId: 'tidal_genre_chip' },
  moods: { open: Navigate.tidalMoodPage, chipId: 'tidal_mood_chip' },
}

export interface TidalExploreChipSectionProps {
  kind: keyof typeof kinds
  chips: readonly TidalLandingChip[]
}

/** The genres or moods of the service, which have pages of their own; nothing without any. */
export function TidalExploreChipSection({ kind, chips }: TidalExploreChipSectionProps) {
  const context = useViewContext()
  const { [kind]: title } = useS()
  const { isWideScreen } = useAppUiConfiguration()
  if (chips.length === 0) return null
  const { open, chipId } = kinds[kind]
  const ids = landingIds('tidal', kind)
  // The chip's name travels on as `title`. The context is left to the caller: a tile passes the
  // one its tap came with, a text chip that of the whole section.
  const openChip = (from: ViewContext, { path, name }: TidalLandingChip) => open(from, { path, title: name })
  if (isWideScreen)
    return (
      <TabletGenreTileSection
        title={title}
        sectionKey={ids.section}
        gridAutomationId={ids.row}
        tileAutomationId={chipId}
        items={chips.map(chip => ({
          genre: { name: chip.name, imageUri: chip.imageUri },
          onTap: from => void openChip(from, chip),
        }))}
      />
    )
  return (
    <Section title={title} sectionId={ids.section}>
      <TextChipCarousel
        automationId={ids.row}
        chips={chips.map(chip => (
          <SimpleTextChip
            key={chip.path}
            text={chip.name}
            automationId={chipId}
            onTap={() => void openChip(context, chip)}
          />
        ))}
      />
    </Section>
  )
}

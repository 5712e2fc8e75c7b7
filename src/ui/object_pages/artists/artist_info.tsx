/*
 * Lays out an artist's tags and genres above a two-column table of facts. ArtistInfo takes the
 * group of parsed parts and asks for the artist objects behind the other names. It draws the table
 * through Facts either way: without aliases while those objects load, then with the ones that were
 * found. Facts chooses its labels by the kind of artist and gets its dates and places as text from
 * eventText.
 */
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Artist } from '#src/library/objects/artist.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { packedDateText } from '#src/ui/object_pages/albums/album_facts.ts'
import { ObjectTags } from '#src/ui/object_pages/object_texts.tsx'
import { CoreObjectsWidget } from '#src/ui/objects/core_object_widget.tsx'
import { InformationRow } from '#src/ui/objects/texts/information_table.tsx'
import {
  InternetReferenceSection,
  isShownReference,
} from '#src/ui/objects/texts/internet_reference_section.tsx'
import { View } from '#toolkit/views/basic.ts'
import { TwoColumns } from '#toolkit/views/boxes.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import type { ArtistInfoGroupData } from './artist_page_sections.tsx'

/** What is known of an artist: tags, genres and a table of facts. */
export function ArtistInfo({ data }: { data: ArtistInfoGroupData }) {
  // Spread first in the style below, so that the fixed top and bottom paddings win over the ones
  // of the page.
  const padding = usePagePadding()
  const { info } = data
  return (
    <UiLogPoint sectionName="Artist Info">
      <View style={{ ...padding, paddingTop: 24, paddingBottom: 48, gap: 24 }}>
        <ObjectTags
          tags={info.tags}
          genres={info.localizedGenres}
          browserType={info.isClassicalComposerOnly ? 'ComposerBrowser' : 'ArtistBrowser'}
        />
        <CoreObjectsWidget
          type="artist"
          objectIds={data.alsoKnownAs.map(({ artistId }) => artistId)}
          leavesOutMissing
          loadingBuilder={() => <Facts data={data} aliases={[]} />}
          builder={aliases => <Facts data={data} aliases={aliases} />}
        />
      </View>
    </UiLogPoint>
  )
}

/** When, and below that where; nothing without a date. */
const eventText = (date: string | undefined, place: string | undefined) =>
  date ? [packedDateText(date), place].filter(Boolean).join('\n') : ''

interface FactsProps {
  data: ArtistInfoGroupData
  /**
   * Empty while the objects load, and possibly shorter than data.alsoKnownAs, so the two must not
   * be matched by index.
   */
  aliases: readonly Artist[]
}

function Facts({ data: { info, aroundTheWeb }, aliases }: FactsProps) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // Any type other than 'individual' gets the words for a group: formed and disbanded.
  const isPerson = info.type === 'individual'
  // The two empty views fill the first row and serve only to set the width of the label column: at
  // a measured width of 360 the first is 180 wide on a phone, and 0 on a wide screen.
  return (
    <Measured>
      {({ width }) => (
        <TwoColumns>
          {/* On phones both columns are equally wide. */}
          <View style={{ width: isWideScreen ? 0 : width / 2 }} />
          <View />
          <InformationRow label={isPerson ? s.born : s.formed}>
            {eventText(info.birthDate, info.birthPlace)}
          </InformationRow>
          <InformationRow label={isPerson ? s.died : s.disbanded}>
            {eventText(info.deathDate, info.deathPlace)}
          </InformationRow>
          <InformationRow label={s.alsoKnownAs}>
            {aliases.map(({ state }) => state.name).join(', ')}
          </InformationRow>
          {aroundTheWeb.some(isShownReference) && (
            <InformationRow label={s.aroundTheWeb}>
              <InternetReferenceSection references={aroundTheWeb} />
            </InformationRow>
          )}
        </TwoColumns>
      )}
    </Measured>
  )
}

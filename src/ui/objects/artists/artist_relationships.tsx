import { RelationshipsOneBoxStructure } from '#src/design_system/controls/tiles/one_boxes.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { CreditSummary } from '#src/records/credit_summary.ts'
import type { ArtistRelationshipsData } from '#src/server_answers/sections/artist_sections.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { CoreObjectsWidget, CoreObjectWidget } from '../core_object_widget.tsx'
import { ArtistRow } from './artist_row.tsx'
import { ArtistTile } from './artist_tiles.tsx'
import { OneBoxArtistImage } from './one_box_pictures.tsx'

/** In the order in which they are shown. */
const relationshipTypes: readonly (readonly [type: string, caption: (s: S) => string])[] = [
  ['Followed', s => s.influences],
  ['Influenced', s => s.followers],
  ['CollaboratorWith', s => s.collaborators],
  ['IsAssociatedWith', s => s.associatedWith],
  ['StudiedWith', s => s.studiedWith],
  ['Conducted', s => s.conducted],
  ['Founder', s => s.founded],
]
const mostPictures = 10

export interface ArtistRelationshipsProps {
  artistId: string
  data: ArtistRelationshipsData
  /** Whether it leads to the page with all of them. */
  isTappable: boolean
}

/** With whom an artist has to do, and how. */
export const ArtistRelationships = ({ artistId, data, isTappable }: ArtistRelationshipsProps) => {
  const relatedIds = relationshipTypes.flatMap(([type]) =>
    data.relationships.filter(each => each.type === type).map(each => each.artistId),
  )
  if (relatedIds.length === 0) return null
  return (
    <UiLogPoint sectionName="Artist Relationships/Influencers/Followers">
      <CoreObjectWidget
        type="artist"
        objectId={artistId}
        builder={artist => (
          <CoreObjectsWidget
            type="artist"
            objectIds={relatedIds}
            leavesOutMissing
            builder={related =>
              related.length > 0 && (
                <Relationships artist={artist} related={related} data={data} isTappable={isTappable} />
              )
            }
          />
        )}
      />
    </UiLogPoint>
  )
}

interface RelationshipsProps extends Omit<ArtistRelationshipsProps, 'artistId'> {
  artist: Artist
  related: readonly Artist[]
}

function Relationships({ artist, related, data, isTappable }: RelationshipsProps) {
  const context = useViewContext()
  const s = useS()
  const artistName = useStateOf(artist, ({ name }) => name)
  const captions = relationshipTypes
    .filter(([type]) => data.relationships.some(each => each.type === type))
    .map(([, caption]) => inCapitals(caption(s)))
  return (
    <View style={{ paddingBottom: 48 }}>
      <RelationshipsOneBoxStructure
        automationId="artist_relationship"
        title={GeneralDisplayFormatters.splitTitleString(artistName)}
        preHeader={captions.join('\n')}
        images={related.slice(0, mostPictures).map((each, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: one artist may be there twice
          <OneBoxArtistImage key={index} artist={each} shape="circular" />
        ))}
        onTap={
          isTappable
            ? () => Navigate.influencesDetail(context, artist.id, { ...data, artistName })
            : undefined
        }
      />
    </View>
  )
}

/** What an artist did on an album. */
export const rolesText = ({ roles }: Pick<CreditSummary, 'roles'>): string =>
  GeneralDisplayFormatters.delimitedStringList(roles.map(({ name, localizedName }) => localizedName ?? name))

/** Somebody who took part in an album, in a grid of them. */
export const ArtistCreditTile = ({ credit }: { credit: CreditSummary }) => (
  <Measured>
    {({ width }) => (
      <ArtistTile artistId={credit.artistId} size={Math.min(150, width)} subtitle={rolesText(credit)} />
    )}
  </Measured>
)

/** The same in a list. */
export const ArtistCreditSummaryCard = ({ credit }: { credit: CreditSummary }) => (
  <CoreObjectWidget
    type="artist"
    objectId={credit.artistId}
    builder={artist => <ArtistRow artist={artist} subTitle={rolesText(credit)} />}
  />
)

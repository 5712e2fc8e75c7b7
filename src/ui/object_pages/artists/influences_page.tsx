/*
 * Shows an artist's relationships as a page: a header, a summary that can't be tapped, and one
 * carousel for each kind of relationship. The relationships are passed in ready, so the page state
 * is an empty one and there is nothing to refresh; only the artist is looked up by id, for the
 * name in the titles. The table of sections drives the rest: each row gives the relationship to
 * pick from the data, a function for its title and a section id. Title functions all get the name,
 * but those for influences and followers ignore it.
 */
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { ArtistId } from '#src/records/object_id.ts'
import {
  type ArtistRelationshipsData,
  artistsByRelationship,
} from '#src/server_answers/sections/artist_sections.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { ArtistRelationships } from '#src/ui/objects/artists/artist_relationships.tsx'
import { ArtistCarousel } from '#src/ui/objects/artists/artist_tiles.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { NullPageState } from '#src/ui/page_states/page_state.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { DetailPageHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { CarouselOverflowBuilder } from '#src/ui/scrolling/carousel.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** In their order on the page. */
const sections: readonly (readonly [
  relationship: Parameters<typeof artistsByRelationship>[1],
  title: (s: S, artistName: string) => string,
  sectionId: string,
])[] = [
  ['influences', s => s.influences, 'influences_influences'],
  ['followers', s => s.followers, 'influences_followers'],
  ['collaborators', (s, name) => s.collaboratedWithArtist(name), 'influences_collaborators'],
  ['associatedWith', (s, name) => s.associatedWithArtist(name), 'influences_associated_with'],
  ['studiedWith', (s, name) => s.studiedWithArtist(name), 'influences_studied_with'],
  ['conducted', (s, name) => s.artistConducted(name), 'influences_conducted'],
  ['founder', (s, name) => s.artistFounded(name), 'influences_founder'],
]

export interface InfluencesPageProps {
  artistId: string
  /**
   * Also brings a name for the header, which therefore doesn't have to wait until the artist has
   * been looked up.
   */
  data: ArtistRelationshipsData
}

/** With whom an artist has to do. All of it is known to whoever opens the page. */
export const InfluencesPage = ({ artistId, data }: InfluencesPageProps) => (
  <BasePage
    pageLabel="Influences"
    createPageState={() => new NullPageState('Influences')}
    isSupportingInteractiveRefresh={false}
  >
    {() => (
      <StandardScrollViewPageBody header={<Header name={data.artistName} />}>
        <CoreObjectWidget
          type="artist"
          objectId={artistId}
          builder={artist => <Relationships artist={artist} data={data} />}
        />
      </StandardScrollViewPageBody>
    )}
  </BasePage>
)

/**
 * A missing name becomes an empty title, so the header keeps its place with the line above it.
 */
const Header = ({ name = '' }: { name: string | undefined }) => (
  <DetailPageHeaderSliver
    title={name}
    superTitle={useS().influences}
    uppercasesSuperTitle
    fadesTitle={false}
    automationIdPrefix="influences"
  />
)

function Relationships({ artist, data }: { artist: Artist; data: ArtistRelationshipsData }) {
  const s = useS()
  const padding = usePagePadding()
  // Taken from the artist and not from data.artistName, so the section titles go by the name in
  // the library object.
  const artistName = useStateOf(artist, ({ name }) => name)
  // The top padding is written after the spread and so replaces the one from the page; the sides
  // stay. The section id serves as key because it differs in each row of the table.
  return (
    <>
      <View style={{ ...padding, paddingTop: 16 }}>
        <ArtistRelationships artistId={artist.id} data={data} isTappable={false} />
      </View>
      {sections.map(([relationship, title, sectionId]) => (
        <RelatedArtists
          key={sectionId}
          artists={artistsByRelationship(data, relationship)}
          title={title(s, artistName)}
          sectionId={sectionId}
        />
      ))}
    </>
  )
}

/**
 * Spread whole into ArtistCarousel, so a field added here reaches it as a prop as well.
 */
interface RelatedArtistsProps {
  artists: readonly ArtistId[]
  title: string
  sectionId: string
}

/** A button leads to all of them when they can't all be seen. */
function RelatedArtists(section: RelatedArtistsProps) {
  const context = useViewContext()
  const { artists, title } = section
  // Opens the full list under the same title as the carousel, with the records reduced to their
  // ids.
  const showAll = () =>
    Navigate.viewAllArtists(context, { title, artistIds: artists.map(({ artistId }) => artistId) })
  // Whether the artists fit is known only from the layout, so it comes in through the builder.
  // When they do fit, the header item is undefined and the carousel gets no button.
  return (
    <CarouselOverflowBuilder
      builder={overflowed => (
        <ArtistCarousel
          {...section}
          automationId="artist_carousel"
          headerItemInfo={
            overflowed
              ? {
                  automationId: 'section_header_more_artist_relationships',
                  onPressed: showAll,
                }
              : undefined
          }
        />
      )}
    />
  )
}

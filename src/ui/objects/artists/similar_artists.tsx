/*
 * Shows artists as cards in a two-row carousel section, where a tap opens the artist and a long
 * press shows a menu. The list passed in supplies ids and extras, and CoreObjectWidget turns each
 * id into a library object. Until one is found, a card with an empty title and no artist in its
 * picture takes its place. Both cards get the same look props, so size and shape stay the same
 * when the artist arrives.
 */
import {
  DescriptiveAttributionCard,
  type DescriptiveAttributionCardProps,
} from '#src/design_system/controls/tiles/attribution_cards.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Artist } from '#src/library/objects/artist.ts'
import type { ArtistWithExtras } from '#src/records/artist_records.ts'
import { TwoRowAttributionCardScrollView } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { ArtistImage } from './artist_image.tsx'
import { artistActions, touchstonesText } from './artist_tiles.tsx'

export interface SimilarArtistsProps {
  artists: readonly ArtistWithExtras[]
  /** They are similar composers. */
  isComposer?: boolean
}

/** Artists like the one whose page it is, in two rows of cards; nothing when there are none. */
export function SimilarArtists({ artists, isComposer = false }: SimilarArtistsProps) {
  const s = useS()
  // Comes after useS because hooks must run in the same order at each render; returning before it
  // would change their number when the list becomes empty or fills.
  if (artists.length === 0) return null
  return (
    <Section title={isComposer ? s.similarComposers : s.similarArtists} diagnosticName="SimilarArtists">
      <TwoRowAttributionCardScrollView>
        {artists.map(artist => (
          <SimilarArtistCard key={artist.artistId} artist={artist} isComposer={isComposer} />
        ))}
      </TwoRowAttributionCardScrollView>
    </Section>
  )
}

interface CardLook
  extends Pick<
    DescriptiveAttributionCardProps,
    'imageSize' | 'fillsWidth' | 'trailingSectionPadding' | 'automationId'
  > {
  /** In place of the avatar. */
  showsPhoto?: boolean
}

export interface SimilarArtistCardProps extends CardLook {
  /** Without more than the id there is only a name and a picture. */
  artist: ArtistWithExtras
  /**
   * Leaves the card without a description, as touchstonesText is then not asked.
   */
  isComposer?: boolean
}

export function SimilarArtistCard({ artist, isComposer = false, ...look }: SimilarArtistCardProps) {
  const s = useS()
  return (
    <CoreObjectWidget
      type="artist"
      objectId={artist.artistId}
      loadingBuilder={() => (
        <DescriptiveAttributionCard {...look} titleText="" image={<ArtistImage shape={shapeOf(look)} />} />
      )}
      builder={found => (
        <Card {...look} artist={found} description={isComposer ? undefined : touchstonesText(s, artist)} />
      )}
    />
  )
}

/**
 * Used for the loading and the loaded picture alike; an absent showsPhoto gives a circle.
 */
const shapeOf = ({ showsPhoto }: CardLook) => (showsPhoto ? 'rectangular' : 'circular')

interface CardProps extends CardLook {
  artist: Artist
  /**
   * Made from the record given to SimilarArtistCard, not from the library object, so following the
   * object's state doesn't renew it.
   */
  description: string | undefined
}

function Card({ artist, description, ...look }: CardProps) {
  // The name comes from the library object's state, not from the record. As this is a hook that
  // needs an artist, Card is a component apart from the builder that receives one.
  const name = useStateOf(artist, ({ name }) => name)
  return (
    <UiLogPointBuilder
      itemDescription={`SimilarArtistCard (artist ID: ${artist.id})`}
      builder={context => (
        <DescriptiveAttributionCard
          {...look}
          titleText={name}
          descriptionText={description}
          image={
            <ArtistImage
              artist={artist}
              shape={shapeOf(look)}
              compactInitials={look.showsPhoto}
              fadeInErrorContent
            />
          }
          onTap={() => artistActions.open(context, artist)}
          onLongPress={() => artistActions.showMenu(context, artist)}
        />
      )}
    />
  )
}

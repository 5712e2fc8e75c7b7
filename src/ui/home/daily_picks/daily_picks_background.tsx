/*
 * Paints the backdrop of a card in layers, from a plain blue at the back through a grey photo, a
 * gradient and a half transparent blue. A mosaic has no photo and gets tiles of its album on top
 * instead. SourceImage decides whose photo it is, and the tiles take their measure from the same
 * artAreas as the covers, so both follow the layout.
 */
import { AlbumImage } from '#src/ui/objects/albums/album_image.tsx'
import { ArtistImage } from '#src/ui/objects/artists/artist_image.tsx'
import type { PathStep } from '#toolkit/drawing.ts'
import { Image, View } from '#toolkit/views/basic.ts'
import { Clip } from '#toolkit/views/drawing.ts'
import { Tinted } from '#toolkit/views/picture.tsx'
import { artAreas, type DailyPicksCardLayout } from './daily_picks_parts.tsx'
import type { DailyPickTreatment } from './daily_picks_treatment.ts'

const fill = { position: 'absolute', top: 0, bottom: 0, left: 0, right: 0 } as const

export interface DailyPicksBackgroundProps {
  treatment: DailyPickTreatment
  /** Whose photo is seen, if anybody's. */
  artistId?: string | undefined
  /** In place of an artist. */
  albumId?: string | undefined
  layout: DailyPicksCardLayout
}

/** What the covers of a card stand on: a picture of what they grew from, all in blue, or tiles of one. */
export function DailyPicksBackground({ treatment, artistId, albumId, layout }: DailyPicksBackgroundProps) {
  // On a wide card the gradient stays solid up to 34.8% of the width, which keeps the photo from
  // showing through behind the text at the left. A compact card has its text below the art, so
  // there the fade runs over the full width.
  const stops = layout === 'wide' ? ['34.8%', '98.7%'] : ['0%', '100%']
  return (
    // Isolated, or Safari blurs what lies before it, too.
    <View style={[fill, { overflow: 'hidden', isolation: 'isolate', backgroundColor: '#29518c' }]}>
      {treatment !== 'mosaic' && (
        <View style={[fill, { isolation: 'isolate' }]}>
          <View style={[fill, { filter: 'grayscale(1)' }]}>
            <SourceImage artistId={artistId} albumId={albumId} layout={layout} />
          </View>
          {/* Sharp at the left, and more and more blurred from there. */}
          <View
            style={[
              fill,
              { backdropFilter: 'blur(10px)', maskImage: 'linear-gradient(90deg, transparent, #000)' },
            ]}
          />
        </View>
      )}
      <View
        style={[
          fill,
          { backgroundImage: `linear-gradient(90deg, #2a5ead ${stops[0]}, #2a5ead00 ${stops[1]})` },
        ]}
      />
      <View style={[fill, { backgroundColor: '#4487ea80' }]} />
      {treatment === 'mosaic' && albumId !== undefined && <MosaicTiles albumId={albumId} layout={layout} />}
    </View>
  )
}

/**
 * Stands in both for an artist without a photo and for a card with neither artist nor album.
 */
const Fallback = () => (
  <Image
    source="assets/images/daily_picks/bitmap/generic_fallback_background.png"
    resizeMode="cover"
    style={[fill, { width: '100%', height: '100%' }]}
  />
)

function SourceImage({ artistId, albumId, layout }: Omit<DailyPicksBackgroundProps, 'treatment'>) {
  // The artist wins if both ids are given. Nothing is shown while the photo loads; the fallback is
  // kept for the other placeholder.
  if (artistId !== undefined) {
    return (
      <ArtistImage
        artistId={artistId}
        shape="rectangular"
        aspectRatio={layout === 'wide' ? '16by7' : '1by1'}
        alignment={layout === 'wide' ? 'top' : 'center'}
        placeholder={<Fallback />}
        loadingPlaceholder={null}
      />
    )
  }
  return albumId === undefined ? <Fallback /> : <AlbumImage albumId={albumId} />
}

/** Nine squares with narrow gaps fill a square at the right edge. */
function dailyPicksMosaicTiles(side: number): { x: number; y: number; size: number }[] {
  // 3.116 is two steps of 1.058 and one whole tile, so the last tile ends exactly at the edge. A
  // side of 311.6 gives tiles of 100 at 0, 105.8 and 211.6, with gaps of 5.8.
  const size = side / 3.116
  const step = size * 1.058
  const places = [0, 1, 2]
  return places.flatMap(row => places.map(column => ({ x: column * step, y: row * step, size })))
}

function MosaicTiles({ albumId, layout }: { albumId: string; layout: DailyPicksCardLayout }) {
  // The square is as wide as the art is high. One cover fills it and the clip lets nine pieces of
  // it through, so the tiles together show a single picture and not nine small ones.
  const { height: side } = artAreas[layout]
  const steps = dailyPicksMosaicTiles(side).map(({ x, y, size }): PathStep => ['rectangle', x, y, size, size])
  return (
    <View style={{ position: 'absolute', top: 0, right: 0, width: side, height: side }}>
      <Clip shape={{ steps }}>
        <Tinted color="#4487ea">
          <AlbumImage albumId={albumId} size={side} />
        </Tinted>
      </Clip>
    </View>
  )
}

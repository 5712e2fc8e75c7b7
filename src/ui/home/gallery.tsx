/*
 * Draws sample pages for home page pieces that depend on circumstances: the offer to listen on,
 * the daily picks cards and the tooltips. The data comes from literals here and from the sample
 * ids of the artists gallery, so no running session or server answer is needed. Offers and Picks
 * draw inside Sample, while Tooltips stands on its own. Each component is handed to routedPages,
 * whose results are spread into the one exported list.
 */
import { useState } from 'react'
import type { ContinueListeningSession } from '#src/continue_listening/continue_listening_session.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { DailyPicksBox } from '#src/server_answers/sections/home_sections.ts'
import { albumIds, artistIds, Sample, sampleCore } from '#src/ui/objects/gallery/artists.tsx'
import { BaseBalloonTooltip } from '#src/ui/tooltips/balloon_tooltip.tsx'
import { TooltipBubble } from '#src/ui/tooltips/tooltip_bubble.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { ContinueTile } from './continue_tile.tsx'
import { DailyPicksCard } from './daily_picks/daily_picks_card.tsx'
import type { DailyPickTreatment } from './daily_picks/daily_picks_treatment.ts'

Object.assign(sampleCore.cache, { artworkCache: { getImageData: async () => undefined } })

/**
 * The base that the other sessions spread, so a change here reaches them as well unless they
 * override the field. The names in line repeat those in artists and have to be changed together.
 */
const album: ContinueListeningSession = {
  zoneId: 'kitchen',
  zoneName: 'Kitchen',
  state: 'paused',
  trackIds: ['1', '2', '3', '4'],
  index: 1,
  seekSeconds: 0,
  subtitle: 'Tilda Marrow',
  imageKeys: [],
  updatedAt: '2026-01-02T10:00:00Z',
  artists: [{ name: 'Tilda Marrow' }, { name: 'Oskar Fenn' }],
  line: { form: 'withNamesAndMore', names: ['Tilda Marrow', 'Oskar Fenn'] },
  lineArtists: [],
  playedCount: 3,
  shuffle: false,
  loop: 'off',
  standsFor: 'album',
}
/**
 * Covers three cases: a plain album, a radio with long names to strain the layout, and a session
 * whose one artist is a question mark and which has no line. The spread is shallow, so all three
 * share the same trackIds array.
 */
const sessions: readonly ContinueListeningSession[] = [
  album,
  {
    ...album,
    zoneName: 'The Summer House Behind the Old Lighthouse',
    standsFor: 'radio',
    title: 'The Orchestra of the Northern Lowlands',
    radioSeed: { type: 'artistRadio', objectId: 'orchestra' },
  },
  { ...album, zoneId: 'lumo', artists: [{ name: '?' }], line: undefined },
]

/**
 * The key joins zone name and zone id because neither is unique here: the first and third sessions
 * share the name Kitchen, the first and second share the id kitchen.
 */
const Offers = () => (
  <Sample>
    <Section title="Something to listen on to">
      <View style={[wrapped, { alignItems: 'flex-start' }]}>
        {sessions.map(session => (
          <Offer key={session.zoneName + session.zoneId} session={session} />
        ))}
      </View>
    </Section>
  </Sample>
)

function Offer({ session }: { session: ContinueListeningSession }) {
  // Each tile has its own flag, so a tap changes that tile alone. Nothing sets it back, and the
  // starting look stays on display until the tile is mounted anew.
  const [isStarting, setStarting] = useState(false)
  return (
    <ContinueTile
      session={session}
      isStarting={isStarting}
      width={150}
      onTap={() => setStarting(true)}
      onDismissed={() => {}}
      onShown={() => {}}
    />
  )
}

const treatments: readonly DailyPickTreatment[] = ['cluster', 'mosaic', 'cascade', 'newRelease']
/**
 * Going through parse holds the sample to the schema of a server answer. With covers at 2 the box
 * gets the first two albums and both seeds; with 0 the albums are an empty list and both seeds are
 * null. Note that albumIds holds bare ids, while artistIds holds objects with an artistId.
 */
const boxOf = (covers: number) =>
  DailyPicksBox.parse({
    reason: 'added',
    albums: albumIds.slice(0, covers).map(albumId => ({ albumId })),
    displayArtists: ['Tilda Marrow', '[[47:1:x|Oskar Fenn]]', 'The Orchestra of the Northern Lowlands'],
    seedArtist: covers > 0 ? { artistId: artistIds[0]!.artistId } : null,
    seedAlbum: covers > 0 ? { albumId: albumIds[0] } : null,
    genres: ['Chamber Music'],
  })

/**
 * Four treatments with three cards each give twelve cards: compact with three covers, compact
 * without covers or text, and wide with two covers. The date is fixed, so the samples do not
 * change from day to day.
 */
const Picks = () => (
  <Sample>
    {treatments.map(treatment => (
      <Section key={treatment} title={treatment}>
        <View style={[wrapped, { alignItems: 'flex-start' }]}>
          <View style={{ width: 343 }}>
            <DailyPicksCard box={boxOf(3)} treatment={treatment} layout="compact" date="2026-03-02" />
          </View>
          <View style={{ width: 343 }}>
            <DailyPicksCard
              box={boxOf(0)}
              treatment={treatment}
              layout="compact"
              date="2026-03-02"
              hidesText
            />
          </View>
          <View style={{ width: 700 }}>
            <DailyPicksCard box={boxOf(2)} treatment={treatment} layout="wide" date="2026-03-02" />
          </View>
        </View>
      </Section>
    ))}
  </Sample>
)

/**
 * The balloon's shouldShow answers true each time, so no remembered state holds it back here. In
 * the row below, the sign of the offset picks the side of the nip: -60 puts it at the bottom, 0
 * and 24 at the top.
 */
const Tooltips = () => (
  <Section title="Tooltips">
    <BaseBalloonTooltip
      content={() => (
        <BodyText bodyTextType="bodyText2" colorId={colorIds.white}>
          It steps aside while this page is scrolled
        </BodyText>
      )}
      hasEndMargin
      shouldShow={() => true}
    >
      <BodyText bodyTextType="bodyText1">Tap here for more</BodyText>
    </BaseBalloonTooltip>
    <View style={[wrapped, { marginTop: 90 }]}>
      {([-60, 0, 24] as const).map(offset => (
        <TooltipBubble
          key={offset}
          colorId={colorIds.action}
          nip={{ location: offset < 0 ? 'bottom' : 'top', offset }}
        >
          <BodyText bodyTextType="bodyText3" colorId={colorIds.white}>
            {`${offset} from the middle`}
          </BodyText>
        </TooltipBubble>
      ))}
    </View>
  </Section>
)

/** What the home page shows only at times. */
export const homePages: GalleryPage[] = [
  ...routedPages('something to listen on to', Offers),
  ...routedPages('daily picks', Picks),
  ...routedPages('tooltips', Tooltips),
]

/*
 * Renders the release details of an album and the people credited on it. The credits are split
 * into four lists: the first is a grid of tiles, the other three are collapsible stacks of cards.
 * The album is looked up by its id first, because the section titles contain its title. Long lists
 * are handed to lazy views, so their length doesn't decide how much is built at once. Parts
 * without data render nothing.
 */
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { ExpansionContainer } from '#src/design_system/controls/tiles/expansion.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { AlbumCreditsSummary, CreditSummary } from '#src/records/credit_summary.ts'
import type { AlbumInfoData } from '#src/server_answers/sections/album_sections.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { ArtistCreditSummaryCard, ArtistCreditTile } from '#src/ui/objects/artists/artist_relationships.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { ChildKeepAliveWrapper } from '#src/ui/scrolling/child_keep_alive_wrapper.ts'
import { useRevivedRows } from '#src/ui/scrolling/revived_list.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyGrid, LazyList } from '#toolkit/views/lazy_list.tsx'
import { Measured } from '#toolkit/views/measured.tsx'

/** Who has released an album, and under which code. */
export function AlbumReleaseInfo({ info }: { info: AlbumInfoData }) {
  const s = useS()
  const padding = usePagePadding()
  // Missing labels count as an empty list, and a missing or empty product code adds no item. Two
  // labels and a code therefore give three items, labels first.
  const { labels = [], releaseProductCode } = info
  const items = [
    ...labels.map(name => ({ caption: s.label, value: name, highlightValue: true })),
    ...(releaseProductCode ? [{ caption: s.product, value: releaseProductCode, highlightValue: false }] : []),
  ]
  // Returning null here keeps a title without content off the page. The hooks stand above this
  // line because React needs them called in the same order at each render.
  if (items.length === 0) return null
  return (
    <Section title={s.releaseInfo} childPadding={padding}>
      <View style={{ gap: 12 }}>
        {items.map(({ caption, value, highlightValue }) => (
          <View key={`${caption} ${value}`}>
            <BodyText bodyTextType="bodyText2" highlightValue={highlightValue}>
              {value}
            </BodyText>
            <BodyText bodyTextType="bodyText3">{caption}</BodyText>
          </View>
        ))}
      </View>
    </Section>
  )
}

export interface AlbumCreditsProps {
  albumId: string
  credits: AlbumCreditsSummary
}

/** Who has made an album, and how. */
export const AlbumCredits = ({ albumId, credits }: AlbumCreditsProps) => (
  <CoreObjectWidget
    type="album"
    objectId={albumId}
    builder={({ title }) => <Credits title={title} credits={credits} />}
  />
)

/**
 * Kept apart from AlbumCredits because the titles need the album's title, which is known only
 * inside the builder.
 */
function Credits({ title, credits }: { title: string; credits: AlbumCreditsSummary }) {
  const s = useS()
  return (
    <View>
      <CreditedOn title={s.creditedOn(title)} credits={credits.creditedOn} />
      <CreditList title={s.alsoPerformsOnAlbumTitle(title)} credits={credits.alsoPerformsOn} />
      <CreditList title={s.composersOnAlbumTitle(title)} credits={credits.composers} />
      <CreditList title={s.productionOnAlbumTitle(title)} credits={credits.production} />
    </View>
  )
}

interface CreditListProps {
  title: string
  credits: readonly CreditSummary[]
}

/**
 * Also passed to the column count, so that the columns are worked out with the same gap that the
 * grid then leaves between them.
 */
const gap = 16

/**
 * A credit that names no role is left out of the grid and the cards alike.
 */
const withRoles = (credits: readonly CreditSummary[]) => credits.filter(({ roles }) => roles.length > 0)

function CreditedOn({ title, credits }: CreditListProps) {
  const padding = usePagePadding()
  // Everything the grid does goes by this filtered list: its count, its indexes and the check for
  // emptiness. Mixing in an index of the unfiltered credits would show the wrong artist.
  const shown = withRoles(credits)
  const revivedRows = useRevivedRows('credits')
  if (shown.length === 0) return null
  return (
    <Section diagnosticName="Credited on album" title={title} childPadding={padding}>
      <Measured>
        {({ width }) => (
          <LazyGrid
            {...revivedRows}
            count={shown.length}
            columns={WideScreenLayout.albumColumnCountFor(width, gap)}
            gap={gap}
            columnGap={gap}
            estimatedRowExtent={200}
            render={index => <ArtistCreditTile key={shown[index]!.artistId} credit={shown[index]!} />}
          />
        )}
      </Measured>
    </Section>
  )
}

/** More than are seen of a collapsed list. */
const mostCollapsed = 20

function CreditList({ title, credits }: CreditListProps) {
  const s = useS()
  const padding = usePagePadding()
  if (credits.length === 0) return null
  // This makes an element for each credit, which is cheap: React runs a card's own rendering only
  // once its element is put into the tree.
  const cards = withRoles(credits).map(credit => (
    <ArtistCreditSummaryCard key={credit.artistId} credit={credit} />
  ))
  // Of 1000 cards, 20 are rendered straight away and the other 980 wait for the expanded state,
  // where LazyList takes them by index. With 20 cards or fewer this is empty and no lazy list is
  // added.
  const later = cards.slice(mostCollapsed)
  return (
    <ChildKeepAliveWrapper>
      <Section diagnosticName={`Credits: '${title}'`} title={title} childPadding={padding}>
        <ExpansionContainer
          collapsedHeight={320}
          labelForState={state => (state === 'expanded' ? s.showLess : s.showMore)}
        >
          {state => (
            <View style={{ gap }}>
              {cards.slice(0, mostCollapsed)}
              {state === 'expanded' && later.length > 0 && (
                <LazyList count={later.length} gap={gap} render={index => later[index]} />
              )}
            </View>
          )}
        </ExpansionContainer>
      </Section>
    </ChildKeepAliveWrapper>
  )
}

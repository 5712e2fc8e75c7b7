/*
 * Shows who took part in a track in a drawer, grouped by the type of each credit. `creditItems`
 * does the sorting without any view, so it can be tested alone, and `Credits` draws its result as
 * two columns of role and name. A tap on a name goes back up through `onChosen` to `show`, which
 * closes the drawer and calls the caller's `openArtist`.
 */
import { unawaited } from '#common/failures.ts'
import { PrimaryDrawer } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import type { TrackCredit } from '#src/records/track_records.ts'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/**
 * The order of the keys is the order on the screen. Each key also picks its heading through
 * `s[group]`, so a new one needs a text of the same name. A type in neither list isn't shown.
 */
const groups = {
  composersAndPerformers: ['Performer', 'MainPerformer', 'Composer', 'Ensemble'],
  production: ['Production'],
} as const
type Group = keyof typeof groups

export interface CreditItem {
  /** None where it is that of the line above. */
  role: string | undefined
  /**
   * Kept whole, because a row needs the id and `isNameOnly` besides the name.
   */
  artist: TrackCredit['artist']
}

/** Who made the music, and then who recorded it. Others aren't listed. */
export function creditItems(credits: readonly TrackCredit[]): { group: Group; items: CreditItem[] }[] {
  const kinds = Object.entries(groups) as [Group, readonly string[]][]
  return kinds.flatMap(([group, types]) => {
    // Keeps the order of the input within a group. The localized name is chosen before roles are
    // compared, so lines are joined by what the reader sees.
    const lines = credits
      .filter(({ type }) => types.includes(type))
      .map(({ role, artist }) => ({ role: role.localizedName ?? role.name, artist }))
    // Compares with `lines`, where each role is still present, and not with the shortened result:
    // Vocal three times in a row gives Vocal, none, none. The first line has nothing before it and
    // so keeps its role.
    const items = lines.map(({ role, artist }, index) => ({
      role: role === lines[index - 1]?.role ? undefined : role,
      artist,
    }))
    // An empty array vanishes in `flatMap`, so a group without credits gets no heading.
    return items.length > 0 ? [{ group, items }] : []
  })
}

/** Who made a track. A name leads to the person's page. */
export const CreditsDrawer = {
  show(
    context: ViewContext,
    { id }: Track,
    credits: readonly TrackCredit[],
    openArtist: (artistId: string) => void,
  ): void {
    const drawer = new PrimaryDrawer(
      route => (
        <ScrollView testID="credits_scroll" contentContainerStyle={{ paddingBottom: 24 }}>
          <View testID="credits_title" style={{ paddingStart: 16, paddingEnd: 40, paddingVertical: 16 }}>
            <TrackRow trackId={id} useContextMenu={false} isInteractive={false} />
          </View>
          <StandardSeparator />
          <Credits
            credits={credits}
            onChosen={artist => {
              // The drawer is told to close before the artist's page is asked for.
              route.close()
              openArtist(artist.artistId)
            }}
          />
        </ScrollView>
      ),
      { closeButtonAutomationId: 'drawer_close' },
    )
    unawaited(drawer.show(context), 'credits')
  },
}

interface CreditsProps {
  credits: readonly TrackCredit[]
  /**
   * Isn't reached for an artist with `isNameOnly`, whose row is disabled.
   */
  onChosen: (artist: TrackCredit['artist']) => void
}

/**
 * The role is put in capitals only here, so `creditItems` compares it as written.
 */
function Credits({ credits, onChosen }: CreditsProps) {
  const s = useS()
  return creditItems(credits).map(({ group, items }) => (
    <View key={group}>
      <BodyText bodyTextType="bodyText2" highlightValue alignment="center" style={{ paddingVertical: 7 }}>
        {s[group]}
      </BodyText>
      {items.map(({ role, artist }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a person may do the same thing twice
        <View key={index} style={{ flexDirection: 'row', paddingVertical: 7 }}>
          <View style={half}>
            {role && (
              <BodyText bodyTextType="bodyText1" colorId={colorIds.secondaryText} alignment="end">
                {role.toLocaleUpperCase()}
              </BodyText>
            )}
          </View>
          <Pressable
            testID="credits_row"
            accessibilityRole="link"
            disabled={artist.isNameOnly}
            onPress={() => onChosen(artist)}
            style={half}
          >
            <BodyText
              bodyTextType="bodyText2"
              highlightValue
              colorId={artist.isNameOnly ? colorIds.primaryText : colorIds.action}
            >
              {artist.name}
            </BodyText>
          </Pressable>
        </View>
      ))}
    </View>
  ))
}

/**
 * Equal `flex` gives both columns the same share of the row, and `minWidth: 0` lets a long name
 * shrink into its share instead of pushing the other aside.
 */
const half = { flex: 1, minWidth: 0, paddingEnd: 10 } as const

/*
 * Offers a pop-up menu that narrows an album's tracks to one disc or shows them all. The selection
 * is held by the caller: it comes in as a disc number or undefined, is turned into a string
 * identifier for the menu, and goes back out through onDiscSelected as a number or undefined.
 */
import { isChosenKey } from '#src/design_system/controls/menus/menu_items.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { discOf } from '#src/library/album_listing/disc_runs.ts'
import type { AlbumDiscs } from '#src/records/album_discs.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { Text, View } from '#toolkit/views/basic.ts'

export interface AlbumDiscFilterButtonProps {
  discNumbers: readonly number[]
  albumDiscs: AlbumDiscs
  /** None: all. */
  selectedDisc: number | undefined
  onDiscSelected: (disc: number | undefined) => void
}

/**
 * Can't collide with a disc, whose identifier is its number written out.
 */
const all = 'all'

/** Above the tracks of a large album: lets a person see those of one disc alone. */
export function AlbumDiscFilterButton({
  discNumbers,
  albumDiscs,
  selectedDisc,
  onDiscSelected,
}: AlbumDiscFilterButtonProps) {
  const s = useS()
  return (
    <PrimaryPopUpMenuButton
      automationId="album_disc_filter"
      selectedTitle={selectedDisc === undefined ? s.allDiscs : s.discX(selectedDisc)}
      selectedItemIdentifier={selectedDisc?.toString() ?? all}
      menuItems={[
        { identifier: all, title: s.allDiscs },
        ...discNumbers.map(number => {
          // A disc without an entry of its own falls back to the empty object, which gives it the
          // numbered title and no year. An entry that lacks only a title gets the numbered one
          // too.
          const { title = s.discX(number), year } = discOf(albumDiscs, number) ?? {}
          return { identifier: `${number}`, title, item: <DiscItem {...{ number, title, year }} /> }
        }),
      ]}
      choiceHandler={identifier => {
        // Reverses the identifiers made above: '2' becomes 2, and 'all' becomes undefined.
        onDiscSelected(identifier === all ? undefined : Number(identifier))
        return identifier
      }}
    />
  )
}

function DiscItem({ number, title, year }: { number: number; title: string; year: number | undefined }) {
  const { selected, standard } = styleIds.menuItem
  // The menu says through isChosenKey whether this row is the chosen one, so the row needn't be
  // told the selection.
  const look = useThemeSpec('menuItem', useInherited(isChosenKey) ? selected : standard)?.textStyle.style
  return (
    <View style={[{ flexDirection: 'row', width: 275, gap: 16 }, look]}>
      <Text>{`${number}`}</Text>
      <Text numberOfLines={1} ellipsizeMode="tail" style={{ flex: 1 }}>
        {title}
      </Text>
      {year !== undefined && <Text>{`${year}`}</Text>}
    </View>
  )
}

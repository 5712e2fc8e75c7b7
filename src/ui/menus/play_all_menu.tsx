/*
 * Offers two ways to play a whole list, plain or shuffled, in a drawer menu under a header that
 * only informs. `show` builds the header once and the two rows whenever the drawer asks for its
 * items, then reduces the chosen row to one boolean for `onPlay`.
 */
import { unawaited } from '#common/failures.ts'
import { DrawerMenuIcon, PrimaryDrawerMenu } from '#src/design_system/controls/drawer_menus.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

export interface PlayAllMenuOptions {
  title: string
  itemCount: number
  onPlay: (shuffle: boolean) => void
}

/**
 * Each key does triple duty: row identifier, icon lookup and name of the localized text in
 * `useS()[way]`. A new way therefore needs a string of the same name.
 */
const icons = { playNow: 61797, shuffle: 61821 } as const

/**
 * Only the automation id is lowercased: `playNow` becomes `play_all_menu_playnow`, while the
 * identifier keeps its capital.
 */
const wayOf = (way: keyof typeof icons) => ({
  identifier: way,
  automationId: `play_all_menu_${way.toLowerCase()}`,
  item: <Way way={way} />,
})

/** The ways to play all of a list. */
export const PlayAllMenu = {
  show(context: ViewContext, { title, itemCount, onPlay }: PlayAllMenuOptions): void {
    const header = {
      identifier: 'header',
      tappingEnabled: false,
      item: <Header title={title} itemCount={itemCount} />,
    }
    const menu = new PrimaryDrawerMenu({
      itemsBuilder: () => [header, wayOf('playNow'), wayOf('shuffle')],
      selectionHandler: identifier => {
        // Every identifier but 'shuffle' means plain play, so the header has to stay untappable.
        onPlay(identifier === 'shuffle')
        return true
      },
    })
    unawaited(menu.show(context), 'the ways to play a list')
  },
}

const Header = ({ title, itemCount }: Pick<PlayAllMenuOptions, 'title' | 'itemCount'>) => (
  <View>
    <SerifHeadingText headingType="heading4">{title}</SerifHeadingText>
    <BodyText bodyTextType="bodyText2" colorId={colorIds.secondaryText}>
      {useS().xItemsCapitalized(itemCount)}
    </BodyText>
  </View>
)

const Way = ({ way }: { way: keyof typeof icons }) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16 }}>
    <DrawerMenuIcon>
      <Icon code={icons[way]} size={24} />
    </DrawerMenuIcon>
    <BodyText bodyTextType="bodyText1">{useS()[way]}</BodyText>
  </View>
)

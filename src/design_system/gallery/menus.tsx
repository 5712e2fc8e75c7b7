/*
 * Shows pop-up menus whose selection is held by the page. A choice goes to a handler that reports
 * it, stores it in state and returns the identifier, and the next render hands it back to the menu
 * as the selected one. Sort order, sort direction, disc and language each have a state of their
 * own, so the menus don't affect one another. The last menu only reports what was chosen.
 */
import { useState } from 'react'
import { WhiteTextButton } from '#src/design_system/controls/buttons/buttons.tsx'
import {
  type BaseMenuItemInfo,
  PrimaryStringMenuItem,
  type SortIndicatorOrientation,
} from '#src/design_system/controls/menus/menu_items.tsx'
import {
  PrimaryPopUpActionButton,
  PrimaryPopUpMenuButton,
  PrimaryStringPopupMenu,
} from '#src/design_system/controls/menus/popup_menus.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { routedPages } from './routed_page.tsx'
import { Section, useHeard, wrapped } from './section.tsx'

/**
 * Each name is its own identifier, so names must be distinct. Two are matched by spelling further
 * down: "English" as the first selection and "Nederlands" as the entry that is not enabled.
 */
const languages = ['English', 'Deutsch', 'Français', 'Nederlands', 'Svenska', 'עברית', 'العربية', 'Русский']

function Menus() {
  const s = useS()
  const [heard, hear] = useHeard()
  const [sort, setSort] = useState('AlbumSort.artist')
  const [direction, setDirection] = useState<SortIndicatorOrientation>('down')
  const [view, setView] = useState('all')
  const [language, setLanguage] = useState('English')
  // Takes a state setter and gives back the handler for one menu. With choose(setView), picking
  // "2" reports "chose 2", sets view to "2" and returns "2" to the menu.
  const choose = (set: (identifier: string) => void) => (identifier: string) => {
    hear(`chose ${identifier}`)
    set(identifier)
    return identifier
  }
  // The identifier of the first entry must match the initial value of sort, or nothing is selected
  // at the start. The separator is a bare string among the objects, so code that walks this list
  // has to tell the two apart.
  const sorts: BaseMenuItemInfo[] = [
    { identifier: 'AlbumSort.artist', title: s.artist },
    { identifier: 'AlbumSort.albumTitle', title: s.albumTitle },
    { identifier: 'AlbumSort.dateAdded', title: s.dateAdded },
    'separator',
    { identifier: 'AlbumSort.random', title: s.randomSortTooltipTitle, selectable: false },
  ]
  // Identifiers other than "all" must be numerals, because the button's title is made with
  // Number(view): "2" gives s.discX(2). "All" is tested first, as it would turn into NaN. Disc 1
  // has a long item of its own for the list, yet the button still shows the short title once it is
  // chosen.
  const discs: BaseMenuItemInfo[] = [
    { identifier: 'all', title: s.allDiscs },
    {
      identifier: '1',
      title: s.discX(1),
      item: <PrimaryStringMenuItem label="The Complete Village Vanguard Recordings, Afternoon Set" />,
    },
    { identifier: '2', title: s.discX(2) },
  ]
  return (
    <>
      {heard}
      <Section title="PrimaryPopUpMenuButton">
        <View style={[wrapped, { justifyContent: 'space-between' }]}>
          <PrimaryPopUpMenuButton
            automationId="sort"
            title={s.sortBy.toUpperCase()}
            menuItems={sorts}
            selectedItemIdentifier={sort}
            choiceHandler={choose(setSort)}
            sorting={{
              sortOrientation: direction,
              // Follows the same steps as choose, but on an orientation instead of a string
              // identifier, which is why it is written out here.
              sortChangeHandler: orientation => {
                hear(`sorts ${orientation}`)
                setDirection(orientation)
                return orientation
              },
            }}
          />
          <PrimaryPopUpMenuButton
            automationId="disc"
            menuItems={discs}
            selectedItemIdentifier={view}
            selectedTitle={view === 'all' ? s.allDiscs : s.discX(Number(view))}
            choiceHandler={choose(setView)}
          />
          <PrimaryPopUpMenuButton
            automationId="plain"
            strings={languages}
            stringItemBuilder={(_, text) => <PrimaryStringMenuItem label={text} />}
            stringItemEnabled={(_, text) => text !== 'Nederlands'}
            customSelectedItemIdentifierLogic={() => language}
            selectedTitle={language}
            choiceHandler={choose(setLanguage)}
          />
        </View>
      </Section>
      <Section title="PrimaryPopUpActionButton">
        <PrimaryPopUpActionButton title={s.filter} onTap={() => hear('action')} />
      </Section>
      <Section title="PrimaryStringPopupMenu">
        <View style={{ backgroundColor: '#444', borderRadius: 8 }}>
          <PrimaryStringPopupMenu
            items={languages.map(title => ({ identifier: title, title }))}
            selectedItemIdentifier="English"
            selectionValidator={identifier => {
              // No state is set, so "English" stays the selected identifier whichever language is
              // picked.
              hear(`speaks ${identifier}`)
              return identifier
            }}
            anchorButton={open => (
              <WhiteTextButton automationId="language" onTap={open}>
                <View style={{ flexDirection: 'row', alignItems: 'center', gap: 6 }}>
                  <Icon name="language" />
                  <Text>{s.language}</Text>
                </View>
              </WhiteTextButton>
            )}
          />
        </View>
      </Section>
    </>
  )
}

/**
 * Pop-up menus need the navigator that routedPages puts around the page.
 */
export const menuPages = routedPages('menus', () => <Menus />)

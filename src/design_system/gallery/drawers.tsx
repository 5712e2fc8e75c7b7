/*
 * Draws a page of buttons that each build a new drawer or menu when pressed and show it from the
 * page's view context. The promise returned by show goes through one helper, which puts the answer
 * into the line of text at the top of the page. The song list and the prompt know nothing of what
 * holds them: they report through a callback, and the caller decides whether that closes the
 * route. The menu of tags differs in that it changes its own entries while it is shown.
 */
import { useState } from 'react'
import { PrimaryButton, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import {
  drawerFadeHeight,
  PrimaryDrawer,
  type PrimaryDrawerOptions,
  PrimaryDrawerRebuildRequestNotification,
} from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { StandardTextField } from '#src/design_system/controls/inputs/text_fields.tsx'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import {
  DrawerMenu,
  DrawerMenuIcon,
  PrimaryDrawerMenu,
} from '#src/design_system/controls/menus/drawer_menus.tsx'
import type { IdentifierMenuItemPair } from '#src/design_system/controls/menus/menu_items.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { TextController } from '#toolkit/views/text_input.tsx'
import { routedPages } from './routed_page.tsx'
import { Section, useHeard, wrapped } from './section.tsx'

/**
 * The icon sits in a box 30 wide whatever its own size, so the texts of all rows start at the same
 * place even though the play icon is drawn at 21. The text takes the width that is left and fades
 * after one line.
 */
function MenuRow({ icon, text }: { icon: IconName; text: string }) {
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 16 }}>
      <View style={{ width: 30, alignItems: 'center' }}>
        <DrawerMenuIcon>
          <Icon name={icon} size={icon === 'play' ? 21 : 30} />
        </DrawerMenuIcon>
      </View>
      <BodyText bodyTextType="bodyText1" maxTextLines={1} overflowType="fade" style={{ flex: 1 }}>
        {text}
      </BodyText>
    </View>
  )
}

/** The first entry ends before the close button. */
const header = (text: string): IdentifierMenuItemPair => ({
  identifier: '',
  tappingEnabled: false,
  padding: { paddingStart: 16, paddingTop: 15, paddingEnd: 56, paddingBottom: 15 },
  item: (
    <BodyText bodyTextType="bodyText1" highlightValue maxTextLines={2} overflowType="ellipsis">
      {text}
    </BodyText>
  ),
})

/**
 * The shown text doubles as the identifier, so a selection handler has to compare with the
 * localized string, not with the icon name. The automation id comes from the same text: "Go to
 * album" would become "go_to_album". Both therefore change with the language, and two entries with
 * the same text would share an identifier.
 */
const trackMenu = (s: S): IdentifierMenuItemPair[] =>
  (
    [
      ['play', s.playNow],
      ['addToQueue', s.addToQueue],
      ['playlist', s.addToPlaylist],
      ['download', s.download],
      ['album', s.goToAlbum],
      ['artist', s.goToArtist],
    ] as const
  ).map(([icon, text]) => ({
    identifier: text,
    automationId: text.toLowerCase().replaceAll(' ', '_'),
    item: <MenuRow icon={icon} text={text} />,
  }))

/**
 * The order matters: the first, long title heads the track menu, and the first three, which
 * include Hebrew and Arabic, are listed in the prompt.
 */
const songs = [
  'Symphony No. 4 in D minor, Op. 125, “Harvest”: IV. Finale, Hymn “An den Morgen”',
  'שיר הגשר הישן',
  'أضواء الميناء القديم',
  'Slow Tide',
  'Green Lanterns',
]
/**
 * Repeats the five titles in turn, so index 7 gives songs[2] and each title comes up six times.
 * Titles are thus not unique, which is why the long menu and SongList tell their rows apart by
 * index. The assertion holds as long as songs is not empty.
 */
const manySongs = Array.from({ length: 30 }, (_, index) => songs[index % songs.length]!)

function Drawers() {
  const s = useS()
  const context = useViewContext()
  const [heard, hear] = useHeard()
  // Runs without being awaited, so a press returns at once and the report follows when the promise
  // resolves. The value is put into a template, so an undefined answer reads as the word
  // "undefined".
  const open = (what: string, answer: Promise<unknown>) =>
    void answer.then(value => hear(`${what}: ${value}`))
  // The entries are built once per press and the builder hands back that same array each time,
  // which suits menus that don't change while open. A menu that does change needs a builder that
  // reads live data, as in tagsMenu.
  const menu = (items: IdentifierMenuItemPair[]) =>
    open(
      'menu',
      new PrimaryDrawerMenu({
        itemsBuilder: () => items,
        // Gives false for the download entry and true for any other. The comparison works because
        // trackMenu uses the text as identifier; the "song 0" style identifiers of the long menu
        // don't match it.
        selectionHandler: identifier => identifier !== s.download,
        useWideSheetCloseButton: true,
      }).show(context),
    )
  // The song tapped in the list is handed to route.close as the drawer's answer. The options pass
  // through untouched, so a caller may ask for more than the full height, as with the fraction
  // 1.2.
  const drawer = (options: PrimaryDrawerOptions) =>
    open(
      'drawer',
      new PrimaryDrawer<string>(route => <SongList onChoose={song => route.close(song)} />, options).show(
        context,
      ),
    )
  const button = (id: string, label: string, press: () => void) => (
    <SecondaryButton key={id} automationId={id} onTap={press}>
      {label}
    </SecondaryButton>
  )
  // The ref ties the context used by the show calls to this outermost view. Of the two DrawerMenu
  // examples, the first passes hear itself, so a tap on a song is reported without closing the
  // panel, while the second closes its route and passes no song on.
  return (
    <View ref={context.ref} style={{ gap: 16 }}>
      {heard}
      <Section title="PrimaryDrawerMenu">
        <View style={wrapped}>
          {button('track_menu', 'Of a track', () => menu([header(songs[0]!), ...trackMenu(s)]))}
          {button('long_menu', 'Longer than the screen', () =>
            menu([
              header(s.addToPlaylist),
              ...manySongs.map((song, index) => ({
                identifier: `song ${index}`,
                item: <MenuRow icon="track" text={song} />,
              })),
            ]),
          )}
          {button('tags_menu', 'Changing, with a foot', () => open('tags', tagsMenu(s).show(context)))}
        </View>
      </Section>
      <Section title="PrimaryDrawer">
        <View style={wrapped}>
          {button('half_drawer', 'Half the screen', () => drawer({}))}
          {button('tall_drawer', 'Higher than allowed', () => drawer({ initialFractionHeight: 1.2 }))}
          {button('low_drawer', '300 pixels', () => drawer({ initialPixelHeight: 300 }))}
          {button('card_drawer', 'A card where it is wide', () =>
            drawer({ presentsAsDialogWhenWide: true, useWideSheetCloseButton: true }),
          )}
          {button('prompt', 'A prompt', () =>
            open(
              'prompt',
              new PrimaryDrawer<string>(route => <Prompt onAnswer={name => route.close(name)} />, {
                autoSizeToContent: true,
                useCloseButton: false,
                isDismissibleWhileAnimating: false,
              }).show(context),
            ),
          )}
        </View>
      </Section>
      <Section title="DrawerMenu">
        <View style={wrapped}>
          {button('panel', 'A panel', () =>
            open(
              'panel',
              new DrawerMenu(() => <SongList onChoose={hear} />, {
                initialHeightFraction: 0.57,
                minHeightFraction: 0,
              }).show(context),
            ),
          )}
          {button('full_panel', 'All of the screen', () =>
            open(
              'panel',
              new DrawerMenu(route => <SongList onChoose={() => route.close()} />, {
                initialHeightFraction: 1,
                minHeightFraction: 1,
                fillsScreen: true,
                staysBelowStatusBar: true,
              }).show(context),
            ),
          )}
        </View>
      </Section>
    </View>
  )
}

/**
 * The end padding of 56 keeps the heading clear of a close button, and the bottom padding lets the
 * last song scroll out from under the drawer's fade. Index keys are needed because titles repeat,
 * and they hold because the list is never reordered.
 */
function SongList({ onChoose }: { onChoose: (song: string) => void }) {
  return (
    <>
      <HeadingText headingType="heading4" style={{ padding: 16, paddingEnd: 56 }}>
        {useS().addToPlaylist}
      </HeadingText>
      <StandardSeparator />
      <ScrollView testID="songs" contentContainerStyle={{ paddingBottom: drawerFadeHeight }}>
        {manySongs.map((song, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the songs stay
          <InteractionHighlighter key={index} style={{ padding: 16 }} onTap={() => onChoose(song)}>
            <BodyText bodyTextType="bodyText1">{song}</BodyText>
          </InteractionHighlighter>
        ))}
      </ScrollView>
    </>
  )
}

/**
 * Both buttons end in onAnswer, so the caller needs one path for closing. The prompt is opened
 * without the drawer's close button and brings its own way to cancel.
 */
function Prompt({ onAnswer }: { onAnswer: (name: string) => void }) {
  const s = useS()
  // The initializer runs on the first render only, so the field keeps one controller, and with it
  // the typed text, through later renders. The save button reads the text at the moment of the
  // tap.
  const [name] = useState(() => new TextController())
  return (
    <ScrollView contentContainerStyle={{ padding: 16, paddingTop: 24, gap: 24 }}>
      <BodyText bodyTextType="bodyText1" highlightValue>
        {s.createPlaylist}
      </BodyText>
      <BodyText bodyTextType="bodyText2">{songs.slice(0, 3).join('\n')}</BodyText>
      <StandardTextField automationId="prompt_name" editingController={name} hintText={s.playlistName} />
      <View style={[wrapped, { justifyContent: 'flex-end' }]}>
        <SecondaryButton automationId="prompt_cancel" onTap={() => onAnswer('')}>
          {s.cancel}
        </SecondaryButton>
        <PrimaryButton automationId="prompt_confirm" onTap={() => onAnswer(name.text)}>
          {s.save}
        </PrimaryButton>
      </View>
    </ScrollView>
  )
}

/** Gets another entry with every tap on the one at its foot. */
function tagsMenu(s: S): PrimaryDrawerMenu {
  // Belongs to one call of tagsMenu. Each press of the page's button makes a new menu, so added
  // tags are gone at the next opening and the list starts with these two again.
  const tags = ['Quiet', 'Sunday morning']
  return new PrimaryDrawerMenu({
    // Reads tags afresh on every call, so an entry pushed by the handler below is there at the
    // next build.
    itemsBuilder: () => [
      header(s.tags),
      ...tags.map(tag => ({
        identifier: tag,
        automationId: 'tag',
        item: <MenuRow icon="tag" text={tag} />,
      })),
    ],
    getMenuItemsPinnedAtBottom: () => [
      { identifier: '', automationId: 'new_tag', item: <MenuRow icon="add" text={s.createNewTag} /> },
    ],
    selectionHandler: (identifier, _, context) => {
      // Tag entries carry their own name as identifier and end here; only a falsy identifier goes
      // on to add a tag.
      if (identifier) return true
      // The number is the length before the push plus one, so two tags give "Tag 3" and then "Tag
      // 4". Nothing is ever removed, so these names stay distinct as identifiers.
      tags.push(`Tag ${tags.length + 1}`)
      // Has to follow the push: changing a plain array triggers no render, so the menu is asked to
      // rebuild and then finds the new tag.
      context.notify(new PrimaryDrawerRebuildRequestNotification())
      return false
    },
  })
}

export const drawerPages = routedPages('drawers', () => <Drawers />)

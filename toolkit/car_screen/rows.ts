/*
 * Turns a page for the car's screen into elements: pageParts lays out the sections, each with its
 * heading and rows, and a row holds its picture, texts and marks. The player uses picture and row
 * as well, with sizes and tap actions of its own. No state is kept here; a tap on a section's row
 * sends its id through act, or moves the focus to a text field if the row is for speech.
 */
import type { CarIcon, CarMark, CarPage, CarRow, CarSection } from '#common/car.ts'
import type { IconName } from '../text/icon_names.ts'
import { icon, make, words } from './elements.ts'
import { act } from './phone.ts'

export const icons: Readonly<Record<CarIcon, IconName>> = {
  home: 'homeTab',
  search: 'search',
  library: 'libraryTab',
  browse: 'grid',
  downloads: 'downloads',
  albums: 'album',
  artists: 'artist',
  playlists: 'playlist',
  genres: 'tag',
  play: 'play',
  radio: 'radio',
  shuffle: 'shuffle',
}

/** The icon stays where there is no picture; those of playlists have gaps. */
export function picture(name: string | undefined, pixels: number, substitute: IconName): HTMLElement {
  // The file is asked for in device pixels and shown in CSS pixels: 44 at a ratio of 1.5 loads
  // size 66 and still takes up 44.
  const size = Math.round(pixels * devicePixelRatio)
  const image =
    name &&
    make('img', {
      src: `car/pictures/${size}/${name}`,
      alt: '',
      loading: 'lazy',
      error: remove,
      load: standAlone,
    })
  return make(
    'span',
    { class: 'picture', style: `--size: ${pixels}px` },
    icon(substitute),
    image || undefined,
  )
}

/**
 * A failed image takes itself away, which leaves the icon that stands before it.
 */
const remove = ({ target }: Event) => (target as HTMLElement).remove()
/**
 * Relies on picture placing the icon right before the image; an element put between them would be
 * removed instead.
 */
const standAlone = ({ target }: Event) => (target as HTMLElement).previousElementSibling?.remove()

/** What is said is typed below the screen. */
const listen = () => document.querySelector<HTMLElement>('[data-control=say] input')!.focus()

export function row(
  { id, title, subtitle, picture: name, icon: face, marks, canBeTapped, isForSpeech }: CarRow,
  { pixels, onTap, isTile = false }: { pixels: number; onTap: () => void; isTile?: boolean },
): HTMLElement {
  // A tile gets a picture box even with neither picture nor icon, and then shows the 'track' icon;
  // a list row goes without the box.
  return make(
    'button',
    { class: 'row', 'data-id': id, disabled: !canBeTapped, click: isForSpeech ? listen : onTap },
    name || face || isTile ? picture(name, pixels, face ? icons[face] : 'track') : undefined,
    make(
      'span',
      { class: 'texts' },
      words('b', title),
      subtitle === undefined ? undefined : words('small', subtitle),
    ),
    ...marks.map(mark => marksOf[mark]()),
  )
}

const marksOf: Readonly<Record<CarMark, () => HTMLElement>> = {
  downloaded: () => make('span', { class: 'mark', title: 'Downloaded' }, icon('downloadComplete')),
  explicit: () => make('span', { class: 'mark', title: 'Explicit' }, 'E'),
}

/** The title, and the way to all there is of it. */
const heading = ({ title = '', more }: CarSection): HTMLElement =>
  make(
    'header',
    {},
    words('h2', title),
    more &&
      make(
        'button',
        { 'data-id': more.id, 'aria-label': `${more.title}: ${title}`, click: () => act('tap', more.id) },
        more.icon ? icon(icons[more.icon]) : more.title,
      ),
  )

function section(shown: CarSection): HTMLElement {
  const { title, isGrid, rows, more } = shown
  const pixels = isGrid ? 168 : 60
  // A section with only `more` still gets a heading, whose title is then empty.
  return make(
    'section',
    {},
    title === undefined && !more ? undefined : heading(shown),
    make(
      'div',
      { class: isGrid ? 'grid' : 'list' },
      ...rows.map(each => row(each, { pixels, isTile: isGrid, onTap: () => act('tap', each.id) })),
    ),
  )
}

/**
 * Loading goes before all else, so sections that are already there stay hidden meanwhile. The
 * page's own message shows only when it has no sections.
 */
export function pageParts({ sections, isLoading, isCut, message }: CarPage): readonly HTMLElement[] {
  if (isLoading) return [make('p', { class: 'message' }, 'One moment …')]
  if (sections.length === 0) return [make('p', { class: 'message' }, message ?? 'There is nothing here.')]
  return [
    ...sections.map(section),
    ...(isCut ? [make('p', { class: 'message' }, 'The rest is there when the car stands.')] : []),
  ]
}

/*
 * Turns the screens that the application describes into the `Content`, `Section` and `Row` that a
 * head unit lays out. `contentOf` goes through the sections in order, and rows, covers and links
 * to more all get their taps from `tapOf`. Nothing is kept between calls: where a tap leads is
 * left to the `Taps` that the caller hands in.
 */
import type { CarIcon, CarMark } from '#common/car.ts'
import type { Content, Place, Row, Section } from './car_host.ts'
import type {
  ActionRef,
  ImageKey,
  PlaceholderKind,
  RowData,
  ScreenData,
  ScreenRef,
  SectionData,
} from './carplay_api.ts'

/** What comes of a tap. */
export interface Taps {
  open(screen: ScreenRef, title: string): Place
  execute(action: ActionRef): Promise<unknown>
  /** What leads to the rest of a section is called. */
  readonly seeMore: string
}

const icons: Readonly<Partial<Record<PlaceholderKind, CarIcon>>> = {
  album: 'albums',
  artist: 'artists',
  playlist: 'playlists',
  genre: 'genres',
  mix: 'playlists',
  radio: 'radio',
  shuffle: 'shuffle',
  play: 'play',
  categoryAlbums: 'albums',
  categoryPlaylists: 'playlists',
  categoryArtists: 'artists',
  categoryDownloads: 'downloads',
}

const assistantCell: Section = {
  title: undefined,
  isGrid: false,
  rows: [{ id: 'assistant', title: 'Say what you want to hear', icon: 'search', isForSpeech: true }],
}

/**
 * Gives `album:12`, for example. `CarPlayHost.picture` takes it apart at the first colon, so an
 * object id may hold colons but a kind may not.
 */
const referenceOf = ({ kind, objectId }: ImageKey): string => `${kind}:${objectId}`

/**
 * The `screenRef` decides, not the kind: with one, the tap opens a place, titled `title` unless
 * there is a `loadingTitle`; without one, the whole action goes back to the application.
 */
export function tapOf(action: ActionRef, title: string, taps: Taps): Pick<Row, 'opens' | 'play'> {
  const { kind, screenRef, loadingTitle = title } = action
  if (kind === 'none') return {}
  return screenRef ? { opens: taps.open(screenRef, loadingTitle) } : { play: () => taps.execute(action) }
}

/** A screen of the application, as the head unit lays it out. */
export function contentOf(screen: ScreenData, taps: Taps): Content {
  const { title, emptySubtitle, showAssistantCell } = screen
  // Places are counted before the assistant's cell goes in front, so `more of 0` stays the same id
  // whether that cell is shown or not.
  const sections = screen.sections.map((section, place) => sectionOf(section, place, taps))
  return {
    title,
    sections: showAssistantCell ? [assistantCell, ...sections] : sections,
    message: emptySubtitle,
  }
}

function sectionOf(section: SectionData, place: number, taps: Taps): Section {
  // There is no index beside the list, so its marks aren't needed.
  const { header, seeMoreAction, rows, imageRow } = section
  const more = (action: ActionRef | undefined): Row | undefined =>
    action && action.kind !== 'none'
      ? {
          id: `more of ${place}`,
          title: taps.seeMore,
          icon: action.kind === 'playItem' ? 'play' : undefined,
          ...tapOf(action, taps.seeMore, taps),
        }
      : undefined
  if (!imageRow) {
    const shown = rows.map(row => rowOf(row, taps))
    return { title: header, isGrid: false, rows: shown, more: more(seeMoreAction) }
  }
  // The place in front keeps ids apart when two sections show the same album, as in `0 album:7`
  // and `1 album:7`. A disabled cover spreads `false`, which adds nothing, so it has no tap.
  const covers = imageRow.covers.map(({ imageKey, title, subtitle, enabled, action }) => ({
    id: `${place} ${referenceOf(imageKey)}`,
    title,
    subtitle: subtitle || undefined,
    picture: referenceOf(imageKey),
    ...(enabled && tapOf(action, title, taps)),
  }))
  return { title: imageRow.title, isGrid: true, rows: covers, more: more(imageRow.titleAction) }
}

function rowOf(row: RowData, taps: Taps): Row {
  const { rowId, title, subtitle, imageKey, placeholder, enabled, action } = row
  const marks: CarMark[] = []
  if (row.downloadBadge) marks.push('downloaded')
  if (row.explicitBadge) marks.push('explicit')
  return {
    id: rowId,
    title,
    subtitle,
    picture: imageKey && referenceOf(imageKey),
    icon: icons[placeholder],
    marks,
    ...(enabled && tapOf(action, title, taps)),
  }
}

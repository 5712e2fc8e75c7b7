import type { CarPlayAction, MediaKind } from '../domain.ts'

export type HomeSection = 'recentlyPlayed' | 'listenLater' | 'newReleases' | 'tarnPlaylists'
export type NoticeKind = 'searchEmpty' | 'searchNoResults' | 'searchNoDownloads' | 'searchUnavailable'
export type BrowseCategory =
  'library' | 'browse' | 'downloads' | 'albums' | 'artists' | 'playlists' | 'genres'

/** The container that a playable row was listed in. */
export interface PlayParent {
  readonly kind: MediaKind
  readonly id: string
}

/** How a playable row is played. Only the actions "from here" have a parent. */
export interface PlayContext {
  readonly action: CarPlayAction
  readonly parent?: PlayParent | undefined
  readonly index?: number | undefined
  /** Its line in the parent. */
  readonly rowId?: string | undefined
}

/** What the car can have rows for. */
export type IssuedNode =
  | { readonly type: 'home' }
  | { readonly type: 'continueListening' }
  /** The whole list of which the home page shows the first. */
  | { readonly type: 'homeSection'; readonly section: HomeSection }
  | { readonly type: 'notice'; readonly notice: NoticeKind }
  | { readonly type: 'category'; readonly category: BrowseCategory }
  /** Plays all of a category. */
  | { readonly type: 'categoryPlay'; readonly category: BrowseCategory; readonly action: CarPlayAction }
  | { readonly type: 'search'; readonly query: string }
  /** A piece of a long list. */
  | { readonly type: 'chunk'; readonly kind: MediaKind; readonly offset: number; readonly count: number }
  /** The page of a thing of the library. */
  | { readonly type: 'entity'; readonly kind: MediaKind; readonly id: string }
  | {
      readonly type: 'playable'
      readonly kind: MediaKind
      readonly id: string
      readonly context: PlayContext
    }

/** The root is the car's own way in. */
export type BrowseNode = IssuedNode | { readonly type: 'root' }

const sections: Readonly<Record<HomeSection, string>> = {
  recentlyPlayed: 'tarn://home/recently-played',
  listenLater: 'tarn://home/listen-later',
  newReleases: 'tarn://home/new-releases',
  tarnPlaylists: 'tarn://home/tarn-playlists',
}

const notices: Readonly<Record<NoticeKind, string>> = {
  searchEmpty: 'tarn://notice/search-empty',
  searchNoResults: 'tarn://notice/search-no-results',
  searchNoDownloads: 'tarn://notice/search-no-downloads',
  searchUnavailable: 'tarn://notice/search-unavailable',
}

const categories: Readonly<Record<BrowseCategory, string>> = {
  library: 'tarn://library',
  browse: 'tarn://browse',
  downloads: 'tarn://downloads',
  albums: 'tarn://library/albums',
  artists: 'tarn://library/artists',
  playlists: 'tarn://library/playlists',
  genres: 'tarn://browse/genres',
}

const hosts: Readonly<Record<MediaKind, string>> = {
  album: 'album',
  artist: 'artist',
  composer: 'composer',
  playlist: 'playlist',
  mix: 'mix',
  tarnPlaylist: 'tarn-playlist',
  track: 'track',
  composition: 'composition',
  genre: 'genre',
}

const needsParent: Readonly<Record<CarPlayAction, boolean>> = {
  none: false,
  playFromHere: true,
  playNow: false,
  addNext: false,
  queue: false,
  startRadio: false,
  shuffle: false,
  addNextFromHere: true,
  queueFromHere: true,
}

const namesOf = <Name extends string>(table: Readonly<Record<Name, unknown>>) => Object.keys(table) as Name[]
const nameIn = <Name extends string>(table: Readonly<Record<Name, string>>, text: string) =>
  namesOf(table).find(name => table[name] === text)
const isAction = (text: string): text is CarPlayAction => Object.hasOwn(needsParent, text)

const fixed: ReadonlyMap<string, BrowseNode> = new Map<string, BrowseNode>([
  ['tarn://root', { type: 'root' }],
  // How cars ask for it when they want to know of the connection.
  ['tarn://structural-state', { type: 'root' }],
  ['tarn://home', { type: 'home' }],
  ['tarn://continue-listening', { type: 'continueListening' }],
  ...namesOf(sections).map(section => [sections[section], { type: 'homeSection', section }] as const),
  ...namesOf(notices).map(notice => [notices[notice], { type: 'notice', notice }] as const),
])

// Cars keep ids, so their spelling stays as it is to the last character; what the URL class writes differs.

const segment = (text: string) =>
  encodeURIComponent(text).replace(/%(?:24|26|2B|2C|3A|3B|3D|40)/g, decodeURIComponent)

const queryPart = (text: string) =>
  encodeURIComponent(text)
    .replace(/[!'()*]/g, character => `%${character.charCodeAt(0).toString(16).toUpperCase()}`)
    .replaceAll('%20', '+')

function uri(host: string, path: string | undefined, query: Readonly<Record<string, unknown>> = {}): string {
  const pairs = Object.entries(query).filter(([, value]) => value !== undefined)
  const written = pairs.map(([key, value]) => `${key}=${queryPart(String(value))}`).join('&')
  return `tarn://${host}${path === undefined ? '' : `/${segment(path)}`}${written && `?${written}`}`
}

function encode(node: IssuedNode): string {
  switch (node.type) {
    case 'home':
      return 'tarn://home'
    case 'continueListening':
      return 'tarn://continue-listening'
    case 'homeSection':
      return sections[node.section]
    case 'notice':
      return notices[node.notice]
    case 'category':
      return categories[node.category]
    case 'categoryPlay':
      return `${categories[node.category]}?action=${node.action}`
    case 'search':
      return uri('search', undefined, { q: node.query })
    case 'chunk':
      return uri('chunk', hosts[node.kind], { offset: node.offset, count: node.count })
    case 'entity':
      return uri(hosts[node.kind], node.id)
    case 'playable': {
      const { parent, index, rowId, action } = node.context
      const from = parent && `${hosts[parent.kind]}:${parent.id}`
      return uri(hosts[node.kind], node.id, { from, index, row: rowId || undefined, action })
    }
  }
}

const numberIn = (text: string | null) => (text && /^\d+$/.test(text) ? Number(text) : undefined)

function decodeParent(from: string): PlayParent | undefined {
  const [, host = '', id = ''] = /^([^:]+):(.+)$/s.exec(from) ?? []
  const kind = nameIn(hosts, host)
  return kind && { kind, id }
}

function decodeContext(query: URLSearchParams, action: string): PlayContext | undefined {
  const from = query.get('from')
  const parent = from === null ? undefined : decodeParent(from)
  const index = numberIn(query.get('index'))
  const rowId = query.get('row') ?? undefined
  const isValid =
    isAction(action) &&
    needsParent[action] === (from !== null) &&
    (from === null || parent) &&
    (index !== undefined || !query.has('index')) &&
    (rowId === undefined || (rowId !== '' && parent))
  return isValid ? { action, parent, index, rowId } : undefined
}

function decode(id: string): BrowseNode | undefined {
  const parts = /^tarn:\/\/([^/?#]+)([^?#]*)(?:\?([^#]*))?/i.exec(id)
  if (!parts) return undefined
  const host = parts[1]!.toLowerCase()
  const path = parts[2]!
  const query = new URLSearchParams(parts[3])
  const action = query.get('action')

  const key = `tarn://${host}${path}`
  const category = nameIn(categories, key)
  if (category) {
    if (action === null) return { type: 'category', category }
    return isAction(action) ? { type: 'categoryPlay', category, action } : undefined
  }
  if (host === 'search') {
    const text = query.get('q')
    return text ? { type: 'search', query: text } : undefined
  }
  return fixed.get(key) ?? decodeThing(host, path, query, action)
}

/** A thing of the library, or a piece of a list of them. */
function decodeThing(
  host: string,
  path: string,
  query: URLSearchParams,
  action: string | null,
): BrowseNode | undefined {
  const encoded = /^\/([^/]+)$/.exec(path)?.[1]
  if (!encoded) return undefined
  if (host === 'chunk') {
    const kind = nameIn(hosts, encoded)
    const offset = numberIn(query.get('offset'))
    const count = numberIn(query.get('count'))
    return kind && offset !== undefined && count ? { type: 'chunk', kind, offset, count } : undefined
  }
  const kind = nameIn(hosts, host)
  const id = decodedSegment(encoded)
  if (!kind || id === undefined) return undefined
  if (action === null) return { type: 'entity', kind, id }
  const context = decodeContext(query, action)
  return context && { type: 'playable', kind, id, context }
}

function decodedSegment(encoded: string): string | undefined {
  try {
    return decodeURIComponent(encoded)
  } catch {
    return undefined
  }
}

function describeForLog(id: string): string {
  const node = decode(id)
  if (node?.type === 'search') return `tarn://search?q.len=${node.query.length}`
  return node ? id : id.replace(/\?[^#]*/, '?')
}

/**
 * Writes and reads the ids that the car has for its rows. An id alone says what to show or to play; nobody keeps a table of
 * those that are out there.
 */
export const BrowseUriCodec = {
  encode,
  /** None when it isn't an id of ours. */
  decode,
  /** Without what people have searched for. */
  describeForLog,
}

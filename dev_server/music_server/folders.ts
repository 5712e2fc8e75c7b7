/*
 * Shows the library as a tree of folders and answers the phones' questions about it. No real
 * directory is read: `folderOf` and `fileOf` derive paths from names, and `contentOf` rebuilds one
 * level of the tree from the albums on each call. The routes describe a level, list the tracks
 * below a folder in a wanted order, or find the folder of an album or track. Albums with a
 * `service` have no place in the tree. The root is the empty path, and paths carry no slash at
 * either end.
 */
import { z } from 'zod'
import { bytes, json, missing } from '../http/answers.ts'
import { extensions, sampleRateOf } from '../library/audio.ts'
import type { Album, Library, Track } from '../library/library.ts'
import { Seeded } from '../library/seeded.ts'
import { openTo } from './guards.ts'
import { imageUri, musicFolder, tracksAnswer } from './metadata.ts'
import type { MusicServer } from './music_server.ts'
import { pageAnswer, pageRequest, type Section } from './pages/page.ts'

const place = z.object({ locationId: z.string(), relativePath: z.string() })

/** A folder without a name would lie in itself. */
const safe = (name: string) => name.replace(/[/\\:*?"<>|]/g, '_') || '_'
/**
 * Exactly two levels, artist and album, for which slashes within names have to go: artist `A/B`
 * with title Live and version Mono gives `A_B/Live (Mono)`. Albums that agree in these names share
 * a folder.
 */
const folderOf = (album: Album) =>
  `${safe(album.artistText)}/${safe(album.version ? `${album.title} (${album.version})` : album.title)}`
/**
 * Track 3 of the second disc starts with `2-03`, that of the first disc with `03`.
 */
const fileOf = (album: Album, track: Track) => {
  const number = `${track.disc > 1 ? `${track.disc}-` : ''}${String(track.number).padStart(2, '0')}`
  return `${number} ${safe(track.title)}.${extensions[album.format ?? 'Flac']}`
}
const sizeOf = (track: Track) => track.seconds * 80_000

/** The library's own files as they lie in the music folder: artists, in them albums, in them tracks. */
function contentOf(library: Library, path: string) {
  const files: { album: Album; track: Track }[] = []
  const folders = new Map<string, { name: string; tracks: number; album?: Album }>()
  // The slash at the end keeps `Ann` from taking in `Anna/Blue`; at the root the empty start
  // matches every folder.
  const start = path === '' ? '' : `${path}/`
  for (const album of library.albums.values()) {
    if (album.service) continue
    const folder = folderOf(album)
    if (folder === path) files.push(...library.tracksOf(album).map(track => ({ album, track })))
    else if (folder.startsWith(start)) {
      // The next step below the path: for `Ann/Blue` it is `Ann` seen from the root and `Blue`
      // seen from `Ann`.
      const name = folder.slice(start.length).split('/')[0] as string
      const entry = folders.get(name) ?? { name, tracks: 0 }
      entry.tracks += album.discs.reduce((sum, { trackIds }) => sum + trackIds.length, 0)
      // An artist's folder gets no album here, so `folderItem` gives it neither picture nor dates.
      if (start + name === folder) entry.album = album
      folders.set(name, entry)
    }
  }
  return { files, folders: [...folders.values()] }
}

/**
 * Marks belong to one profile and to the exact path; a marked artist says nothing about the albums
 * below.
 */
const isMarked = ({ userData }: MusicServer, profileId: string, relativePath: string, mark: string) =>
  userData.all.folderMarks.values.some(
    entry => entry.profileId === profileId && entry.relativePath === relativePath && entry.mark === mark,
  )

/**
 * The root needs its own cases: the empty path has no last part, so `||` names it Music, and its
 * parent is null. `Ann` has the empty path as parent, `Ann/Blue` has `Ann`.
 */
const folderItem = (server: MusicServer, profileId: string, path: string, tracks: number, album?: Album) => ({
  contentLocation: { locationId: musicFolder, relativePath: path },
  pathName: path.split('/').at(-1) || 'Music',
  fileSizeBytes: null,
  trackCount: tracks,
  modificationTime: album?.importDate ?? null,
  addedTime: album?.importDate ?? null,
  type: 'folder',
  item: {
    isFavorite: isMarked(server, profileId, path, 'favorite'),
    isBanned: isMarked(server, profileId, path, 'banned'),
    parentRelativePath: path.includes('/') ? path.slice(0, path.lastIndexOf('/')) : path ? '' : null,
    imageUri: album ? imageUri.album(album.id) : null,
  },
})

type File = { album: Album; track: Track }
/**
 * The names serve twice: as `sortBy` of `/folder/tracks` and as the sections `tracks.sorted.*` of
 * the details page, so a new key shows up in both.
 */
const keys: Record<string, (file: File) => string | number> = {
  name: ({ album, track }) => fileOf(album, track),
  length: ({ track }) => track.seconds,
  album_artist: ({ album }) => album.artistText,
  album: ({ album }) => album.title,
  format: ({ album }) => album.format ?? 'Flac',
  release_date: ({ album }) => album.date,
  date_added: ({ album }) => album.importDate,
  date_modified: ({ album }) => album.importDate,
  size: ({ track }) => sizeOf(track),
  most_played: ({ track }) => track.number,
  last_played: ({ track }) => track.number,
}

/**
 * An unknown sort falls back to the file name. The list given stays as it is, and files with equal
 * keys keep their order.
 */
function orderedFiles(files: File[], sort: string): File[] {
  const keyOf = keys[sort] ?? (keys.name as (file: File) => string)
  return files.toSorted((one, other) => {
    const [a, b] = [keyOf(one), keyOf(other)]
    return a < b ? -1 : a > b ? 1 : 0
  })
}

/**
 * Looks at track titles alone, ignoring case; without a filter the empty string is part of every
 * title.
 */
const filesIn = (library: Library, path: string, textFilter: string | null | undefined) => {
  const words = textFilter?.toLowerCase() ?? ''
  return contentOf(library, path).files.filter(({ track }) => track.title.toLowerCase().includes(words))
}

/** Folder by folder, with those of all folders in it: whoever plays a folder wants to hear the whole. */
const filesBelow = (library: Library, path: string, textFilter: string | null | undefined): File[] => [
  ...orderedFiles(filesIn(library, path, textFilter), 'name'),
  ...contentOf(library, path).folders.flatMap(({ name }) =>
    filesBelow(library, path ? `${path}/${name}` : name, textFilter),
  ),
]

/** Beside the tracks of an album: its cover, and what the server has left out. */
const otherFiles = (path: string, files: File[]) =>
  files.length === 0
    ? []
    : [
        {
          pathName: 'cover.png',
          type: 'auxFile',
          item: { fileKey: 'cover', type: 'image', imageProperties: null, documentProperties: null },
        },
        { pathName: 'rip log.txt', type: 'skippedFile', item: { reason: 'file_type_not_supported' } },
      ].map((file, index) => ({
        ...file,
        contentLocation: { locationId: musicFolder, relativePath: `${path}/${file.pathName}` },
        fileSizeBytes: 2000 + index,
        trackCount: null,
        modificationTime: null,
        addedTime: null,
      }))

const folderTracks = z.looseObject({
  contentLocation: place,
  limit: z.int().min(0),
  shuffle: z.boolean(),
  textFilter: z.string().nullish(),
  sortBy: z.string().nullish(),
  order: z.string().nullish(),
})

/** Of the folder, not of a file in it. */
const locationOf = (album: Album | undefined) => {
  // Albums of a service lie in no folder, so their location is as missing as that of an unknown
  // album.
  if (!album || album.service) throw missing('file of this object')
  return json({ locationId: musicFolder, relativePath: folderOf(album) })
}

export const folderRoutes = [
  openTo.phones.post('/pages/folderbrowser', pageRequest, ({ home, body }) => {
    const favorites = home.userData.all.folderMarks.values.filter(
      ({ mark, profileId }) => mark === 'favorite' && profileId === body.profileId,
    )
    return pageAnswer(home.library, 'folderbrowser', [
      [
        'favorites',
        {
          folders: favorites.map(({ relativePath }) => {
            const { folders, files } = contentOf(home.library, relativePath)
            // A favorite can be an album, with files of its own, or an artist, with folders; the
            // sum serves both. Only files lying directly in it yield an album for the picture.
            const tracks = files.length + folders.reduce((sum, folder) => sum + folder.tracks, 0)
            return folderItem(home, body.profileId, relativePath, tracks, files[0]?.album)
          }),
        },
      ],
      [
        'root_folders',
        {
          folders: [
            {
              name: 'Music',
              locationId: musicFolder,
              relativePath: '',
              locationType: 'defaultMusicFolder',
              pathComponents: ['Music'],
            },
          ],
        },
      ],
    ])
  }),
  openTo.phones.post(
    '/pages/folderdetails',
    pageRequest.extend({ contentLocation: place, textFilter: z.string().nullish() }),
    ({ home, body }) => {
      const { library } = home
      const path = body.contentLocation.relativePath
      const { folders } = contentOf(library, path)
      const files = filesIn(library, path, body.textFilter)
      const words = body.textFilter?.toLowerCase() ?? ''
      const shown = folders.filter(({ name }) => name.toLowerCase().includes(words))
      const count = files.length + folders.reduce((sum, { tracks }) => sum + tracks, 0)
      // The sorted sections hold only track ids, each the same filtered files in another order;
      // `tracksExtraInfo` has the file details by those ids.
      return pageAnswer(library, 'folderdetails', [
        ['info', { currentFolder: folderItem(home, body.profileId, path, count, files[0]?.album) }],
        [
          'folders',
          {
            folders: shown.map(({ name, tracks, album }) =>
              folderItem(home, body.profileId, path ? `${path}/${name}` : name, tracks, album),
            ),
          },
        ],
        ...Object.keys(keys).map(
          (sort): Section => [
            `tracks.sorted.${sort}`,
            { primarySort: orderedFiles(files, sort).map(({ track }) => track.id) },
          ],
        ),
        [
          'other',
          {
            folders: otherFiles(path, contentOf(library, path).files).filter(({ pathName }) =>
              pathName.includes(words),
            ),
          },
        ],
        [
          'tracksExtraInfo',
          Object.fromEntries(
            files.map(({ album, track }) => [
              track.id,
              {
                fileName: fileOf(album, track),
                fileSize: sizeOf(track),
                format: album.format ?? 'Flac',
                sampleRate: sampleRateOf(album, 'original'),
                bitDepth: 16,
                channels: 2,
                loudnessRange: 7,
              },
            ]),
          ),
        ],
      ])
    },
  ),
  openTo.phones.post('/folder/tracks', folderTracks, ({ home: { library }, body }) => {
    const { contentLocation, textFilter, sortBy, order, shuffle, limit } = body
    // The steps build on each other: gather, sort, reverse, shuffle. The limit comes last, so it
    // cuts the final order and not the order of gathering.
    let files = filesBelow(library, contentLocation.relativePath, textFilter)
    // Without `sortBy` the files stay folder by folder; with it they mix across all folders.
    if (sortBy) files = orderedFiles(files, sortBy)
    if (order === 'descending' || order === 'desc') files = files.toReversed()
    if (shuffle) {
      const chance = new Seeded(contentLocation.relativePath)
      // Each file draws its number once before the sort, since a comparison that drew anew would
      // contradict itself.
      const placed = files.map(file => ({ file, order: chance.next() }))
      files = placed.sort((one, other) => one.order - other.order).map(({ file }) => file)
    }
    return tracksAnswer(
      library,
      files.slice(0, limit).map(({ track }) => track),
    )
  }),
  openTo.phones.get('/contentlocation/album/:id', ({ home: { library }, params: { id = '' } }) =>
    locationOf(library.albums.get(id)),
  ),
  openTo.phones.get('/contentlocation/track/:id', ({ home: { library }, params: { id = '' } }) =>
    locationOf(library.albums.get(library.tracks.get(id)?.albumId ?? '')),
  ),
  openTo.phones.get('/files/:location/:key', ({ params: { location, key } }) => {
    // The music folder is the one location accepted here; the key is repeated in the text of the
    // answer.
    if (location !== musicFolder) throw missing('such location')
    return bytes('application/octet-stream', `The file ${key} of the music folder.\n`)
  }),
]

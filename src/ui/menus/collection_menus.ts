import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

// The menus of playlists and tags, which are still empty: they don't open.

interface Options {
  /** The tag whose page the row stands on. */
  withinTag?: Tag | undefined
}

export const PlaylistMenu = {
  show(_context: ViewContext, _playlist: Playlist, _options: Options = {}): void {},
}

export const TagMenu = {
  show(_context: ViewContext, _tag: Tag, _options: Options = {}): void {},
}

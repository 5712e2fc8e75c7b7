import { menuOf } from './object_menus.ts'

export const PlaylistMenu = menuOf('playlist')
/** Of a playlist that the maker's editors have written. */
export const TarnEditorialPlaylistMenu = menuOf('tarnEditorialPlaylist')
export const TagMenu = menuOf('tag')

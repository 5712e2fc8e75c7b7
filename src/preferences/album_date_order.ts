/** Which date of an album sorts it and is shown first. Preferences store the position. */
export const albumDateOrders = ['originalReleaseDate', 'releaseDate'] as const
export type OrderAlbumsByDate = (typeof albumDateOrders)[number]

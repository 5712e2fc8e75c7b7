/*
 * Gives each kind of reference its icon, many of them sharing the one for websites, and derives
 * the type of valid kinds from the table's keys, so that the two can't drift apart.
 */
import type { IconName } from '#toolkit/text/icon_names.ts'

const website = 'website'

/** Where else on the web an artist can be found. */
const icons = {
  website,
  wikipedia: 'wikipedia',
  instagram: 'instagram',
  facebook: 'facebook',
  twitter: 'twitter',
  youTube: website,
  discogs: website,
  bbcMusic: website,
  officialWebSite: website,
  allMusic: website,
  imdb: website,
  myspace: website,
  qobuz: website,
} as const satisfies Record<string, IconName>

export type InternetReferenceType = keyof typeof icons

export const IconographyUtility = {
  iconDataForInternetReferenceType: (type: InternetReferenceType): IconName => icons[type],
}

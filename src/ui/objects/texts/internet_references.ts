import type { IconCode } from '#toolkit/text/icon_names.ts'

const website = 61850

/** Where else on the web an artist can be found. */
const icons = {
  website,
  wikipedia: 61852,
  instagram: 61759,
  facebook: 61745,
  twitter: 61853,
  youTube: website,
  discogs: website,
  bbcMusic: website,
  officialWebSite: website,
  allMusic: website,
  imdb: website,
  myspace: website,
  qobuz: website,
} as const satisfies Record<string, IconCode>

export type InternetReferenceType = keyof typeof icons

export const IconographyUtility = {
  iconDataForInternetReferenceType: (type: InternetReferenceType): IconCode => icons[type],
}

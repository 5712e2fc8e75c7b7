/*
 * Renders the credit for a text. The source picks a localized sentence in which the article's
 * title and the licence are wrapped in tokens, and the styler looks up each token to make that
 * stretch a link or plain text. A source that isn't listed has no sentence, and then nothing is
 * rendered.
 */
import { clock } from '#common/clock.ts'
import { textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  type InteractiveTokenStyle,
  TokenizedStringStyler,
} from '#src/design_system/controls/texts/tokenized_string_styler.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { LocalizedTextBlob } from '#src/records/text_records.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'

const articleToken = '<!!!sourceUrl!!!>'
const licenceToken = '<!!!license!!!>'
const textThemeId = textThemeIds.body('bodyText2')

/**
 * Takes a function, so that the address is read at the tap and not while rendering.
 */
const link = (addressOf: () => string): InteractiveTokenStyle => ({
  textThemeId,
  linkThemeId: styleIds.textLink.primary,
  onTap: () => openWebPage(addressOf()),
})

/** None for a source that asks for nothing. */
function attributionOf(s: S, { source, author }: LocalizedTextBlob, title: string): string | undefined {
  // In lower case `Rovi-albums` and `rovi-albums` are the same source.
  switch (source.toLowerCase()) {
    case 'wikipedia':
      return s.wikipediaArticleReleasedUnder(
        `${articleToken}${title}${articleToken}`,
        `${licenceToken}${s.creativeCommonsAttributionShareAlike}${licenceToken}`,
      )
    case 'rovi-albums':
    case 'rovi-artists':
    case 'rovi-compositions': {
      const copyright = s.tivoCorporationCopyrightYearX(new Date(clock.now()).getFullYear())
      return author ? `${author}\n${copyright}` : copyright
    }
    default:
      return undefined
  }
}

export interface LocalizedBlobAttributionProps {
  blob: LocalizedTextBlob
  /** Of what the text describes, for an article without a title. */
  fallbackSourceTitle: string
}

/** Who wrote a text, and under which licence. */
export function LocalizedBlobAttribution({ blob, fallbackSourceTitle }: LocalizedBlobAttributionProps) {
  // The fallback replaces only an undefined title. An empty one stays empty, and the article then
  // gets the plain style instead of a link.
  const { sourceUrl, sourceTitle: title = fallbackSourceTitle } = blob
  // `useS` is a hook, so it has to be called before the early return.
  const text = attributionOf(useS(), blob, title)
  if (text === undefined) return null
  const plain = { textThemeId, colorId: colorIds.title }
  return (
    <TokenizedStringStyler
      automationId="localized_blob_attribution"
      alignment="start"
      text={text}
      styleLookup={
        new Map([
          [articleToken, title && sourceUrl ? link(() => sourceUrl) : plain],
          [licenceToken, link(webLinks.articleLicence)],
        ])
      }
      defaultTokenStyle={plain}
    />
  )
}

/*
 * Checks how texts about music are split into blocks, shown and credited. The first test looks at
 * the list of blocks alone; the others mount controls and let the virtual clock settle before they
 * read the screen. The last one goes from a review through one of its links and the language menu
 * to a Wikipedia text.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { textOf } from '#src/library/display/markdown.ts'
import { appUiConfigurationKey, uiConfigurationFor } from '#src/ui/layout/app_ui_configuration.ts'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { LocalizedBlobAttribution } from './localized_blob_attribution.tsx'
import { MultiLanguageBlob } from './multi_language_blob.tsx'
import { blocksOfArticle, WikipediaBlob } from './wikipedia_blob.tsx'

test('pictures of an article stand at the end of their section', () => {
  // The first paragraph has no text and doesn't end the section, so it gives no block and `a` and
  // `b` wait. `First.` stands before a heading and takes both. `c` waits past its own paragraph
  // for the quote, which is the last block.
  const article = '![](a) ![](b)\n\nFirst.\n\n## Next\n\nMore ![](c) text.\n\n> Quote'
  const blocks = blocksOfArticle(article)
  // The two spaces in `More  text.` are those on either side of the picture, which adds nothing to
  // the text.
  expect(blocks.map(({ node, images }) => [textOf(node), images.map(image => image.destination)])).toEqual([
    ['First.', ['a', 'b']],
    ['Next', []],
    ['More  text.', []],
    ['Quote', ['c']],
  ])
})

test('on a wide screen a caption waits for its picture, and stands alone where there is none', async () => {
  const { screen } = mountControl(
    <Inherited of={appUiConfigurationKey} value={uiConfigurationFor({ width: 1200, height: 800 })}>
      <WikipediaBlob text="![Ada](gone) ![Bo](https://pictures/bo)" centredImageSets />
    </Inherited>,
  )
  await settle()
  // `gone` isn't a web address, so its caption has no picture to wait for. The other one has such
  // an address, and its caption stays away until a size is reported.
  expect(screen.text).toBe('Ada')
})

test('one of several texts is shown, with what its source asks for', async () => {
  const of = (source: string, language: string, text: string) => ({
    ...{ source, language, text },
    ...{ author: 'Desk', sourceUrl: undefined, sourceTitle: undefined },
  })
  // The capital in `Rovi-albums` checks that the source is compared in lower case, both for the
  // kind of text and for the credit.
  const blobs = [of('Rovi-albums', 'en', 'See [[47:1:a|Blue]].'), of('wikipedia', 'xx', '*Blue* it is.')]
  const { screen, navigator } = mountOnNavigator(
    <MainThemeProvider data={new DarkThemeData()}>
      <TarnTheme type="dark">
        <Localizations locale={new Locale('en')}>
          <MultiLanguageBlob
            blobs={blobs}
            reviewSources={['rovi-albums']}
            attributionBuilder={blob => <LocalizedBlobAttribution blob={blob} fallbackSourceTitle="Blue" />}
          />
        </Localizations>
      </TarnTheme>
    </MainThemeProvider>,
  )
  await settle()
  expect(screen.text).toContain('TiVo album reviews')
  // The `s` flag lets the dot match line breaks, as the credit stands below the review. The year
  // is any four digits, because it comes from the clock.
  expect(screen.text).toMatch(/See Blue\..*Desk\n© \d{4} TiVo Corporation/su)
  const opened: unknown[] = []
  // Records name and data as two entries of one list instead of opening a page.
  navigator.pushNamed = async (name, data) => void opened.push(name, data)
  await screen.tap('Blue')
  expect(opened).toMatchObject(['/albumDetails', { itemId: '47:1:a' }])
  await screen.tap('content_language')
  // Nobody has told the phone of this edition.
  await screen.tap('wikipedia:xx')
  await settle()
  expect(screen.text).toContain('Blue it is.')
  expect(screen.text).toContain('Wikipedia article Blue, released under CC BY-SA 3.0')
})

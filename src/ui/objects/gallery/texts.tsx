/*
 * Shows the widgets for longer texts about music on one gallery page: descriptions in several
 * languages with their sources, notes in Markdown, a shortened review and links to other sites.
 * All the content is fixed sample data, and no core is involved.
 */
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section } from '#src/design_system/gallery/section.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { InternetReferenceSection } from '../texts/internet_reference_section.tsx'
import { LocalizedBlobAttribution } from '../texts/localized_blob_attribution.tsx'
import { MarkdownRenderer } from '../texts/markdown_renderer.tsx'
import { MultiLanguageBlob } from '../texts/multi_language_blob.tsx'
import { ReviewExcerpt } from '../texts/review_widget.tsx'

/**
 * Spread first in each blob, so that all have the same three keys and a blob's own values replace
 * the undefined ones. The first ends up with an author but no source address or title.
 */
const none = { author: undefined, sourceUrl: undefined, sourceTitle: undefined }
/**
 * The samples differ in markup as well as language. The first writes links as `[[id|text]]`, the
 * second as Markdown with headings, a list, and both single and double line breaks; the third is
 * plain German.
 */
const blobs = [
  {
    ...none,
    language: 'en',
    source: 'rovi-albums',
    text: 'Recorded in an old mill, [[47:1:mill|Letters to the Lighthouse]] is the quietest record of [[49:1:marrow|Tilda Marrow]], who sings as if somebody slept in the next room.',
    author: 'The Tarn Desk',
  },
  {
    ...none,
    language: 'en',
    source: 'wikipedia',
    sourceUrl: 'https://encyclopedia.example/lighthouse',
    sourceTitle: 'Letters to the Lighthouse',
    text: '**Letters to the Lighthouse** is the third album by [Tilda Marrow](49:1:marrow).\n\n## Background\n\nMarrow wrote most of the songs in one winter.\nThe mill had no heating.\n\n### Recording\n\nIt took two days in May.\n\n- Tilda Marrow, voice\n- Oskar Fenn, cello',
  },
  { ...none, language: 'de', source: 'wikipedia', text: 'Ihr drittes Album entstand in einer alten Mühle.' },
]

/**
 * The name in `reviewSources` has to match the `source` of the first blob exactly. Only the second
 * blob has a `sourceTitle`, so the fallback title is there for the other two.
 */
const Texts = () => (
  <View style={{ gap: 24 }}>
    <MultiLanguageBlob
      blobs={blobs}
      reviewSources={['rovi-albums']}
      attributionBuilder={blob => (
        <LocalizedBlobAttribution blob={blob} fallbackSourceTitle="Letters to the Lighthouse" />
      )}
    />
    <Section title="Notes of a show">
      <MarkdownRenderer
        markdown={
          '### Second night\n\nWith **Oskar Fenn** and a [guest](49:1:guest).\n\n- One long set\n- No support'
        }
      />
    </Section>
    <Section title="The first lines">
      <ReviewExcerpt maxLines={2}>
        Recorded in an old mill, this is the quietest record of hers, who sings as if somebody slept in the
        next room and had to get up early, in a house with thin walls.
      </ReviewExcerpt>
    </Section>
    <InternetReferenceSection
      references={['Facebook', 'Myspace', 'OfficialWebsite', 'Twitter'].map(type => ({
        type,
        url: `https://example.com/${type}`,
      }))}
    />
  </View>
)

/** What servers write about music. */
export const textPages: GalleryPage[] = routedPages('texts about music', Texts)

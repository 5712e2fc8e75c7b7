/*
 * Renders an article as a column of text blocks, with the pictures of each section gathered at its
 * end. Parsing is memoised by the text and yields blocks, whose nodes are turned into styled runs
 * at each render. Every picture is a component with its own state, because its size is known only
 * after loading and then decides its proportions and, at natural size, its width and when the
 * caption appears.
 */
import { Fragment, useMemo, useState } from 'react'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import {
  MultiRunStyledText,
  type StyleRunSpec,
} from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { childrenOf, type MarkdownNode, parseMarkdown, textOf } from '#src/library/display/markdown.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { servedImages } from '#src/ui/pictures/served_images.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Image, View } from '#toolkit/views/basic.ts'
import { headingThemeIds, linkRun, markdownLineHeight } from './markdown_renderer.tsx'

/** A block of an article, with the pictures of its section where it is the last of that. */
export interface WikipediaBlock {
  readonly node: MarkdownNode
  readonly images: readonly MarkdownNode[]
}

/**
 * Finds pictures at any depth below the node, in reading order. It tests only what is below, not
 * the node itself, and doesn't look inside a picture, whose children are its caption.
 */
const imagesIn = (node: MarkdownNode): MarkdownNode[] =>
  childrenOf(node).flatMap(child => (child.type === 'image' ? [child] : imagesIn(child)))

/** Pictures stand together at the end of their section, not where the article has them. */
export function blocksOfArticle(text: string): WikipediaBlock[] {
  const blocks: WikipediaBlock[] = []
  let waiting: MarkdownNode[] = []
  for (const node of parseMarkdown(text)) {
    waiting.push(...imagesIn(node))
    // A section ends before the next heading or with the article. A heading directly followed by
    // another heading is therefore a section of its own.
    const endsSection = !node.next || node.next.type === 'heading'
    // A block without text is dropped, but its pictures are already waiting for a later one. It is
    // kept only where it ends the section and pictures wait, since no later block of the section
    // could carry them.
    if (textOf(node).trim() === '' && !(endsSection && waiting.length > 0)) continue
    blocks.push({ node, images: endsSection ? waiting : [] })
    // Has to be a new array: the block just pushed holds the old one, and emptying that would take
    // its pictures away.
    if (endsSection) waiting = []
  }
  return blocks
}

const body = textThemeIds.body('bodyText1')

/**
 * Only links directly in paragraphs, or standing as blocks themselves, can be tapped. Headings,
 * list items and other nodes are flattened to their text.
 */
function runsOf(context: ViewContext, node: MarkdownNode): StyleRunSpec[] {
  if (node.type === 'link') return [linkRun(context, node)]
  if (node.type === 'paragraph') return childrenOf(node).flatMap(child => runsOf(context, child))
  // Each item but the last ends with a line break, so `a` and `b` give `• a` with a break and then
  // `• b`.
  if (node.type === 'list')
    return childrenOf(node).map(item => ({
      text: `• ${textOf(item)}${item.next ? '\n' : ''}`,
      textThemeId: body,
    }))
  // Anything but a heading makes the left side false and gets the body theme. So does a heading of
  // level 1, whose entry is undefined.
  const textThemeId = (node.type === 'heading' && headingThemeIds[node.level]) || body
  const lineHeightScaleFactor = node.type === 'text' ? markdownLineHeight : undefined
  return [{ text: textOf(node), textThemeId, lineHeightScaleFactor }]
}

export interface WikipediaBlobProps {
  /** Markdown whose links are ids of albums, artists and compositions. */
  text: string
  /** On wide screens pictures have their own size, instead of the width that there is. */
  centredImageSets?: boolean
}

/** An article. */
export function WikipediaBlob({ text, centredImageSets = false }: WikipediaBlobProps) {
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  const blocks = useMemo(() => blocksOfArticle(text), [text])
  // Both are needed: on a narrow screen pictures take the full width even if centred sets are
  // asked for.
  const isNatural = centredImageSets && isWideScreen
  // The text is the key of the view, so another article is a new child and its pictures start
  // without the sizes of the former ones.
  return (
    <AnimatedContentSwapper alignment="fill">
      <View key={text} ref={context.ref}>
        {blocks.map(({ node, images }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: another text is another view
          <Fragment key={place}>
            {textOf(node).trim() !== '' && (
              <MultiRunStyledText alignment="start" styleRunSpecs={runsOf(context, node)} />
            )}
            {images.length > 0 && (
              <View style={{ gap: 16, paddingVertical: 24, paddingHorizontal: isNatural ? 0 : 32 }}>
                {images.map((image, place) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: as above
                  <WikipediaBlobEmbeddedImage key={place} image={image} naturalSizeCentred={isNatural} />
                ))}
              </View>
            )}
            {node.next && <View style={{ height: node.type === 'heading' ? 20 : 40 }} />}
          </Fragment>
        ))}
      </View>
    </AnimatedContentSwapper>
  )
}

/** A picture with its caption, which is never wider. */
function WikipediaBlobEmbeddedImage({
  image,
  naturalSizeCentred,
}: {
  image: MarkdownNode
  naturalSizeCentred: boolean
}) {
  // Undefined until the picture has loaded. A size of 600 by 400 then gives a proportion of 1.5
  // and, at natural size, a width of 600, limited by the room there is.
  const [size, setSize] = useState<{ width: number; height: number }>()
  const backgroundColor = useThemeColor(colorIds.white)
  const address = image.destination ?? ''
  const caption = childrenOf(image).map(textOf).join('')
  // Only an `http` or `https` address, in upper or lower case, gets a picture; with any other the
  // caption stands alone.
  const hasPicture = /^https?:/iu.test(address)
  // At natural size the caption waits for the picture's size, as the box has no width of its own
  // before that to hold it. At full width, or without a picture, there is nothing to wait for.
  return (
    <View
      style={[
        { width: naturalSizeCentred ? size?.width : '100%', maxWidth: '100%', alignSelf: 'center' },
        { gap: naturalSizeCentred ? 8 : 4 },
      ]}
    >
      {hasPicture && (
        <Image
          source={servedImages.sourceOf({ url: address, key: undefined })}
          resizeMode="contain"
          accessibilityLabel={caption}
          onLoad={setSize}
          style={{ width: '100%', aspectRatio: size && size.width / size.height, backgroundColor }}
        />
      )}
      {caption !== '' && (!naturalSizeCentred || !hasPicture || size) && (
        <BodyText
          bodyTextType={naturalSizeCentred ? 'bodyText2' : 'bodyText3'}
          alignment={naturalSizeCentred ? 'center' : 'start'}
        >
          {caption}
        </BodyText>
      )}
    </View>
  )
}

/*
 * Turns a short Markdown text into one flat list of styled runs, which a single text control lays
 * out. Each top-level block is walked recursively, so links and bold words in a paragraph or
 * bullet keep their look, while other nodes become plain text. Where parsing yields no runs, the
 * string itself is shown. The link run, the heading themes and the line height are exported,
 * because the article view builds its runs with them too.
 */
import {
  MultiRunStyledText,
  type StringTextThemeIdPair,
  type StyleRunSpec,
} from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { childrenOf, type MarkdownNode, parseMarkdown, textOf } from '#src/library/display/markdown.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

export const markdownLineHeight = 1.35
const body = textThemeIds.body('bodyText1')
const bold = textThemeIds.body('bodyText1', true)

/** By level; the first is like any text. */
export const headingThemeIds: readonly (string | undefined)[] = [
  undefined,
  undefined,
  textThemeIds.serifHeading('heading4'),
  bold,
  textThemeIds.body('bodyText2', true),
  textThemeIds.body('bodyText2', true),
  textThemeIds.body('bodyText3', true),
]

/** Leads to the page of the album, artist or composition whose id is its address. */
export function linkRun(context: ViewContext, link: MarkdownNode): StyleRunSpec {
  // `void` drops the result, so the tap doesn't wait for the navigation.
  const onTap = () => void Navigate.pageForObjectType(context, link.destination ?? '')
  const look = { textThemeId: body, linkThemeId: styleIds.textLink.primary }
  return { ...look, text: textOf(link), lineHeightScaleFactor: markdownLineHeight, onTap }
}

function runsOf(context: ViewContext, node: MarkdownNode): StyleRunSpec[] {
  // Keeps the looks of the children, each as its own runs. `text` below flattens the node instead,
  // with whatever styles and links are inside it.
  const inner = () => childrenOf(node).flatMap(child => runsOf(context, child))
  const text = (textThemeId: string = body): StringTextThemeIdPair[] => [
    { text: textOf(node), textThemeId, lineHeightScaleFactor: markdownLineHeight },
  ]
  switch (node.type) {
    case 'heading':
      // The level is the index: 3 gives the bold body theme. Level 1 has an undefined entry, so
      // the default of the parameter applies and the heading looks like body text.
      return text(headingThemeIds[node.level])
    case 'link':
      return [linkRun(context, node)]
    case 'paragraph':
      return inner()
    case 'list':
      // A bullet list goes through its items, each of which adds its own bullet; another kind of
      // list becomes one run of its text.
      return node.listType === 'bullet' ? inner() : text()
    case 'item':
      return [{ text: '\t• ', textThemeId: body }, ...inner(), { text: '\n\n', textThemeId: body }]
    case 'strong':
      return text(bold)
    default:
      return text()
  }
}

export interface MarkdownRendererProps {
  markdown: string
  maxLines?: number
}

/** A short text such as the notes of a show. */
export function MarkdownRenderer({ markdown, maxLines }: MarkdownRendererProps) {
  const context = useViewContext()
  const runs = parseMarkdown(markdown).flatMap((block, place) => [
    // Items of a list end with an empty line already.
    ...(place > 0 && block.prev?.type !== 'list' ? [{ text: '\n\n', textThemeId: body }] : []),
    ...runsOf(context, block),
  ])
  // Text is shortened with an ellipsis only where there is a limit of lines. The control for runs
  // gets undefined in place of `clip`, while the plain one gets the word.
  const overflowType = maxLines === undefined ? 'clip' : 'ellipsis'
  return (
    <View ref={context.ref} style={{ alignItems: 'flex-start' }}>
      {runs.length > 0 ? (
        <MultiRunStyledText
          key={markdown}
          alignment="start"
          maxTextLines={maxLines}
          overflowType={overflowType === 'clip' ? undefined : overflowType}
          styleRunSpecs={runs}
        />
      ) : (
        <BodyText bodyTextType="bodyText2" maxTextLines={maxLines} overflowType={overflowType}>
          {markdown}
        </BodyText>
      )}
    </View>
  )
}

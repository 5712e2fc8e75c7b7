import { type Node, Parser } from 'commonmark'

export type MarkdownNode = Node

export function childrenOf(node: MarkdownNode): MarkdownNode[] {
  const children: MarkdownNode[] = []
  for (let child = node.firstChild; child; child = child.next) children.push(child)
  return children
}

/** Its blocks: headings, paragraphs, lists. */
export function parseMarkdown(text: string): MarkdownNode[] {
  return childrenOf(new Parser().parse(text))
}

const blocks = new Set<MarkdownNode['type']>([
  'paragraph',
  'heading',
  'list',
  'item',
  'block_quote',
  'code_block',
])

/** What can be read of it. Lines stay lines, and each block within begins one. */
export function textOf(node: MarkdownNode): string {
  switch (node.type) {
    case 'softbreak':
    case 'linebreak':
      return '\n'
    case 'text':
    case 'code':
    case 'code_block':
      return node.literal ?? ''
    case 'image':
      return ''
    default: {
      const children = childrenOf(node)
      return children.map(textOf).join(children.some(({ type }) => blocks.has(type)) ? '\n' : '')
    }
  }
}

import type { WireProps } from '../../protocol.ts'
import { defineElement, type ScreenNode } from '../nodes.ts'
import { pageCommands } from '../screen.ts'

pageCommands.countPictures = () => {
  const pictures = [...document.images]
  const loading = pictures.filter(({ complete }) => !complete).length
  return { loading, shown: pictures.length - loading }
}

const fits: Record<string, string> = { stretch: 'fill', center: 'none' }

defineElement('image', {
  tag: 'img',
  create(node) {
    const image = node.dom as HTMLImageElement
    image.draggable = false
    image.alt = ''
    image.onload = () => {
      delete image.dataset.failed
      node.emit('onLoad', { width: image.naturalWidth, height: image.naturalHeight })
    }
    image.onerror = () => void fail(node)
  },
  update(node, changed) {
    const image = node.dom as HTMLImageElement
    const { source, accessibilityLabel, resizeMode = 'cover' } = node.props as Record<string, string>
    if ('resizeMode' in changed) image.style.objectFit = fits[resizeMode!] ?? resizeMode!
    if ('accessibilityLabel' in changed) image.alt = accessibilityLabel ?? ''
    if ('source' in changed) {
      if (node.props.onProgress) void load(node, source!)
      else image.src = source!
    }
    tint(node, changed)
  },
  removed: ({ dom }) => URL.revokeObjectURL((dom as HTMLImageElement).src),
})

/** The browser tells no progress of pictures, so the page fetches this one by itself. */
async function load(node: ScreenNode, source: string): Promise<void> {
  const image = node.dom as HTMLImageElement
  const isWanted = () => node.props.source === source
  try {
    const response = await fetch(source)
    const total = Number(response.headers.get('Content-Length')) || undefined
    const chunks: Uint8Array<ArrayBuffer>[] = []
    let loaded = 0
    for (const reader = response.body!.getReader(); ; ) {
      const { value } = await reader.read()
      if (!isWanted()) return void reader.cancel()
      if (!value) break
      chunks.push(value)
      loaded += value.length
      node.emitLive('onProgress', { loaded, total })
    }
    URL.revokeObjectURL(image.src)
    image.src = URL.createObjectURL(new Blob(chunks, { type: response.headers.get('Content-Type') ?? '' }))
  } catch {
    if (isWanted()) await fail(node)
  }
}

async function fail(node: ScreenNode): Promise<void> {
  node.dom.dataset.failed = ''
  if (!node.props.onError) return
  const source = node.props.source as string
  const response = await fetch(source).catch(() => undefined)
  const reason = !response || response.ok ? '' : (await response.text().catch(() => '')).slice(0, 500)
  if (node.props.source === source) node.emit('onError', { status: response?.status ?? 0, reason })
}

/** The picture itself moves out of its box, which is then filled with the colour where the picture would be. */
function tint({ dom, props }: ScreenNode, changed: WireProps): void {
  const { tintColor, source, resizeMode = 'cover' } = props as Record<string, string>
  if (!('tintColor' in changed) && !(tintColor && ('source' in changed || 'resizeMode' in changed))) return
  const sizes: Record<string, string> = { stretch: '100% 100%', center: 'auto', 'scale-down': 'contain' }
  Object.assign(dom.style, {
    objectPosition: tintColor ? '-99999px 0' : '',
    backgroundColor: tintColor ?? '',
    mask: tintColor
      ? `url("${CSS.escape(source!)}") center / ${sizes[resizeMode!] ?? resizeMode} no-repeat`
      : '',
  })
}

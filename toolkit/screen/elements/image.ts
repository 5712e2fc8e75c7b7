import { NewestEntries } from '#common/newest_entries.ts'
import type { WireProps } from '../../protocol.ts'
import { afterCommit, defineElement, type ScreenNode } from '../nodes.ts'
import { pageCommands } from '../screen.ts'

pageCommands.countPictures = () => {
  const pictures = [...document.images]
  const loading = pictures.filter(({ complete, src }) => !complete || !src).length
  return { loading, shown: pictures.length - loading }
}

/** The phone relays few pictures at a time, since sound and all else come the same way. */
const mostAtOnce = 4
/** After so many milliseconds one that others wait for has to wait again itself. The phone fetches it all the same. */
const patience = 2000
const loading = new Map<ScreenNode, ReturnType<typeof setInterval>>()
/** Those of one commit together, the newest last: what a person has scrolled to comes before what was passed. */
const waiting: Set<ScreenNode>[] = []
let newest: Set<ScreenNode> | undefined

/** The sources of what has been shown lately. The browser still has it, so it waits for nobody. */
const atHand = new NewestEntries<string, true>(500)

function loadInTurn(node: ScreenNode): void {
  if (!newest) {
    newest = new Set()
    waiting.push(newest)
    afterCommit(() => {
      newest = undefined
      loadNext()
    })
  }
  newest.add(node)
}

function loadNext(): void {
  while (loading.size < mostAtOnce && waiting.length > 0) {
    const [node] = waiting.at(-1)!
    if (!node) {
      waiting.pop()
      continue
    }
    waiting.at(-1)!.delete(node)
    const image = node.dom as HTMLImageElement
    // In the place of another one, it is shown when it has been decoded and not before.
    image.decoding = image.src ? 'sync' : 'async'
    image.src = node.props.source as string
    if (!image.complete)
      loading.set(
        node,
        setInterval(() => postpone(node), patience),
      )
  }
}

function postpone(node: ScreenNode): void {
  if (waiting.every(({ size }) => size === 0)) return
  ;(node.dom as HTMLImageElement).removeAttribute('src')
  leaveTurn(node)
  waiting.unshift(new Set([node]))
  loadNext()
}

/** It has got another source: what becomes of the one before doesn't matter any more. */
const isWaiting = (node: ScreenNode) => waiting.some(batch => batch.has(node))

function leaveTurn(node: ScreenNode): void {
  for (const batch of waiting) batch.delete(node)
  clearInterval(loading.get(node))
  if (loading.delete(node)) loadNext()
}

const fits: Record<string, string> = { stretch: 'fill', center: 'none' }

defineElement('image', {
  tag: 'img',
  create(node) {
    const image = node.dom as HTMLImageElement
    image.draggable = false
    image.alt = ''
    image.onload = () => {
      if (isWaiting(node)) return
      leaveTurn(node)
      delete image.dataset.failed
      atHand.set(node.props.source as string, true)
      node.emit('onLoad', { width: image.naturalWidth, height: image.naturalHeight })
    }
    image.onerror = () => {
      if (isWaiting(node)) return
      leaveTurn(node)
      void fail(node)
    }
  },
  update(node, changed) {
    const image = node.dom as HTMLImageElement
    const { source, accessibilityLabel, resizeMode = 'cover' } = node.props as Record<string, string>
    if ('resizeMode' in changed) image.style.objectFit = fits[resizeMode!] ?? resizeMode!
    if ('accessibilityLabel' in changed) image.alt = accessibilityLabel ?? ''
    if ('source' in changed) {
      leaveTurn(node)
      if (node.props.onProgress) void load(node, source!)
      else if (source!.startsWith('assets/')) image.src = source!
      else if (atHand.has(source!)) {
        image.decoding = 'sync'
        image.src = source!
      } else loadInTurn(node)
    }
    tint(node, changed)
  },
  removed(node) {
    const image = node.dom as HTMLImageElement
    URL.revokeObjectURL(image.src)
    // Nobody waits for it any more.
    if (loading.has(node)) image.removeAttribute('src')
    leaveTurn(node)
  },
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

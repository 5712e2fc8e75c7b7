/*
 * Shows the application's SVG files and Lottie animations within elements. Both get their text
 * from assetText(), which shares one request for each source, and then compare the source again,
 * because the element may have been given another one during the wait. An SVG replaces what the
 * element held, while an animation's player is kept for play() and destroyed on removal.
 */
import type { AnimationItem, LottiePlayer } from 'lottie-web'
import player from 'lottie-web/build/player/lottie_light.js'
import { defineElement, type ScreenNode } from '../nodes.ts'

// The package's types for this smaller build are those of a module, which it isn't.
const lottie = player as unknown as LottiePlayer

const files = new Map<string, Promise<string>>()

/** What becomes part of the page is the application's own. */
function assetText(source: string): Promise<string> {
  if (!source.startsWith('assets/') || source.includes('..')) throw new Error(`${source} is no asset`)
  let text = files.get(source)
  if (!text) {
    text = fetch(source).then(response => {
      if (response.ok) return response.text()
      throw new Error(`${source} isn't there`)
    })
    // A failed request is forgotten, so that the next element to ask tries again. Whoever awaits
    // this one still gets the error.
    text.catch(() => files.delete(source))
    files.set(source, text)
  }
  return text
}

/**
 * Any other mode falls back to "xMidYMid meet", which shows the whole picture.
 */
const ratios: Record<string, string> = { cover: 'xMidYMid slice', stretch: 'none' }

defineElement('svg', {
  tag: 'div',
  update(node, changed) {
    if ('source' in changed || 'resizeMode' in changed) void showSvg(node)
  },
})

async function showSvg({ dom, props }: ScreenNode): Promise<void> {
  const source = props.source as string
  const text = await assetText(source)
  if (props.source !== source) return
  const svg = new DOMParser().parseFromString(text, 'image/svg+xml').documentElement
  svg.setAttribute('preserveAspectRatio', ratios[props.resizeMode as string] ?? 'xMidYMid meet')
  svg.ariaHidden = 'true'
  dom.replaceChildren(svg)
}

const players = new WeakMap<ScreenNode, AnimationItem>()

defineElement('vector_animation', {
  tag: 'div',
  update(node, changed) {
    if ('isTinted' in changed) node.dom.toggleAttribute('data-tinted', node.props.isTinted === true)
    if ('source' in changed) void startPlayer(node)
    else if ('isPlaying' in changed) play(node)
  },
  removed: node => players.get(node)?.destroy(),
})

async function startPlayer(node: ScreenNode): Promise<void> {
  const source = node.props.source as string
  const text = await assetText(source)
  if (node.props.source !== source) return
  players.get(node)?.destroy()
  // For an element removed during the wait, removed() has already run, and nothing would destroy a
  // player made now.
  if (!node.dom.isConnected) return
  const player = lottie.loadAnimation({
    container: node.dom,
    renderer: 'svg',
    loop: true,
    autoplay: false,
    animationData: JSON.parse(text),
  })
  players.set(node, player)
  play(node)
}

/**
 * Before the file has loaded there is no player and this does nothing; startPlayer() calls it
 * again at its end. Without `isPlaying` the animation runs, and a stopped one goes back to its
 * first frame.
 */
function play(node: ScreenNode): void {
  if (node.props.isPlaying === false) players.get(node)?.goToAndStop(0, true)
  else players.get(node)?.play()
}

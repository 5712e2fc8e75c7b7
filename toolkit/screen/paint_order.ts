/**
 * All that is painted at and below `root`, the lowest first, as CSS has it: within a stacking context what flows comes
 * before what is positioned, and that in the order of its z-index. `root` must begin such a context.
 */
export function paintOrder(root: Element): Element[] {
  const layers = [{ z: 0, elements: [] as Element[] }]
  const walk = (parent: Element, layer: Element[]) => {
    const parentDisplay = getComputedStyle(parent).display
    const lays = /flex|grid/.test(parentDisplay)
    for (const child of parent.children) {
      const style = getComputedStyle(child)
      if (style.display === 'none') continue
      const isPositioned = style.position !== 'static'
      const z = (isPositioned || lays) && style.zIndex !== 'auto' ? Number(style.zIndex) : undefined
      if (z !== undefined || beginsContext(style)) {
        layers.push({ z: z ?? 0, elements: paintOrder(child) })
        continue
      }
      const own = isPositioned ? [child] : layer
      if (isPositioned) layers.push({ z: 0, elements: own })
      else layer.push(child)
      if (style.contentVisibility !== 'hidden') walk(child, own)
    }
  }
  if (getComputedStyle(root).contentVisibility !== 'hidden') walk(root, layers[0]!.elements)
  const below = layers.filter(({ z }) => z < 0).sort((a, b) => a.z - b.z)
  const above = layers.filter(({ z }) => z >= 0).sort((a, b) => a.z - b.z)
  return [root, ...[...below, ...above].flatMap(({ elements }) => elements)]
}

function beginsContext(style: CSSStyleDeclaration): boolean {
  return (
    style.opacity !== '1' ||
    style.transform !== 'none' ||
    style.translate !== 'none' ||
    style.scale !== 'none' ||
    style.rotate !== 'none' ||
    style.filter !== 'none' ||
    style.clipPath !== 'none' ||
    style.maskImage !== 'none' ||
    style.isolation === 'isolate' ||
    style.mixBlendMode !== 'normal' ||
    style.backdropFilter !== 'none' ||
    style.position === 'fixed' ||
    style.position === 'sticky' ||
    /transform|opacity|filter/.test(style.willChange) ||
    style.contentVisibility === 'hidden'
  )
}

// The knob between the seats, and the arrow keys in its place.

const arrows: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** From what has the focus to another one. Without a focus, it begins at the page's first row. */
function move(next: (from: HTMLElement, all: readonly HTMLElement[]) => HTMLElement | undefined): void {
  const all = [...document.querySelectorAll<HTMLElement>('.unit button:not(:disabled)')]
  const from = all.find(element => element === document.activeElement)
  const to = from ? next(from, all) : (all.find(element => element.closest('.rows')) ?? all[0])
  document.body.toggleAttribute('data-knob', true)
  to?.focus({ preventScroll: true })
  to?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
}

const middleOf = (element: Element): readonly [x: number, y: number] => {
  const { left, top, width, height } = element.getBoundingClientRect()
  return [left + width / 2, top + height / 2]
}

/** The nearest one on that side; what lies across counts as farther away. */
const towards =
  ([toX, toY]: readonly [number, number]) =>
  (from: HTMLElement, all: readonly HTMLElement[]): HTMLElement | undefined => {
    const [x, y] = middleOf(from)
    const distances = all.flatMap(element => {
      const [otherX, otherY] = middleOf(element)
      const ahead = (otherX - x) * toX + (otherY - y) * toY
      const aside = Math.abs((otherX - x) * toY + (otherY - y) * toX)
      return ahead > 1 ? [{ element, distance: ahead + 2 * aside }] : []
    })
    return distances.sort((one, other) => one.distance - other.distance)[0]?.element
  }

/** It is turned by the mouse's wheel, and pressed. */
export function followKnob(knob: HTMLElement): void {
  knob.addEventListener('wheel', event => {
    event.preventDefault()
    move((from, all) => all.at((all.indexOf(from) + Math.sign(event.deltaY)) % all.length))
  })
  // The focus stays where the knob has put it.
  knob.addEventListener('pointerdown', event => event.preventDefault())
  knob.addEventListener('click', () => (document.activeElement as HTMLElement | null)?.click())
}

export function followKeys(goBack: () => void): void {
  addEventListener('keydown', event => {
    const direction = arrows[event.key]
    if (event.target instanceof HTMLInputElement) return
    if (direction) move(towards(direction))
    else if (event.key === 'Escape' || event.key === 'Backspace') goBack()
    else return
    event.preventDefault()
  })
  addEventListener('pointerdown', () => document.body.toggleAttribute('data-knob', false))
}

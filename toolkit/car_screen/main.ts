/*
 * Draws a car's screen in the browser and passes on what is done there. Each CarScreen given to
 * show is spread over parts that redraw only when their own data changes, while clicks, keys and
 * forms call act and leave the drawing to show. The last screen stays in `shown`, to compare pages
 * and notices with and to keep the time running. The markup must stand before the parts are made,
 * since each looks up its place at once.
 */
import type { CarScreen } from '#common/car.ts'
import { carCss } from './car.css.ts'
import { icon, make, part, words } from './elements.ts'
import { followKeys, followKnob } from './knob.ts'
import { act, followCar } from './phone.ts'
import { playerParts, queueParts, showTime } from './player.ts'
import { icons, pageParts } from './rows.ts'

document.head.append(make('style', {}, carCss))
document.getElementById('screen')!.innerHTML = `
  <div class="unit">
    <nav role="tablist"></nav>
    <div class="page"><header></header><div class="rows"></div></div>
    <aside><div class="player"></div><p class="silence" role="status"></p><div class="queue"></div></aside>
    <p class="waiting" role="status"></p>
    <output></output>
  </div>
  <div class="dash" role="region" aria-label="Dashboard" inert>
    <button role="switch" data-switch="plugIn">Plugged in</button>
    <button role="switch" data-switch="drive">Driving</button>
    <button role="switch" data-switch="choose">CarPlay</button>
    <form data-control="say"><input aria-label="Say something" placeholder="Say something" autocomplete="off"></form>
    <button class="knob" tabindex="-1" aria-label="Knob"></button>
  </div>`
const at = (selector: string) => document.querySelector<HTMLElement>(selector)!

let shown: CarScreen | undefined

/** Where each page was left. */
const places = new Map<number, number>()

const showTabs = part(at('nav'), ({ tabs, openTab }: Pick<CarScreen, 'tabs' | 'openTab'>) =>
  tabs.map(({ id, title, icon: name }) =>
    make(
      'button',
      { role: 'tab', 'aria-selected': `${id === openTab}`, 'data-id': id, click: () => act('openTab', id) },
      icon(name ? icons[name] : 'track'),
      title,
    ),
  ),
)
const showHeader = part(at('header'), (page: { title: string; canGoBack: boolean; canType: boolean }) => [
  ...(page.canGoBack
    ? [make('button', { 'aria-label': 'Back', 'data-id': 'back', click: () => act('goBack') }, icon('back'))]
    : []),
  words('h1', page.title),
  ...(page.canType
    ? [
        make(
          'form',
          { 'data-control': 'search' },
          make('input', {
            'aria-label': 'Search',
            placeholder: 'Search',
            autocomplete: 'off',
            'data-id': 'search',
          }),
        ),
      ]
    : []),
])
/**
 * Empty text gives no node at all, and the style sheet hides these places while they are empty.
 */
const textParts = (text: string) => (text ? [new Text(text)] : [])
const showRows = part(at('.rows'), pageParts)
const showPlayer = part(at('.player'), playerParts)
const showQueue = part(at('.queue'), queueParts)
const showSilence = part(at('.silence'), textParts)
const showWaiting = part(at('.waiting'), textParts)

/** What the screen says in place of all else. */
function waitsFor(screen: CarScreen | undefined): string {
  if (!screen) return 'The phone is not running. Waiting for it …'
  const { isPluggedIn, tabs, whyNoTabs } = screen
  // The order matters: an unplugged phone is named before missing tabs are. An empty answer means
  // that nothing covers the screen.
  if (!isPluggedIn) return 'Plug in your phone to hear your music.'
  return tabs.length > 0 ? '' : (whyNoTabs ?? 'Waiting for your phone …')
}

/** Whoever has opened a page by key goes on in it, once it has rows. */
let goesOn = false

function showPage(page: NonNullable<CarScreen['page']>): void {
  const rows = at('.rows')
  const before = shown?.page
  // Asked before anything is redrawn, because a focused element that is removed leaves the focus
  // on the body.
  if (before?.id !== page.id) goesOn = at('.page').contains(document.activeElement)
  // Read before the new rows replace the old ones, which would change the scroll position.
  if (before) places.set(before.id, rows.scrollTop)
  showHeader({ title: page.title, canGoBack: page.canGoBack, canType: page.canType })
  if (before?.id === page.id) keepFocus(at('.rows'), () => showRows(page))
  else showRows(page)
  if (before?.id !== page.id) rows.scrollTop = places.get(page.id) ?? 0
  // While the page loads, goesOn stays set, so a later call with the same page can still place the
  // focus.
  if (!goesOn || page.isLoading) return
  goesOn = false
  const isLost = document.activeElement === document.body
  if (isLost) rows.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true })
}

/** Where what had the focus goes away or is switched off, whoever goes on by key finds what stands in its place. */
function keepFocus(place: HTMLElement, draw: () => void): void {
  // Asked afresh after drawing, as the buttons may be other elements by then. With the last of
  // three focused and two left, min(2, 1) picks the new last one; with none left, the index -1
  // finds nothing and the play button is tried.
  const buttons = () => [...place.querySelectorAll<HTMLElement>('button:enabled')]
  const index = buttons().indexOf(document.activeElement as HTMLElement)
  draw()
  // A part gives the focus back by `data-id` itself, so this goes on only where that found
  // nothing.
  if (index < 0 || document.activeElement !== document.body) return
  const left = buttons()
  const next = left[Math.min(index, left.length - 1)] ?? at('[data-id=play]')
  next?.focus({ preventScroll: true })
}

function show(screen: CarScreen | undefined): void {
  const waiting = waitsFor(screen)
  showWaiting(waiting)
  // What lies under the waiting text can't be clicked or focused.
  for (const covered of ['nav', '.page', 'aside']) at(covered).inert = waiting !== ''
  at('.dash').inert = !screen
  if (!screen) return
  const { kind, page, player, queue, notice, isPluggedIn, isDriving } = screen
  at('[data-switch=plugIn]').ariaChecked = `${isPluggedIn}`
  at('[data-switch=drive]').ariaChecked = `${isDriving}`
  at('[data-switch=choose]').ariaChecked = `${kind === 'carPlay'}`
  keepFocus(at('nav'), () => showTabs({ tabs: screen.tabs, openTab: screen.openTab }))
  if (page) showPage(page)
  // The position and its time are kept out of what the part compares, or each new position would
  // redraw the whole player. showTime gets them instead.
  const { position, toldAt, ...still } = player ?? {}
  keepFocus(at('.player'), () => showPlayer(player && (still as Omit<typeof player, 'position' | 'toldAt'>)))
  showSilence(screen.whySilent ?? '')
  keepFocus(at('.queue'), () => showQueue(queue))
  showTime(player)
  // A notice that comes with the very first screen is not announced, nor is one whose id was there
  // before.
  if (shown && notice && notice.id !== shown.notice?.id) showNotice(notice.text)
  // Comes last, since showPage and the notice compare with the screen before this one.
  shown = screen
}

function showNotice(text: string): void {
  const notice = at('output')
  notice.textContent = text
  // Begins anew for each one.
  for (const animation of notice.getAnimations()) animation.cancel()
  // Six even steps over five seconds: one to fade in, three to stay, one to fade out.
  notice.animate({ opacity: [0, 1, 1, 1, 1, 0] }, 5000)
}

// Listens on the window, since the search form is made anew with the header. The form's
// `data-control` names the action, and blank text is cleared without being sent.
addEventListener('submit', event => {
  event.preventDefault()
  const form = event.target as HTMLFormElement
  const field = form.querySelector('input')!
  const text = field.value.trim()
  if (text) act(form.dataset['control'] as 'say' | 'search', text)
  field.value = ''
})
for (const control of ['plugIn', 'drive'] as const) {
  const button = at(`[data-switch=${control}]`)
  // Asks for the opposite of what the last screen said. The switch itself turns only when show is
  // given a screen that says so.
  button.addEventListener('click', () => act(control, button.ariaChecked !== 'true'))
}
at('[data-switch=choose]').addEventListener('click', () =>
  act('choose', shown?.kind === 'carPlay' ? 'androidAuto' : 'carPlay'),
)
followKeys(() => act('goBack'))
followKnob(at('.knob'))
// Keeps the time moving between screens, four times a second.
setInterval(() => showTime(shown?.player), 250)
followCar(show)

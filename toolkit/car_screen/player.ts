/*
 * Builds the player's controls and its queue as elements, and keeps the running time apart from
 * them. playerParts leaves the range and the time element without a value; showTime looks them up
 * in the document and fills them, so it has to run after the parts are in place and again whenever
 * the time is to move on. Taps and seeking go to the phone through act, and the buttons' look
 * follows from the state passed in.
 */
import type { CarButton, CarPlayer, CarRow } from '#common/car.ts'
import type { IconName } from '../text/icon_names.ts'
import { icon, make, words } from './elements.ts'
import { act } from './phone.ts'
import { picture, row } from './rows.ts'

function button(name: CarButton, label: string, face: IconName, isOn?: boolean): HTMLElement {
  const click = ({ currentTarget }: Event) => {
    // An aria-disabled button still gets clicks, unlike one with the disabled attribute, so the
    // press has to be dropped here.
    if ((currentTarget as HTMLElement).ariaDisabled !== 'true') act('press', name)
  }
  return make(
    'button',
    { 'aria-label': label, 'aria-pressed': isOn?.toString(), 'data-id': name, click },
    icon(face),
  )
}

/** All but the time. */
export function playerParts(
  player: Omit<CarPlayer, 'position' | 'toldAt'> | undefined,
): readonly HTMLElement[] {
  if (!player) return [make('p', { class: 'message' }, 'Nothing plays.')]
  const { title, artist, picture: name, state, hasNext, length, canBeOpened } = player
  const { shuffle, repeat, favorite, radio } = player
  // Loading counts as playing, so Pause is offered meanwhile; either face sends the same 'play'
  // press.
  const isBusy = state === 'playing' || state === 'loading'
  const next = button('next', 'Next', 'next')
  // It keeps the focus: the radio may go on in a moment.
  if (!hasNext) next.ariaDisabled = 'true'
  const seek = ({ target }: Event) => act('seek', Math.round(Number((target as HTMLInputElement).value)))
  return [
    make(
      'div',
      { 'aria-label': 'What plays', role: 'group' },
      make(
        canBeOpened ? 'button' : 'div',
        { class: 'playing', 'data-id': 'playing', click: () => act('openPlaying') },
        picture(name, 120, 'track'),
        make('span', { class: 'texts' }, words('b', title), words('small', artist)),
      ),
    ),
    make(
      'div',
      { class: 'time' },
      make('input', {
        type: 'range',
        'aria-label': 'Position',
        max: length ?? 0,
        step: 'any',
        disabled: !length,
        change: seek,
      }),
      make('time', {}),
    ),
    make(
      'div',
      { class: 'buttons' },
      button('previous', 'Previous', 'previous'),
      isBusy ? button('play', 'Pause', 'pause') : button('play', 'Play', 'play'),
      next,
    ),
    make(
      'div',
      { class: 'buttons small' },
      button('shuffle', 'Shuffle', 'shuffle', shuffle),
      button('repeat', 'Repeat', repeat === 'one' ? 'repeatOne' : 'repeat', repeat !== 'off'),
      ...(favorite === undefined
        ? []
        : [button('favorite', 'Like', favorite ? 'favorite' : 'notFavorite', favorite)]),
      ...(radio === undefined ? [] : [button('radio', 'Radio', 'radio', radio)]),
    ),
  ]
}

/**
 * The first row is taken as the current one and left out; with one row or none there is no heading
 * either.
 */
export const queueParts = ([current, ...next]: readonly CarRow[]): readonly HTMLElement[] =>
  current && next.length > 0
    ? [
        words('h2', 'Next'),
        ...next.map(each => row(each, { pixels: 44, onTap: () => act('playEntry', each.id) })),
      ]
    : []

/**
 * Cuts to whole seconds: 61,000 gives 1:01. Hours stay in the minutes, so 3,723,000 gives 62:03.
 */
const minutes = (milliseconds: number): string => {
  const seconds = Math.floor(milliseconds / 1000)
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

/** In milliseconds: each track loads for a moment, which is nothing to speak of. */
const shortestWait = 500
let loadsSince: number | undefined

/** Counts on from what the phone told last. */
export function showTime(player: CarPlayer | undefined): void {
  // This comes before the early return, so that a wait is counted even while the range is held or
  // missing.
  loadsSince = player?.state === 'loading' ? (loadsSince ?? performance.now()) : undefined
  const range = document.querySelector<HTMLInputElement>('.time input')
  // While the range is held its value is left alone, or the thumb would jump away from the finger.
  if (!player || !range || range.matches(':active')) return
  const { position, toldAt, state, length } = player
  // Only a playing track moves on: 60,000 told three seconds ago gives 63,000, and a length of
  // 62,000 caps it there.
  const now = Math.min(
    position + (state === 'playing' ? Date.now() - toldAt : 0),
    length ?? Number.POSITIVE_INFINITY,
  )
  range.value = String(now)
  range.ariaValueText = length ? `${minutes(now)} of ${minutes(length)}` : minutes(now)
  const isWaiting = loadsSince !== undefined && performance.now() - loadsSince > shortestWait
  document.querySelector('.time time')!.textContent = isWaiting ? 'Loading …' : minutes(now)
}

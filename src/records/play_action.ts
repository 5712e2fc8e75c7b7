import * as z from 'zod'

/** What can be done to play something, in the order of its menus. */
export const PlayAction = z.enum([
  'playNow',
  'playFromHere',
  'startRadio',
  'shuffle',
  'addNext',
  'addNextFromHere',
  'queue',
  'queueFromHere',
])
export type PlayAction = z.infer<typeof PlayAction>

/** Under which menus and preferences know an action: "Id_PlayNow". */
export const playActionId = (action: PlayAction): string => `Id_${action[0]!.toUpperCase()}${action.slice(1)}`

export function playActionFromId(id: string): PlayAction {
  const action = PlayAction.options.find(candidate => playActionId(candidate) === id)
  if (!action) throw new RangeError(`Invalid id for playAction: ${id}`)
  return action
}

export interface PlayActionFacts {
  /** Where in the play queue the tracks go. */
  readonly priority: 'now' | 'next' | 'queue'
  readonly isShuffle: boolean
  /** With all tracks that follow. */
  readonly isFromHere: boolean
}

/** For analytics, too. */
export const playActionFacts: Readonly<Record<PlayAction, PlayActionFacts>> = {
  playNow: { priority: 'now', isShuffle: false, isFromHere: false },
  playFromHere: { priority: 'now', isShuffle: false, isFromHere: true },
  startRadio: { priority: 'now', isShuffle: false, isFromHere: false },
  shuffle: { priority: 'now', isShuffle: true, isFromHere: false },
  addNext: { priority: 'next', isShuffle: false, isFromHere: false },
  // Reports have always counted this one as no "from here".
  addNextFromHere: { priority: 'next', isShuffle: false, isFromHere: false },
  queue: { priority: 'queue', isShuffle: false, isFromHere: false },
  queueFromHere: { priority: 'queue', isShuffle: false, isFromHere: true },
}

const fromHere: Partial<Record<PlayAction, PlayAction>> = {
  playFromHere: 'playNow',
  queueFromHere: 'queue',
  addNextFromHere: 'addNext',
}
/** What is done with the tracks once those that follow have been chosen, too. */
export const convertFromHerePlayAction = (action: PlayAction): PlayAction => fromHere[action] ?? action

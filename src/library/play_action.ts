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

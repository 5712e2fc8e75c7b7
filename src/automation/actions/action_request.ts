import { z } from 'zod'
import { badRequest } from '../server/route.ts'

const [typeText, paramsText] = [
  'action type must be a non-empty string',
  'params must be an object of strings',
]

const schema = z.object(
  {
    type: z.string(typeText).min(1, typeText),
    /** The number of a node in the last answer of "/state", or an automation id. */
    id: z.union([z.int(), z.string()], 'id must be an integer or string').optional(),
    params: z.record(z.string(), z.string(paramsText), paramsText).default({}),
  },
  'request body must be a JSON object',
)

/** What a program asks to be done on the screen. */
export type DrellLumoActionRequest = Readonly<z.output<typeof schema>>

export type ActionParams = DrellLumoActionRequest['params']

export function readActionRequest(body: string): DrellLumoActionRequest {
  let json: unknown
  try {
    json = JSON.parse(body)
  } catch (error) {
    throw badRequest((error as SyntaxError).message)
  }
  const { data, error } = schema.safeParse(json)
  if (error) throw badRequest(error.issues[0]!.message)
  return data
}

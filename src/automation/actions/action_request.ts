import { z } from 'zod'

const schema = z.object(
  {
    type: z.string('action type must be a non-empty string').min(1, 'action type must be a non-empty string'),
    id: z.union([z.int(), z.string()], 'id must be an integer or string').optional(),
    params: z
      .record(
        z.string(),
        z.string('params must be an object of strings'),
        'params must be an object of strings',
      )
      .default({}),
  },
  'request body must be a JSON object',
)

/** What a program asks to be done on the screen. */
export class DrellLumoActionRequest {
  readonly type: string
  /** The number of an element in the last answer of "/state", or an automation id. */
  readonly id: number | string | undefined
  readonly params: Readonly<Record<string, string>>

  private constructor({ type, id, params }: z.infer<typeof schema>) {
    this.type = type
    this.id = id
    this.params = params
  }

  /** Throws a SyntaxError, whose message is for whoever asked. */
  static fromJson(json: unknown): DrellLumoActionRequest {
    const { data, error } = schema.safeParse(json)
    if (!data) throw new SyntaxError(error.issues[0]!.message)
    return new DrellLumoActionRequest(data)
  }
}

/** Why an action wasn't done, for whoever asked for it. */
export class DrellLumoActionException extends Error {
  override name = 'DrellLumoActionException'
  /** That of the HTTP answer. */
  readonly status: number
  /** A word that programs go by, such as "NotVisible". */
  readonly error: string
  /** Empty where the word says it all. */
  declare readonly message: string

  constructor(status: number, error: string, message?: string) {
    super(message)
    this.status = status
    this.error = error
  }

  override toString(): string {
    return this.message ? `${this.error}: ${this.message}` : this.error
  }
}

export interface Success<T> {
  readonly data: T
}

export interface Failure {
  /** What made the call fail. */
  readonly error: unknown
}

/** How the server's content calls end; they never throw. */
export type ApiResponse<T> = Success<T> | Failure

export const isFailure = (answer: ApiResponse<unknown>): answer is Failure => 'error' in answer

export async function apiResponseOf<T>(call: () => Promise<T>): Promise<ApiResponse<T>> {
  try {
    return { data: await call() }
  } catch (error) {
    return { error }
  }
}

/** What was asked for; fails as the call did. */
export async function answered<T>(call: Promise<ApiResponse<T>>): Promise<T> {
  const answer = await call
  if (isFailure(answer)) throw answer.error
  return answer.data
}

import type { Epoch } from '#src/connectivity/network/epochs.ts'
import { type FailureCause, isGood, type RawResult } from '#src/connectivity/network/raw_result.ts'
import type { Source } from '#src/connectivity/network/request_spec.ts'

export type RequestKind = 'hello' | 'discover' | 'content'

/** What one finished call tells about the server or the cloud. */
export type Evidence = { readonly source: Source; readonly epoch: Epoch } & (
  | { readonly kind: 'reached'; readonly endpoint: string | undefined }
  /** It answered, but not with success. */
  | { readonly kind: 'contentFailure'; readonly status: number }
  | { readonly kind: 'transportFailure'; readonly cause: FailureCause }
  | { readonly kind: 'authRefused'; readonly status: number; readonly keyGeneration: number }
)

interface FinishedCall {
  readonly source: Source
  readonly kind: RequestKind
  readonly result: RawResult
  readonly epoch: Epoch
  /** Of the credentials that it was made with. */
  readonly keyGeneration: number
  readonly endpoint?: string | undefined
  readonly refusalIsAnswer?: boolean
}

/** None when the call tells nothing: it never went, or broke off halfway. */
export function classify(call: FinishedCall): Evidence | undefined {
  const { source, epoch } = call
  const { status, cause, firstByteReceived } = call.result
  const told = { source, epoch }
  if ((status === 401 || status === 403) && !call.refusalIsAnswer)
    return { ...told, kind: 'authRefused', status, keyGeneration: call.keyGeneration }
  if (status !== undefined && status >= 500 && call.kind !== 'content')
    return { ...told, kind: 'transportFailure', cause: 'http5xx' }
  if (status === undefined)
    return cause && !firstByteReceived ? { ...told, kind: 'transportFailure', cause } : undefined
  if (cause) return undefined
  if (isGood(call.result)) return { ...told, kind: 'reached', endpoint: call.endpoint }
  return { ...told, kind: 'contentFailure', status }
}

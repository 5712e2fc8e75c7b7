import { type ReactNode, useEffect } from 'react'
import type { Observable } from 'rxjs'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import {
  askWhenDownloadsAreDone,
  type FinishedDownloads,
  losesConnection,
} from '#src/reviews/review_moments.ts'

/** Asks for a review when the user's downloads are done. */
export function DownloadsDoneReviewAsker({
  finishedSessions,
  children,
}: {
  finishedSessions: Observable<FinishedDownloads>
  children?: ReactNode
}) {
  useEffect(() => {
    const subscription = askWhenDownloadsAreDone(finishedSessions)
    return () => subscription.unsubscribe()
  }, [finishedSessions])
  return children
}

/** A connection that is lost while it is used counts as a problem. */
export function ConnectionLossRecorder({
  port,
  recordProblem,
  children,
}: {
  port: Pick<MainConnectivityPort, 'screen' | 'screenChanges'>
  recordProblem: () => void
  children?: ReactNode
}) {
  useEffect(() => {
    let last = port.screen
    const subscription = port.screenChanges.subscribe(screen => {
      if (losesConnection(last, screen)) recordProblem()
      last = screen
    })
    return () => subscription.unsubscribe()
  }, [port, recordProblem])
  return children
}

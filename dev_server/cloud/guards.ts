/*
 * Decides who may call a route. Each guard takes a request, throws a `Refusal` or gives the body
 * with whatever it learned of the caller, and `openTo` offers the routes behind each one. The two
 * guards for the application share `entitlementOf`, which checks the signature before any session
 * is looked up.
 */
import { createHash, timingSafeEqual } from 'node:crypto'
import { authenticate } from '#common/boxes.ts'
import { clock } from '#common/clock.ts'
import { Refusal } from '../http/answers.ts'
import { type Guard, type Incoming, routesBehind } from '../http/routes.ts'
import type { Cloud } from './cloud.ts'

/**
 * Counts in both directions, so a phone's clock may be fast or slow by up to 900,000 ms.
 */
const largestSkew = 15 * 60 * 1000

const textHeader = (request: Incoming, name: string) => {
  const value = request.headers[name]
  return typeof value === 'string' ? value : ''
}

/** Checks that the request comes from the application and gives the session that it names, if any. */
function entitlementOf(request: Incoming, cloud: Cloud): string {
  // The entitlement may be empty, for calls before signing in. The signature is 43 characters and
  // a `=`, which is exactly 32 bytes; `timingSafeEqual` throws on unequal lengths.
  const authorization = /^TARNv1 ([0-9a-f]{32}):([^:]*):([A-Za-z0-9+/]{43}=)$/.exec(
    textHeader(request, 'authorization'),
  )
  if (!authorization) throw new Refusal(401, 'The call is not signed')
  const [, clientId, entitlement = '', signature = ''] = authorization
  const date = textHeader(request, 'tarn-date')
  // Written as a negation because a date that can't be parsed gives NaN, for which every
  // comparison is false; `> largestSkew` would let it pass.
  if (!(Math.abs(Date.parse(date) - clock.now()) <= largestSkew)) {
    throw new Refusal(401, 'The call was not signed now')
  }
  // The caller signs the same five lines, so their order and the line breaks are part of the
  // protocol.
  const text = [
    request.method,
    createHash('sha1').update(request.body).digest('hex'),
    textHeader(request, 'content-type'),
    date,
    request.target,
  ].join('\n')
  const tag = authenticate(text, Buffer.from(cloud.keys.signingKey, 'hex'))
  if (clientId !== cloud.keys.clientId || !timingSafeEqual(tag, Buffer.from(signature, 'base64'))) {
    throw new Refusal(401, 'The signature is not right')
  }
  return entitlement
}

/** Anybody who can reach the server. */
const open: Guard<Cloud> = ({ body }) => ({ body })

/** The application, signed in or not. */
const signed: Guard<Cloud> = (request, cloud) => {
  const entitlement = entitlementOf(request, cloud)
  // An ended or unknown session is no refusal here: the handler just gets no user.
  const session = entitlement ? cloud.accounts.sessionOf(entitlement) : undefined
  return { body: request.body, userId: session?.userId, mobileId: session?.mobileId }
}

/** The application with a session that still holds. */
const withSession: Guard<Cloud> = (request, cloud) => {
  const session = cloud.accounts.sessionOf(entitlementOf(request, cloud))
  if (!session) throw new Refusal(401, 'The session has ended')
  return { body: request.body, userId: session.userId, mobileId: session.mobileId }
}

const withBugReportingToken: Guard<Cloud> = (request, cloud) => {
  if (request.headers.authorization !== `Bearer ${cloud.keys.bugReportingToken}`) {
    throw new Refusal(401, 'The token is not right')
  }
  return { body: request.body }
}

export const openTo = {
  anybody: routesBehind(open),
  theApplication: routesBehind(signed),
  sessions: routesBehind(withSession),
  bugReporters: routesBehind(withBugReportingToken),
}

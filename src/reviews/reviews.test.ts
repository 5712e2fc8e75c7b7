/*
 * Checks the review rules, the counting of use, the prompter and the moments that lead to it, in a
 * test application whose time and phone are steered by hand. Before each test the feature bit is
 * on and the application is in the foreground; afterwards the bit, the lifecycle and the store's
 * answers are put back, since the tests share them. The rules are tried on plain histories, the
 * rest through reported states and advanced time.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { phoneControl } from '#platform/phone.ts'
import { PlatformException } from '#platform/platform_exception.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { askWhenDownloadsAreDone, type FinishedDownloads, HomeReviewMoments } from './review_moments.ts'
import { ReviewPrompter } from './review_prompter.ts'
import { registeredReviewReadiness, registerReviewReadiness } from './review_readiness.ts'
import { type ReviewHistory, ReviewRules } from './review_rules.ts'

const app = givenTestApp()
const { lifecycle, storeReview } = phoneControl
const bit = Bits.get('tarnmobile.in_app_review.enabled')
const minutes = 60_000
const days = 24 * 60 * minutes

beforeEach(() => {
  bit.set(true)
  lifecycle.report('resumed')
})
afterEach(() => {
  bit.unset()
  lifecycle.report(undefined)
  storeReview.availableAnswer.reset()
  storeReview.requestAnswer.reset()
})

const now = 1000 * days
/**
 * Sits right on the limits that the rules set, such as 7 days since the first launch and 125 since
 * the last ask, so that a small change to one value tips the answer. The session began 6 hours
 * ago, well after the last problem.
 */
const pleased: ReviewHistory = {
  firstLaunchAt: now - 7 * days,
  distinctDaysUsed: 5,
  tracksPlayedToEnd: 10,
  sessionStartedAt: now - days / 4,
  sessionTracksPlayedToEnd: 3,
  lastProblemAt: now - 7 * days,
  lastReviewAskAt: now - 125 * days,
}

// A session begun 9 days ago contains the problem of 7 days ago, which forbids asking although the
// problem alone is old enough. An ask one millisecond short of 125 days ago is still too recent.
test.each([
  [{}, {}, true],
  [{ lastProblemAt: undefined, lastReviewAskAt: undefined }, {}, true],
  [{ firstLaunchAt: now - 6 * days }, {}, false],
  [{ distinctDaysUsed: 4 }, {}, false],
  [{ tracksPlayedToEnd: 9 }, {}, false],
  [{ lastProblemAt: now - 6 * days }, {}, false],
  [{ sessionStartedAt: now - 9 * days }, {}, false],
  [{ lastReviewAskAt: now - 125 * days + 1 }, {}, false],
  [{}, { isInCar: true }, false],
  [{}, { isConnectedAndReady: false }, false],
])('a history with %j at a moment with %j allows to ask: %s', (history, moment, expected) => {
  const present = { isConnectedAndReady: true, isInCar: false, ...moment }
  expect(ReviewRules.canAskForReview({ ...pleased, ...history }, present, now)).toBe(expected)
})

test('days, sessions and tracks are counted, also with the application in the background', async () => {
  registerReviewReadiness(app.preferences)
  const readiness = registeredReviewReadiness()!
  const counts = () => {
    const { distinctDaysUsed, tracksPlayedToEnd, sessionTracksPlayedToEnd } = readiness.history
    return [distinctDaysUsed, tracksPlayedToEnd, sessionTracksPlayedToEnd]
  }
  // Nine tenths of 200 seconds is 180, so 180 and 200 count as played to the end and 179 doesn't.
  // The track of length 0 below isn't counted, however long it played.
  for (const played of [180, 179, 200]) readiness.recordTrackPlayed(200, played)
  readiness.recordTrackPlayed(0, 10)
  expect(counts()).toEqual([1, 2, 2])
  // The absence begins here, and the later pause doesn't move it. The track played after 29
  // minutes keeps the session alive and moves the mark, so another 29 minutes don't end it either,
  // although 58 have passed in all.
  lifecycle.report('inactive')
  await app.time.advance(29 * minutes)
  lifecycle.report('paused')
  readiness.recordTrackPlayed(200, 200)
  await app.time.advance(29 * minutes)
  lifecycle.report('resumed')
  expect([counts(), readiness.hadLongCleanListen]).toEqual([[1, 3, 3], true])
  // The problem falls within the session, so its three tracks no longer make a clean listen.
  readiness.recordProblem()
  expect(readiness.hadLongCleanListen).toBe(false)
  lifecycle.report('paused')
  // A day away is longer than the allowed gap, so the session's tracks go back to 0. The new date
  // makes it the second day of use, while the stored total of 3 tracks stays.
  await app.time.advance(days)
  lifecycle.report('resumed')
  expect(counts()).toEqual([2, 3, 0])
})

test('the store is asked once at a time, and only if the moment lasts', async () => {
  const reported = vi.spyOn(Analytics, 'report')
  let mayAsk = true
  const recordReviewAsked = vi.fn()
  const prompter = new ReviewPrompter({ canAskForReview: () => mayAsk, recordReviewAsked }, () => ({
    isConnectedAndReady: true,
    isInCar: false,
  }))
  const ask = async (meanwhile = () => {}) => {
    // Where the first call gets as far as its delay, the second finds it still busy and answers
    // false at once.
    const answers = [prompter.askAfter('libraryAdd'), prompter.askAfter('playlistSaved')]
    // Runs within the two seconds of the delay, before the prompter checks the moment again.
    meanwhile()
    await app.time.advance(2000)
    return Promise.all(answers)
  }
  expect(await ask()).toEqual([false, false])
  storeReview.availableAnswer.give(true)
  // The first check passes, but the one after the delay finds the application paused, so nothing
  // is recorded.
  expect(await ask(() => lifecycle.report('paused'))).toEqual([false, false])
  lifecycle.report('resumed')
  expect(recordReviewAsked).not.toHaveBeenCalled()
  expect(await ask()).toEqual([true, false])
  // The failure becomes a plain false, but by then the ask has been recorded and reported. That is
  // why both are counted twice below, though one card succeeded.
  storeReview.requestAnswer.fail(new PlatformException('no store'))
  expect(await ask()).toEqual([false, false])
  mayAsk = false
  expect(await ask()).toEqual([false, false])
  expect([recordReviewAsked, reported].map(({ mock }) => mock.calls.length)).toEqual([2, 2])
  expect(reported.mock.calls[0]![0].toJson()).toMatchObject({
    type: 'tarnmobile.in_app_review.requested',
    properties: { 'trigger:STRING': 'libraryAdd' },
  })
  reported.mockRestore()
})

test('good moments are a long listen seen at home, once there is a connection, and downloads that are done', async () => {
  const asked: string[] = []
  // `push` returns the new length, so the answer is true, as if the store had been asked.
  const prompter = { askAfter: async (trigger: string) => asked.push(trigger) > 0 }
  di.registerSingleton(ReviewPrompter, prompter as unknown as ReviewPrompter)
  const { controller } = await givenConnected()
  await app.time.advance(1000)
  const connected = controller.state
  const moments = new HomeReviewMoments({ hadLongCleanListen: true }, () => true)
  // Nobody has asked to wait yet, so a connection by itself leads to nothing.
  moments.hear(connected)
  // These facts don't count as connected, so the wish stays open. The first connected hearing
  // below uses it up, and the second finds none left.
  moments.askOnceConnected({ ...connected, rootStarted: false })
  expect(asked).toEqual([])
  moments.hear(connected)
  moments.hear(connected)
  expect(asked).toEqual(['longCleanListen'])

  const sessions = new Subject<FinishedDownloads>()
  const subscription = askWhenDownloadsAreDone(sessions)
  // It takes at least one download that a person asked for and no failure. The first two sessions
  // each miss one of these, so the third alone leads to asking.
  sessions.next({ completedByPersonCount: 0, failedCount: 0 })
  sessions.next({ completedByPersonCount: 1, failedCount: 1 })
  sessions.next({ completedByPersonCount: 1, failedCount: 0 })
  subscription.unsubscribe()
  expect(asked).toEqual(['longCleanListen', 'downloadsDone'])
  controller.close()
})

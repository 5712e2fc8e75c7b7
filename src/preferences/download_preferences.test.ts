import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { DownloadsPreferences, SmartDownloadPreferences } from './download_preferences.ts'

const app = givenTestApp()

test('status caches and waiting requests keep what counts', () => {
  const downloads = new DownloadsPreferences(app.preferences)
  downloads.trackDownloadStatusCache = { a: 'completed', b: undefined }
  expect(app.preferences.getText('DownloadsPreferences_trackDownloadStatusCache')).toBe('{"a":"completed"}')
  expect(downloads.trackDownloadStatusCache).toEqual({ a: 'completed' })

  const request = {
    item: { objectId: '1', objectType: 'album' as const },
    requestContext: 'manual',
    overwriteExisting: false,
  }
  downloads.itemsPendingImageCache = [request, { ...request, overwriteExisting: true }, { ...request }]
  expect(app.preferences.getTexts('DownloadsPreferences_itemsPendingPageCache')).toHaveLength(2)
  expect(downloads.itemsPendingImageCache[0]).toEqual(request)
})

test('there is no news of downloads until one has completed after the last visit', () => {
  const downloads = new DownloadsPreferences(app.preferences)
  const isNews = () => downloads.lastDownloadCompletedDate > downloads.lastVisitedDownloadsPageDate
  expect(isNews()).toBe(false)
  downloads.lastDownloadCompletedDate = new Date(2026, 0, 31, 9, 5)
  expect(app.preferences.getText('DownloadsPreferences_lastDownloadCompletedDate')).toBe(
    '2026-01-31T09:05:00.000',
  )
  expect([isNews(), downloads.lastDownloadCompletedDate]).toEqual([true, new Date(2026, 0, 31, 9, 5)])
})

test('settings of a logout come back, with defaults for what is missing', () => {
  const downloads = new DownloadsPreferences(app.preferences)
  let changes = 0
  downloads.addListener(() => changes++)
  downloads.applySettingsFromJson({ downloadQuality: 'hifi', userPaused: null })
  expect(changes).toBe(2)
  expect(JSON.stringify(downloads.toJson())).toBe(
    '{"wifiOnly":true,"downloadQuality":"lossyHigh","userPaused":false}',
  )
  expect(() => downloads.applySettingsFromJson({ wifiOnly: 1 })).toThrow()
  downloads.applySettingsFromJson({ wifiOnly: false, downloadQuality: 'cd', userPaused: true })
  expect(downloads.toJson()).toEqual({ wifiOnly: false, downloadQuality: 'cd', userPaused: true })
})

test('a budget that the user chooses is reported, one that a location brings back is not', async () => {
  const smart = new SmartDownloadPreferences(app.preferences)
  const heard: unknown[] = []
  const hear = ({ type, payload }: Event) => heard.push([type.split('.')[1], payload])
  smart.addListener(() => heard.push('listener'))
  bus.addEventHandler('SmartDownloads', hear)
  const hearing = async (action: () => void) => {
    heard.length = 0
    action()
    await settle()
    return heard.splice(0)
  }
  const changed = ['smartDownloadsMaxContentSize', 10]
  expect(await hearing(() => (smart.maxTotalContentSize = 10))).toEqual([
    'listener',
    changed,
    ['smartDownloadsMaxContentSizePreferenceChanged', 10],
  ])
  expect(await hearing(() => smart.useMaxTotalContentSizeOfLocation(10))).toEqual(['listener', changed])
  const applied = await hearing(() => smart.applySettingsFromJson({}))
  expect(applied.filter(event => event === 'listener')).toHaveLength(5)
  expect(applied).toContainEqual(['smartDownloadsEnabledPreferenceChanged', false])
  expect(smart.maxTotalContentSize).toBe(5_368_709_120)
  bus.removeEventHandler('SmartDownloads', hear)
})

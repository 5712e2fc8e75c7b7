/*
 * Checks how a media id and the car's options together become a wish to play, or nothing for a
 * page that is opened without options.
 */
import { expect, test } from 'vitest'
import { decodePlayTarget, type PlayOptions } from './play_target.ts'

test.each<[mediaId: string, options: PlayOptions | undefined, wish: object | undefined]>([
  ['tarn://album/1', undefined, undefined],
  ['tarn://album/1', { action: 'playNow', shuffle: true }, { kind: 'album', id: '1', action: 'shuffle' }],
  ['tarn://composer/1', { action: 'none' }, { kind: 'artist', id: '1', action: 'playNow' }],
  ['tarn://genre/Folk', { action: 'playNow' }, { kind: 'genre', id: 'Folk' }],
  [
    'tarn://genre/Folk',
    { action: 'playNow', trackIds: ['a', 'b'], startingIndex: 1 },
    { kind: 'track', id: 'a', trackIds: ['a', 'b'], start: { index: 1 } },
  ],
  [
    'tarn://track/7?from=album%3A1&row=r&action=playFromHere',
    undefined,
    { kind: 'album', id: '1', start: { id: 'r' } },
  ],
])('%s, played by %j', (mediaId, options, wish) => {
  const target = decodePlayTarget(mediaId, options)
  // Only the listed properties are compared, so a case leaves out what it doesn't test, such as
  // the action in the genre cases.
  if (wish) expect(target).toMatchObject(wish)
  else expect(target).toBeUndefined()
})

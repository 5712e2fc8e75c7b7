/*
 * Runs the assistant against a fake application at the other end of the messenger, and the
 * sentence parser by itself. A fresh pair is made before each test. The fake offers one item whose
 * id and title are the name that was asked for, or an empty list when there is no name, and notes
 * each play request in `played`, which the tests compare along with what the assistant says.
 */
import { beforeEach, expect, test } from 'vitest'
import { MessengerStandIn } from '../channels/messenger.ts'
import { MethodChannel } from '../channels/method_channel.ts'
import { PlaybackEngineStandIn } from '../playback_engine/playback_engine.ts'
import { Assistant } from './assistant.ts'
import type { MediaRequest } from './spoken_request.ts'
import { understood } from './spoken_sentence.ts'

let assistant: Assistant
let played: MediaRequest[]
/** The first music takes long to begin. */
const begun = Promise.withResolvers<void>()

beforeEach(() => {
  const messenger = new MessengerStandIn()
  assistant = new Assistant(messenger.otherEnd, new PlaybackEngineStandIn().systemPlayer)
  played = []
  new MethodChannel('tarn_siri_integration', messenger).setHandler(async (method, argument) => {
    const request: MediaRequest = JSON.parse(String(argument))
    const title = request.mediaSearch?.mediaName
    if (method === 'onResolveMediaItemsRequest') return JSON.stringify(title ? [{ id: title, title }] : [])
    played.push(request)
    // The request is noted before this wait, so a test can see that it has arrived while its
    // answer is still held back.
    if (title === 'herons') await begun.promise
    return new Map([['isSuccess', true]])
  })
})

test('who just says "play" goes on with what was paused', async () => {
  for (const said of ['play', 'Play, please.', 'spiele', 'reproduce', 'joue', 'resume', 'play herring'])
    await assistant.say(said)
  // The bare verbs get `resumePlayback` from the assistant and "resume" gets it from the parser.
  // "play herring" has a name, so the field stays undefined.
  expect(played.map(({ resumePlayback }) => resumePlayback)).toEqual([...Array(6).fill(true), undefined])
})

test('who asks for something else meanwhile hears of that last', async () => {
  const heard: string[] = []
  const say = async (wish: string) => heard.push(await assistant.say(`play ${wish}`))
  const first = say('herons')
  // Without this wait, gulls could overtake herons during the lookup, and herons would never get
  // as far as the play request that is held open.
  await expect.poll(() => played).toHaveLength(1)
  await say('gulls')
  begun.resolve()
  await first
  expect(heard).toEqual(['Never mind.', 'Here’s gulls.'])
})

test('who asks for the next song is not given one of that name', () => {
  const said = [
    ...['next track', 'skip this song', 'Play the next song!', 'could you play the next one, please?'],
    ...['let’s skip this one', 'I want to skip this song'],
    ...['nächster Titel', 'spiel bitte das nächste Lied', 'überspringe diesen Song'],
    ...['siguiente canción', 'pon la siguiente', 'chanson suivante', 'mets le morceau suivant'],
  ]
  expect(said.map(understood)).toEqual(said.map(() => ({ press: 'next' })))
  for (const mediaName of ['Next Stop', 'Skip the Intro', 'Nächster Halt'])
    expect(understood(`play ${mediaName}`)).toMatchObject({ play: { mediaSearch: { mediaName } } })
})

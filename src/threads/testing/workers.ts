/*
 * Gives tests something to run in other threads: a subscriber to a broker, a broker whose thread
 * ends, work on a store, and a long-running worker. Ports, stores and parameters come in as
 * arguments. The broker functions report over the broker or a port once they are set up, while the
 * store functions answer by returning or throwing.
 */
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { exitThread } from '#platform/threads/current_thread.ts'
import type { Port } from '#platform/threads/port.ts'
import { TagData } from '#src/database/tag_data.ts'
import { levels } from '#src/logging/logger.ts'
import { IsolatePubSub } from '../isolate_pub_sub.ts'
import { LongRunningIsolate, type LongRunningIsolateParams } from '../long_running_isolate.ts'

// What the tests' workers run: a worker can't load a test file.

/** Joins the broker from another thread, and answers every question there. */
export const answerQuestions = threadFunction(import.meta.url, 'answerQuestions', async (broker: Port) => {
  const pubSub = IsolatePubSub.fromIsolateSendPort(broker)
  // Subscribed before `ready` goes out, so whoever waits for `ready` can ask at once: `why` comes
  // back as `why!`.
  pubSub.subscribe('question').subscribe(question => void pubSub.publish('answer', `${question}!`))
  await pubSub.catchUp()
  await pubSub.publish('answer', 'ready')
})

/** Leaves a broker behind, and tells where. */
export const abandonBroker = threadFunction(import.meta.url, 'abandonBroker', async (answers: Port) => {
  const pubSub = new IsolatePubSub()
  await pubSub.start()
  // The port has to go out first: once the thread has ended, nothing here could send it.
  answers.send(pubSub.isolateSendPort)
  exitThread()
})

export const exit = threadFunction(import.meta.url, 'exit', () => exitThread())

export const tagAfter = threadFunction(
  import.meta.url,
  'tagAfter',
  async (milliseconds: number, name: string, store: Store) => {
    await new Promise(resolve => setTimeout(resolve, milliseconds))
    const tags = store.box(TagData)
    // The name serves as the id too, and the result holds tags stored earlier as well as this one.
    tags.put(new TagData({ tagId: name, name }))
    return tags.getAll()
  },
)
export const failOnStore = threadFunction(import.meta.url, 'failOnStore', (_store: Store) => {
  throw new Error('no such thing')
})

class TalkingIsolate extends LongRunningIsolate {
  protected override async init(): Promise<void> {
    // Gives back what `dispatch` gives, whereas `count` sends its numbers and returns nothing.
    this.addHandler('ask the shell', (question: string) => this.dispatch('question', question))
    this.addHandler('exit', () => exitThread())
    this.addHandler('log', (message: string) =>
      this.log(message, { level: levels.warning, stackTrace: 'at a' }),
    )
    this.addHandler('count', () => {
      for (const number of [3, 2, 1]) this.sendMessageToShell('number', number)
    })
  }

  protected override async dispose(): Promise<void> {}
}
export const makeTalkingIsolate = threadFunction(
  import.meta.url,
  'makeTalkingIsolate',
  (params: LongRunningIsolateParams) => new TalkingIsolate(params),
)

// Where every isolate begins: it waits for its work.
import './call.ts'
import './port.ts'
import { currentThread, exitThread, surviveUncaughtErrors } from './current_thread.ts'
import { onThreadEnd } from './lines.ts'
import { inheritance } from './shared_memory.ts'

surviveUncaughtErrors()
if (inheritance && inheritance.starter !== inheritance.mainThread) {
  onThreadEnd(inheritance.starter, () => {
    if (!currentThread.hasBegun) exitThread()
  })
}

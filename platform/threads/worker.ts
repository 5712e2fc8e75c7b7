// Where every isolate begins: it waits for its work.
import './call.ts'
import './port.ts'
import { currentThread, exitThread, onStarterEnd, surviveUncaughtErrors } from './current_thread.ts'

surviveUncaughtErrors()
onStarterEnd(() => {
  if (!currentThread.hasBegun) exitThread()
})

import { Observable } from 'rxjs'
import { phone } from '#platform/phone.ts'

/** Each time the application comes to the foreground. */
export const resumes = new Observable<void>(subscriber => {
  const { state } = phone.lifecycle
  const listener = () => {
    if (state.value === 'resumed') subscriber.next()
  }
  state.addListener(listener)
  return () => state.removeListener(listener)
})

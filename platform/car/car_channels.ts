import { type MethodChannel, MissingPluginException } from '../channels/method_channel.ts'
import { ChannelError } from '../channels/operations.ts'

/** On which the phone and the application tell each other of cars, by method. */
export const carChannels = {
  /** Asked "isCarConnected"; tells "carConnectionChanged". */
  connection: 'com.tarnhaus.tarn/car_connection',
  /** Asked "v2SessionLive". */
  session: 'com.tarnhaus.tarn/android_auto_session',
  /** Tells "activate", "deactivate" and "flushLogs". */
  activation: 'com.tarnhaus.tarn/android_auto_v2_activation',
}

/** False when the application doesn't listen yet; it asks for itself once it does. */
export async function tell(channel: MethodChannel, method: string, argument?: unknown): Promise<boolean> {
  try {
    await channel.invoke(method, argument)
    return true
  } catch (error) {
    if (error instanceof MissingPluginException) return false
    throw error
  }
}

/** What the application makes of a call; nothing while it serves no such car. */
export async function whileServed<T>(call: () => Promise<T>): Promise<T | undefined> {
  try {
    return await call()
  } catch (error) {
    if (error instanceof ChannelError && error.code === 'channel-error') return undefined
    throw error
  }
}

/** On which the phone and the application tell each other of cars, by method. */
export const carChannels = {
  /** Asked "isCarConnected"; tells "carConnectionChanged". */
  connection: 'com.tarnhaus.tarn/car_connection',
  /** Asked "v2SessionLive". */
  session: 'com.tarnhaus.tarn/android_auto_session',
  /** Tells "activate", "deactivate" and "flushLogs". */
  activation: 'com.tarnhaus.tarn/android_auto_v2_activation',
}

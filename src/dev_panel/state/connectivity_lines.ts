/*
 * Turns one snapshot of the connectivity facts into lines of text. Some lines show fields of the
 * connection and the session as they are, others what the answer functions make of the same facts,
 * so that an outcome can be held against its inputs.
 */
import { carAnswer, zonesAnswer } from '#src/connectivity/network/answers/car_answer.ts'
import { lockoutAnswer } from '#src/connectivity/network/answers/lockout.ts'
import { cloudRequestAnswer, serverRequestAnswer } from '#src/connectivity/network/answers/request_answers.ts'
import { screenAnswer } from '#src/connectivity/network/answers/screen_answer.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'

/**
 * Gives the time in UTC: 0 becomes `1970-01-01 00:00:00.000Z`. `toISOString` throws a RangeError
 * for an invalid date, so NaN must not get here.
 */
const timeText = (time: number) => new Date(time).toISOString().replace('T', ' ')

/** All that is known about connectivity, for developers. */
export function connectivityLines(facts: Facts): string[] {
  const { connection, session } = facts
  const { binding, online, networkType, offlineMode } = connection
  const { account, keyEnd, revoked } = session
  // `||` and `??` are not interchangeable here: an empty list of endpoints joins to an empty
  // string, which `||` replaces by 'none' and `??` would keep. The key end is compared with
  // undefined, so that 0 would still be shown as a time.
  return [
    `server: ${connection.verdict}`,
    `cloud: ${connection.cloudReach}, hint: ${connection.cloudHint}`,
    `binding: ${binding ? `${binding.name} (${binding.coreId}), profile: ${binding.profileId ?? 'none'}` : 'none'}`,
    `endpoints: ${binding?.connectivityEndpoints.join(', ') || 'none'}`,
    `network: ${online ? 'online' : 'offline'}, ${networkType}`,
    `offline mode: ${offlineMode ? 'on' : 'off'}`,
    `session: ${session.state}`,
    `account: ${account?.userId ?? 'none'}`,
    `revoked: ${revoked ? 'yes' : 'no'}`,
    `key end: ${keyEnd === undefined ? 'none' : timeText(keyEnd)}`,
    `attempt: ${session.attempt}`,
    `screen: ${screenAnswer(facts)}`,
    `lockout: ${lockoutAnswer(facts) ?? 'none'}`,
    `car: ${carAnswer(facts)}`,
    `zones: ${zonesAnswer(facts)}`,
    `server request: ${serverRequestAnswer(facts).outcome}`,
    `cloud request: ${cloudRequestAnswer(facts)}`,
  ]
}

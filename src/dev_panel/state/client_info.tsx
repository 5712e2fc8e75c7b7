/*
 * Shows build and device facts as rows of label and value, leaving out a row whose value is
 * undefined. The version of the operating system comes through a promise, so its row is missing
 * while that value is undefined.
 */
import { ClientInfo } from '#src/environment/client_info.ts'
import { usePromised } from '#src/ui/layout/following.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { monospaced } from '../read_out.tsx'

/** What this build is, and what it runs on. */
export function ClientInfoWidget() {
  const osVersion = usePromised(ClientInfo.osVersion, undefined)
  // `||` turns an empty commit into undefined, so the filter drops that row too. The filter looks
  // for undefined alone: an empty branch would keep its row.
  const facts = [
    ['App Name', ClientInfo.appName],
    ['Platform', 'android'],
    ['OS Version', osVersion],
    ['Machine Version', String(ClientInfo.machineVersion)],
    ['Display Version', ClientInfo.displayVersion],
    ['Branch', ClientInfo.branch],
    ['Commit', ClientInfo.commit || undefined],
  ].filter(([, value]) => value !== undefined)
  return facts.map(([label, value]) => (
    <View key={label} style={{ flexDirection: 'row' }}>
      <Text style={[monospaced, { width: '40%' }]}>{label}</Text>
      <Text style={[monospaced, { flex: 1 }]}>{value}</Text>
    </View>
  ))
}

import { surviveUncaughtErrors } from '#platform/threads/current_thread.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { startPhoneScreen } from './app/phone_screen.ts'

// The phone: everything that the application is runs in this process and its threads.
surviveUncaughtErrors()

const screen = await startPhoneScreen({ title: 'Tarn Lumo', port: Number(process.env['LUMO_PORT'] ?? 4380) })
screen.show(
  <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>
    <Text style={{ fontSize: 24 }}>Tarn Lumo</Text>
  </View>,
)
console.log(`\nThe screen is at ${screen.address}\n`)

let isEnding = false
for (const signal of ['SIGINT', 'SIGTERM', 'disconnect'] as const) {
  process.on(signal, () => {
    if (isEnding) return
    isEnding = true
    void screen.close().finally(() => process.exit(0))
  })
}

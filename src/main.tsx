import { phoneControl } from '#platform/phone.ts'
import { surviveUncaughtErrors } from '#platform/threads/current_thread.ts'
import { PageSound } from '#toolkit/tree/page_sound.ts'
import { startPhoneScreen } from './app/phone_screen.ts'
import { startUp } from './app/start_up.ts'
import { TarnMobileApp } from './app/tarn_mobile_app.tsx'

// The phone: everything that the application is runs in this process and its threads.
surviveUncaughtErrors()

const [screen, state] = await Promise.all([
  startPhoneScreen({ title: 'Tarn Lumo', port: Number(process.env['LUMO_PORT'] ?? 4380) }),
  startUp(),
])
screen.server.serve('sound', phoneControl.playbackEngine.serve)
phoneControl.playbackEngine.usePage(new PageSound(screen.tree))
screen.show(<TarnMobileApp state={state} />)
console.log(`\nThe screen is at ${screen.address}\n`)

let isEnding = false
for (const signal of ['SIGINT', 'SIGTERM', 'disconnect'] as const) {
  process.on(signal, () => {
    if (isEnding) return
    isEnding = true
    void Promise.allSettled([state.dispose(), screen.close()]).then(() => process.exit(0))
  })
}

import { prepareStart } from '#src/app/start/prepare_start.ts'

// One start of the phone up to the main application, or with "modules" only as far as its modules are loaded. Tells how
// many milliseconds have gone by since the process began.
const tell = () => process.send?.(performance.now(), () => process.exit())
const onlyLoads = process.argv[2] === 'modules'
if (!onlyLoads) await prepareStart()
const { startPhone } = await import('#src/app/start/start_phone.tsx')
const { walkTo } = await import('#src/onboarding/testing/test_user.ts')
if (onlyLoads) tell()
else {
  const { screen, state } = await startPhone(0)
  await walkTo(state.onboarding, 'ReadyState')
  while (screen.tree.root.text === '') await new Promise(resolve => setTimeout(resolve, 1))
  tell()
}

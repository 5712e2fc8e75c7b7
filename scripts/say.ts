// npm run say -- "play some jazz": says something to the assistant of the phone that runs.
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'

const sentence = process.argv.slice(2).join(' ')
const key = await new SecureStorage().read('Screen_key')
const address = `http://127.0.0.1:${process.env['LUMO_PORT'] ?? 4380}/${key}/assistant/`
try {
  const answer = await fetch(address, { method: 'POST', body: sentence })
  if (!answer.ok) throw new Error(`The phone answers ${answer.status}`)
  console.log(await answer.text())
} catch (error) {
  console.error(
    'Nobody listens. Is the phone running (npm start)?',
    error instanceof Error ? error.message : '',
  )
  process.exitCode = 1
}

import { once } from 'node:events'
import { setFailureSink } from '#common/failures.ts'
import { Logger, levels } from '#src/logging/logger.ts'
import { startDownloading } from './downloading.ts'

// A process of its own, to be killed: downloads albums as soon as it is told to, and says when all of them are there.
const [home = '', address = '', ...albumIds] = process.argv.slice(2)
process.env['LUMO_HOME'] = home
Logger.root.level = levels.off
setFailureSink(() => {})
const missing = new Set(albumIds)
await once(process.stdin, 'data')
const flow = await startDownloading(home, address, (type, ...payload) => {
  if (type !== 'item_download_complete') return
  const [{ item }] = payload as unknown as [{ item: { objectId: string } }]
  missing.delete(item.objectId)
  if (missing.size === 0) process.stdout.write('complete\n')
})
for (const objectId of albumIds) {
  const item = { objectId, objectType: 'album' as const }
  flow.downloadItem({ item, requestContext: 'manual', overwriteExisting: false })
}
process.stdout.write('started\n')

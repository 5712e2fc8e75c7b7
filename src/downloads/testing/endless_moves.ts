import { MediaFolder } from '../storage/media_folder.ts'

// A process of its own, to be killed: moves the downloads to the card and back without end.
const [folder = '', card = ''] = process.argv.slice(2)
const storage = new MediaFolder(folder)
await storage.repair()
process.stdout.write('moving\n')
for (;;) await storage.whileSwitching(() => storage.switchTo(storage.target ? undefined : card, 'move'))

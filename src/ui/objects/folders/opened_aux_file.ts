import { createWriteStream } from 'node:fs'
import { rm } from 'node:fs/promises'
import { basename } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { di } from '#common/service_locator.ts'
import { phone } from '#platform/phone.ts'
import { StorageUtility } from '#src/downloads/storage/storage_utility.ts'
import { Logger } from '#src/logging/logger.ts'
import { API } from '#src/server_api/api.ts'

const logger = Logger.named('AuxFile')
/** Two taps must not write into one file. */
const underWay = new Set<string>()

export interface AuxFilePlace {
  fileName: string
  fileKey: string
  locationId: string
}

/** Fetches a file that lies beside the music, and opens it with whatever the phone has for its kind. */
export async function openAuxFile({ fileName, fileKey, locationId }: AuxFilePlace): Promise<void> {
  // The names come from outside, and must not lead anywhere else.
  const name = basename(`_auxTmp${locationId}-${basename(fileName)}`)
  if (underWay.has(name)) return
  underWay.add(name)
  let path: string | undefined
  try {
    const bytes = await di.get(API).getFile(fileKey, locationId)
    path = await StorageUtility.createTempFile(name)
    if (path === undefined) return void bytes.destroy()
    await pipeline(bytes, createWriteStream(path))
    await phone.fileOpener.open(path)
  } catch (error) {
    logger.warning(`couldn't open ${fileName}`, error)
    if (path !== undefined) await rm(path, { force: true }).catch(() => {})
  } finally {
    underWay.delete(name)
  }
}

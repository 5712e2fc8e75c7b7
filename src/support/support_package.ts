/*
 * Gathers log files and facts about the phone, packs them into a temporary zip and sends that in
 * three requests. Gathering puts up with failures and packs what it has, while a failure to pack
 * or send is thrown to the caller. The temporary file carries a fixed prefix, by which the sweep
 * finds files that a killed run couldn't remove.
 */
import { createReadStream } from 'node:fs'
import { readdir, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { clock } from '#common/clock.ts'
import { directories } from '#platform/files/files.ts'
import { phone } from '#platform/phone.ts'
import { callApart } from '#platform/threads/call_apart.ts'
import { isSuccess } from '#src/connectivity/network/raw_result.ts'
import { ClientInfo } from '#src/environment/client_info.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { type Exchange, exchange } from './exchange.ts'
import type { LogFileWriter } from './log_file_writer.ts'
import { cleanName, type TextEntry, writeSupportPackage } from './support_archive.ts'

/** `slotStable`: the same for all, for a place that is meant for one package. */
export type SupportPackageNaming = 'timestamped' | 'slotStable'

export class SupportUploadException extends Error {
  override name = 'SupportUploadException'

  /**
   * Keeps its own kind as it is, since those messages were composed here. Of other errors only the
   * name is taken over.
   */
  static from(error: unknown): SupportUploadException {
    return error instanceof SupportUploadException
      ? error
      : new SupportUploadException(`upload failed (${errorNameOf(error)})`)
  }
}

const logger = () => Logger.named('Support Upload')
/**
 * Shared by packing and sweeping. Files under an older prefix would no longer be found after a
 * change.
 */
const temporaryPrefix = 'lumo_support_'

export function supportPackageName(deviceId: string, time: Date, naming: SupportPackageNaming): string {
  // Takes the dashes and colons out, so a time of 07:08:09.123Z ends up as 070809.123Z.
  const stamp = time.toISOString().replace(/[-:]/g, '')
  return cleanName(naming === 'slotStable' ? 'Logs-Lumo.zip' : `Logs-Lumo-${deviceId}-${stamp}.zip`)
}

interface SupportPackage {
  readonly deviceId: string
  readonly uploadUrl: URL
  readonly extraTextEntries: readonly TextEntry[]
  readonly naming: SupportPackageNaming
  readonly writer: LogFileWriter
}

/** Packs the log files with some facts about the phone, and sends them. Leaves no file behind. */
export async function uploadSupportPackage({
  deviceId,
  uploadUrl,
  extraTextEntries,
  naming,
  writer,
}: SupportPackage): Promise<void> {
  // Taken once, so the temporary file and the name sent to support carry the same time.
  const time = new Date(clock.now())
  const path = join(directories.temporary, `${temporaryPrefix}${time.getTime()}.zip`)
  try {
    const gathered = await gather(writer)
    await callApart(writeSupportPackage, { path, extraTextEntries, ...gathered })
    await upload(uploadUrl, path, supportPackageName(deviceId, time, naming))
  } finally {
    // `force` accepts a missing file. Without it, a failure before the file was made would be
    // hidden by the error from this line.
    await rm(path, { force: true })
  }
}

/** What can't be had is named in the package. */
async function gather(writer: LogFileWriter) {
  // Declared outside the `try` so that the files already listed survive a later failure: if only
  // the system facts fail, the logs are still packed. If the flush fails, the list stays empty.
  let logFiles: string[] = []
  try {
    // Comes before listing, so that the newest lines are in the files that get packed.
    await writer.flush()
    logFiles = await writer.logFiles()
    return { logFiles, systemInfo: await systemInfo() }
  } catch (error) {
    return { logFiles, failure: String(error) }
  }
}

async function systemInfo(): Promise<string> {
  const facts = {
    platform: 'android',
    os_version: await ClientInfo.osVersion(),
    app_version: ClientInfo.displayVersion,
    machine_version: ClientInfo.machineVersion,
    branch: ClientInfo.branch,
    hardware_brand: (await ClientInfo.hardwareBrand()) ?? 'unknown',
    hardware_model: (await ClientInfo.hardwareModel()) ?? 'unknown',
    locale: phone.locale.preferred.value[0],
    install_id: (await ClientInfo.appInstallId()) ?? 'unknown',
  }
  return Object.entries(facts)
    .map(([key, value]) => `${key}: ${value}`)
    .join('\n')
}

async function upload(target: URL, path: string, filename: string): Promise<void> {
  // The size is announced in the second request and again as the content length of the third, so
  // the file mustn't change from here on.
  const { size } = await stat(path)
  const step = async (query: Record<string, string>, request: Partial<Exchange> = {}) => {
    const url = new URL(target)
    // Replaces a parameter of the same name and keeps the others that the address brought along.
    for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value)
    // `request` comes after the defaults and so overrides them: the file itself goes as PUT with a
    // limit of 300000 instead of 60000. `url` comes last and can't be overridden.
    const { status } = await exchange({ method: 'POST', limit: 60_000, ...request, url })
    // The message names the action and the host only, since it ends up in the log and the query of
    // the address shouldn't.
    if (!isSuccess(status))
      throw new SupportUploadException(
        `upload ${query['action']} to ${url.host} failed with status ${status}`,
      )
  }
  // Each step throws unless it succeeds, so a refused 'init' ends the upload before the size or
  // any content is sent.
  await step({ action: 'init', filename })
  await step({ action: 'starting', size: String(size) })
  // Opened only after both announcements succeeded, so their failure leaves no stream to close.
  const body = createReadStream(path)
  try {
    const headers = { 'content-type': 'application/octet-stream', 'content-length': String(size) }
    await step({ action: 'upload' }, { method: 'PUT', headers, body, limit: 300_000 })
  } finally {
    // An upload that fails may not have read it to its end: the deleted file would take up room as long as it is open.
    body.destroy()
  }
  logger().info(`uploaded support package to ${target.host} (${size} bytes)`)
}

/** Deletes what an earlier run was killed over. Never fails. */
export async function sweepStaleSupportTempFiles(): Promise<void> {
  const directory = directories.temporary
  try {
    const names = await readdir(directory)
    // Takes every file with the prefix, even one that is just being sent, so this belongs before
    // uploads begin. A file that can't be deleted ends the loop, and the rest stay.
    for (const name of names.filter(name => name.startsWith(temporaryPrefix))) await rm(join(directory, name))
  } catch (error) {
    logger().warning('could not sweep stale support temp files', error)
  }
}

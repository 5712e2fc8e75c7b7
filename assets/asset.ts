import { join, normalize } from 'node:path'

/** A file of this folder, by the name that views and themes call it: "assets/images/app_icon.svg". */
export type AssetName = `assets/${string}`

const folder = import.meta.dirname

export function assetPath(name: AssetName): string {
  const path = join(folder, '..', name)
  if (!path.startsWith(normalize(`${folder}/`))) throw new Error(`${name} is no asset`)
  return path
}

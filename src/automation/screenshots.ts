import type { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { takeScreenshot } from '#toolkit/tree/screenshot.ts'

export class DrellLumoCaptureException extends Error {
  override name = 'DrellLumoCaptureException'
  /** Rather than that the picture couldn't be written. */
  readonly isNotRendering: boolean

  constructor(message: string, isNotRendering: boolean) {
    super(message)
    this.isNotRendering = isNotRendering
  }
}

/** The screen as a PNG, in the pixels of the display. Rejects with a `DrellLumoCaptureException`. */
export async function captureDrellLumoScreenshot(tree: ScreenTree, timeout = 10_000): Promise<Buffer> {
  const picture = await takeScreenshot(tree)
  if (!picture) throw new DrellLumoCaptureException(`no frame within ${timeout}ms, cannot capture`, true)
  return picture
}

import { type MethodChannel, MissingPluginException } from '#platform/channels/method_channel.ts'
import { PlatformException } from '#platform/platform_exception.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** Whether something about a car is so; none when the phone can't say. It may never answer. `what` is for the log. */
export async function askPhone(
  channel: MethodChannel,
  question: string,
  what: string,
): Promise<boolean | undefined> {
  const logger = Loggers.androidAuto
  try {
    const answer = await channel.invoke(question)
    if (typeof answer === 'boolean') return answer
    logger.warning(`${what} query answered ${typeof answer}, expected bool`)
  } catch (error) {
    if (error instanceof MissingPluginException)
      logger.fine(`${what} channel is unimplemented on this platform`)
    else if (error instanceof PlatformException) logger.warning(`failed to read the ${what} state`, error)
    else throw error
  }
  return undefined
}
